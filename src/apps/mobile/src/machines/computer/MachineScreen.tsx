/*
 * Puts threads, a caption and machine cards into one scrolling list, with the connect section
 * before or after them. The open card decides which machine is shown at the top; without one it is
 * the automatically selected machine, and its threads are fetched only if it is approved and
 * online. Those threads become the first rows, so opening a card can move all the cards below. Two
 * scrolls deal with that: one follows a card that was just pressed, the other goes once to the
 * machine named by the route.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { router } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMachineThreads } from '../../agents/machineThreads'
import { ThreadRowView } from '../../agents/ThreadRowView'
import type { ThreadRow } from '../../agents/threads'
import { GroupName, Note } from '../../controls/cards/cardParts'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Failed, Loading } from '../../controls/Loaded'
import { Hint } from '../../controls/Txt'
import { Untouched, useInPlace } from '../../controls/useInPlace'
import { useNodePlace, useNodes, usePairNode } from '../../data/portQueries'
import { isApprovedNode } from '../../data/preferredNode'
import { qk } from '../../data/queryKeys'
import { steady } from '../../data/standingFailure'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { useT } from '../../languages/useT'
import { useSession } from '../../session/sessionStore'
import { threadHref, threadKey } from '../machineLinks'
import { ConnectSection } from './ConnectSection'
import { describeError } from './describeError'
import { MachineThreads } from './MachineThreads'
import { NodeCard } from './NodeCard'
import { WhereAmI } from './WhereAmI'

/** So many cards are in view without scrolling. */
const FIRST_CARDS = 2

/**
 * Keys must be unique across all three kinds. The 'machine ' prefix keeps a machine whose id is
 * 'caption' apart from the caption row.
 */
type Row = { key: string } & (
  | { kind: 'thread'; node: string; thread: ThreadRow }
  | { kind: 'caption' }
  | { kind: 'machine'; node: NodeRecord }
)

