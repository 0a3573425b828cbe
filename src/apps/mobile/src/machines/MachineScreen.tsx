/*
 * Lists the person's machines in a modal, at most one of them open, together with the section that
 * connects a new one. The route may name a machine: its card starts open, and the list scrolls to
 * it once when rows first become viewable. The connect section is built once and placed above the
 * list when there are no machines, or below it otherwise.
 */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GroupName, Note } from '../controls/cards/cardParts'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import type { ListHandle } from '../controls/frame/ScreenList'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Loaded } from '../controls/Loaded'
import { Hint } from '../controls/Txt'
import { useNodePlace, useNodes, usePairNode } from '../data/portQueries'
import { useT } from '../languages/useT'
import { useSession } from '../session/sessionStore'
import { ConnectSection } from './ConnectSection'
import { describeError } from './describeError'
import { NodeCard } from './NodeCard'

/** So many cards are in view without scrolling. */
const FIRST_CARDS = 2

/** "My computer": connects one, and shows what each can do. The route may name the machine to open with. */
export function MachineScreen() {
  const t = useT()
  const { isSignedIn, email } = useSession()
  const { node: named } = useRouteParams('node')
  // The route is read only for the first value, so a later change of the parameter does not move
  // the open card. An empty parameter counts as none.
  const [openId, setOpenId] = useState(named || null)
  const nodes = useNodes()
  const here = useNodePlace().data?.workspace?.id ?? null
  const pair = usePairNode()
  const list = useRef<ListHandle>(null)
  // A ref and not state, because setting it needs no redraw.
  const hasScrolled = useRef(false)
  const machines = nodes.data ?? []

  // The list can scroll only once it has laid out its first rows.
  const scrollToNamed = () => {
    // Viewability changes again with each scroll, so without this mark the list would pull the
    // person back to the named card. It is set only once there are machines, and then even if the
    // name matches none.
    if (hasScrolled.current || !machines.length) return
    hasScrolled.current = true
    const index = machines.findIndex(({ id }) => id === named)
    // An unknown name gives -1 and the first two cards give 0 or 1, so none of these scroll; the
    // third card, at index 2, is the first that does.
    if (index >= FIRST_CARDS) list.current?.scrollToIndex(index)
  }

  // Also true when the query failed without data, so the connect section then stands at the top
  // too. While the query is pending it is false, and the section waits in the footer.
  const isEmpty = !nodes.isPending && !machines.length
  // Null when signed out, which hides the account line. In the empty note the null joins as an
  // empty string, and trim removes the space left behind.
  const owner = isSignedIn ? email : null
  const account = owner && `${t('conn.account')} ${owner}`
  const emptyAccount = owner && t('conn.emptyAccount.pre') + owner + t('conn.emptyAccount.post')
  const connect = <ConnectSection pair={pair} />

  return (
    <Screen
      kind="modal"
      title={t('conn.title')}
      subtitle={t(isSignedIn ? 'conn.viaRelay' : 'conn.offlineDemo')}
      onBack={() => leaveScreen('/machines')}
    >
      <Screen.List
        ref={list}
        gap={12}
        top={4}
        data={machines}
        keyOf={({ id }) => id}
        row={(node) => (
          <NodeCard
            node={node}
            here={here}
            expanded={node.id === openId}
            onToggle={() => setOpenId(node.id === openId ? null : node.id)}
          />
        )}
        header={
          <>
            {!isSignedIn && <Note tone="warn">{t('conn.demoNote')}</Note>}
            {isEmpty && connect}
            <View style={styles.head}>
              <GroupName>{t('conn.machines')}</GroupName>
              {account && <Hint>{account}</Hint>}
            </View>
          </>
        }
        empty={
          <Loaded
            query={nodes}
            failed={(error) => <Note tone="neg">{describeError(error, t)}</Note>}
            empty={<Note>{[t('conn.emptyNote'), emptyAccount].join(' ').trim()}</Note>}
          />
        }
        footer={!isEmpty && connect}
        onViewableItemsChanged={scrollToNamed}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { gap: 3, paddingTop: 4 } })