/** "My computer": connects one, and shows what each can do. The route may name the machine to open with. */
export function MachineScreen() {
  const t = useT()
  const { isSignedIn, email } = useSession()
  const { node: named } = useRouteParams('node')
  // The route only gives the starting value; after that, presses decide. A missing or empty
  // parameter opens no card.
  const [openId, setOpenId] = useState(named || null)
  const listing = useNodes()
  const { node: selected, nodes } = useAutoSelectNode()
  const here = useNodePlace().data?.workspace?.id ?? null
  const pair = usePairNode()

  const { error: failure, isFetching, refetch } = steady(qk.nodes, listing)

  // A closed card, or an open id that is not in the list, falls back to the selected machine.
  // Signed out, nothing is shown at the top.
  const shown = isSignedIn ? (nodes.find(({ id }) => id === openId) ?? selected) : null
  // Null stands for a machine that must not be asked, such as a revoked one that is online.
  const askedId = shown && isApprovedNode(shown) && shown.online ? shown.id : null
  const threads = useMachineThreads(askedId)
  // The machines must stay last, since scrollToNamed counts their places from the end of the rows.
  const rows: Row[] = [
    ...(threads.data?.rows ?? []).map(
      (thread): Row => ({ kind: 'thread', key: threadKey(thread), node: askedId ?? '', thread }),
    ),
    { kind: 'caption', key: 'caption' },
    ...nodes.map((node): Row => ({ kind: 'machine', key: `machine ${node.id}`, node })),
  ]

  // While this is false the rows are wrapped as untouched, so a press aimed at one card does not
  // act on another that has just moved into its place.
  const inPlace = useInPlace(rows.map(({ key }) => key))

  // Opening a card swaps the threads above it, which would carry it away from under the finger.
  const list = useRef<ListHandle>(null)
  // Holds the pressed machine until its threads have settled. As a ref it can be set and cleared
  // without drawing again.
  const pressedId = useRef<string | null>(null)
  // An effect event sees the latest rows without making them a dependency, so a refreshed list
  // alone does not scroll. With nothing pressed the key sought is 'machine null', and an index of
  // -1 leaves the list where it is.
  const showPressed = useEffectEvent((_threadsOf: string | null, isLoading: boolean) => {
    const index = rows.findIndex(({ key }) => key === `machine ${pressedId.current}`)
    if (index >= 0) list.current?.scrollToIndex(index)
    // While threads are loading the id is kept, because their arrival moves the card a second time
    // and calls for a second scroll.
    if (!isLoading) pressedId.current = null
  })
  useEffect(() => showPressed(askedId, threads.isLoading), [askedId, threads.isLoading])

  // The list can scroll only once it has laid out its first rows.
  const hasScrolled = useRef(false)
  const scrollToNamed = () => {
    // An empty list does not use up the one attempt. Once there are machines it is used up even if
    // no scroll is needed, so that later scrolling by hand is not overridden.
    if (hasScrolled.current || !nodes.length) return
    hasScrolled.current = true
    // An unknown name gives -1, which is below FIRST_CARDS and so scrolls nowhere. With no threads
    // and three machines there are 4 rows, and the third machine is at 4 - 3 + 2 = 3.
    const index = nodes.findIndex(({ id }) => id === named)
    // A machine that is on the air has its threads at the top.
    if (index >= FIRST_CARDS && !askedId) list.current?.scrollToIndex(rows.length - nodes.length + index)
  }

  const toggle = (id: string) => {
    // Set before the state changes, so the effect that follows the new drawing finds it.
    pressedId.current = id
    setOpenId(id === openId ? null : id)
  }

  const isLoading = listing.isPending && !failure
  // Also true when the listing failed without any machines, so connecting stays at the top then.
  // During the first load it is false and the section waits in the footer.
  const isEmpty = !isLoading && !nodes.length
  const owner = isSignedIn ? email : null
  // Without an owner this is null or empty; join turns it into nothing and trim removes the space
  // left over.
  const emptyAccount = owner && t('conn.emptyAccount.pre') + owner + t('conn.emptyAccount.post')
  const connect = <ConnectSection pair={pair} />

  const caption = (
    <View style={styles.caption}>
      <View style={styles.place}>
        <GroupName>{t('conn.machines')}</GroupName>
        {isSignedIn && <WhereAmI />}
        {owner ? <Hint>{`${t('conn.account')} ${owner}`}</Hint> : null}
      </View>
      {isLoading && <Loading />}
      {failure && nodes.length > 0 && <Note tone="neg">{describeError(failure, t)}</Note>}
      {failure && !nodes.length && (
        <Failed text={describeError(failure, t)} busy={isFetching} onRetry={refetch} />
      )}
      {isEmpty && !failure && <Note>{[t('conn.emptyNote'), emptyAccount].join(' ').trim()}</Note>}
    </View>
  )

  const drawRow = (row: Row) => {
    switch (row.kind) {
      case 'thread': {
        const href = threadHref(row.node, row.thread, row.thread.title)
        return <ThreadRowView row={row.thread} onPress={() => router.push(href)} />
      }
      case 'caption':
        return caption
      case 'machine': {
        const { id } = row.node
        // Compared with openId and not with shown: the selected machine can head the screen while
        // its card is closed.
        return <NodeCard node={row.node} here={here} expanded={id === openId} onToggle={() => toggle(id)} />
      }
    }
  }

  return (
    <Screen
      kind="modal"
      title={t('conn.title')}
      subtitle={t(isSignedIn ? 'conn.viaRelay' : 'conn.offlineDemo')}
      onBack={() => leaveScreen('/machines')}
    >
      <Screen.List
        ref={list}
        top={4}
        data={rows}
        keyOf={({ key }) => key}
        kindOf={({ kind }) => kind}
        row={(row) => <Untouched when={!inPlace}>{drawRow(row)}</Untouched>}
        header={
          <>
            {!isSignedIn && <Note tone="warn">{t('conn.demoNote')}</Note>}
            {isEmpty && connect}
            {shown && <MachineThreads node={shown} threads={threads} />}
          </>
        }
        footer={!isEmpty && connect}
        onViewableItemsChanged={scrollToNamed}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({ caption: { gap: 12, paddingTop: 12 }, place: { gap: 3 } })
