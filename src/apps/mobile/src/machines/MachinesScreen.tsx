/*
 * Draws the tab that lists the person's machines, where one press both chooses a machine and
 * unfolds its row. Two queries feed it, the nodes and the asks, and each render derives the sorted
 * rows and the waiting counts from them, so no derived value is kept in state. The chosen machine
 * lives outside the screen and comes back through useSelectedNode, while the open row is local.
 * Presses on a row go through toggle, which makes the choice first and then folds or unfolds.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useAsks } from '../approvals/askQueries'
import { Small } from '../controls/cards/Small'
import { alpha } from '../controls/colour'
import { Screen } from '../controls/frame/Screen'
import type { ListHandle } from '../controls/frame/scrolling/ScreenList'
import { Icon } from '../controls/Icon'
import { EmptyState, Loaded, Loading } from '../controls/Loaded'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useSelectedNode } from '../data/nodeStore'
import { useNodes } from '../data/portQueries'
import { chooseNode } from '../data/preferredNode'
import { qk } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { MachineRow } from './MachineRow'
import { asksByMachine, machineState, sortMachines } from './machineState'
import { useCopy } from './machinesCopy'

/** The person's computers, each with its state and what waits there. */
export function MachinesScreen() {
  const say = useCopy()
  const { isSignedIn } = useSession()
  const { selectedNodeId } = useSelectedNode()
  const nodes = useNodes()
  // Pulling to refresh repeats this sign-in condition, because refetch in TanStack Query also runs
  // a query that is disabled.
  const asks = useAsks(isSignedIn)
  // One id for the whole list, so at most one row is unfolded; null means that all are folded.
  const [openId, setOpenId] = useState<string | null>(null)
  const list = useRef<ListHandle>(null)

  // A list that has not arrived counts as empty here. The empty slot of the list then lets Loaded
  // decide whether to show loading, a failure or the text for no machines.
  const machines = sortMachines(nodes.data ?? [], selectedNodeId)
  // Counts are looked up by machine id, and the count under the null key belongs to no row. With a
  // → 2 and null → 1, row a shows 2, the other rows show 0 and the banner speaks of 1.
  const waiting = asksByMachine(asks.data ?? [], nodes.data ?? [])
  const unplaced = waiting.get(null) ?? 0

  const toggle = (node: NodeRecord) => {
    const { id } = node
    const state = machineState(node)
    // A pending or revoked machine can still be unfolded, but pressing it leaves the choice as it
    // was.
    if (state !== 'pending' && state !== 'revoked') {
      chooseNode(id)
      // The selected machine moves to the top, so the list goes there too.
      if (id !== selectedNodeId) list.current?.scrollToTop()
    }
    // Pressing the open row folds it, and pressing another moves the opening there: with a open, b
    // gives b, and b again gives null.
    setOpenId(id === openId ? null : id)
  }

  return (
    <Screen
      kind="tab"
      divider
      title={say.title}
      trailing={
        <>
          <Small testID="machines-pults" label={say.pults} onPress={() => router.push('/pults')} />
          <Small testID="machines-scan" label={say.scan} onPress={() => router.push('/pair')} />
          <Small testID="machines-add" label="+" name={say.add} onPress={() => router.push('/devices')} />
        </>
      }
    >
      <Screen.List
        ref={list}
        recycle
        top={14}
        bottom={48}
        data={machines}
        keyOf={({ id }) => id}
        row={(node) => (
          <MachineRow
            node={node}
            selected={node.id === selectedNodeId}
            expanded={node.id === openId}
            waiting={waiting.get(node.id) ?? 0}
            onPress={toggle}
          />
        )}
        header={unplaced > 0 && <WaitingBanner text={say.waiting(unplaced)} />}
        empty={
          <Loaded
            query={steady(qk.nodes, nodes)}
            loading={<Loading text={say.loading} />}
            empty={<NoMachines text={say.empty} />}
          />
        }
        onRefresh={() => Promise.all([nodes.refetch(), isSignedIn && asks.refetch()])}
      />
    </Screen>
  )
}

function NoMachines({ text }: { text: string }) {
  const theme = useTheme()
  // The border colour comes from the theme at render time, so it is laid over the static style
  // instead of standing in it.
  return <EmptyState icon="compute" text={text} style={[styles.empty, { borderColor: theme.borderStrong }]} />
}

function WaitingBanner({ text }: { text: string }) {
  const theme = useTheme()
  return (
    <Press
      onPress={() => router.push('/zavivedod')}
      style={({ pressed }) => [
        styles.banner,
        {
          backgroundColor: alpha(theme.accent, pressed ? 0.22 : 0.14),
          borderColor: alpha(theme.accent, 0.45),
        },
      ]}
    >
      <Icon name="bell" size={17} color={theme.accentText} />
      <Txt font="medium" color="accentText" style={styles.bannerText}>
        {text}
      </Txt>
      <Icon name="chevron" size={14} color={theme.accentText} />
    </Press>
  )
}

const styles = StyleSheet.create({
  empty: { paddingVertical: 26, borderWidth: 1, borderStyle: 'dashed', borderRadius: 18 },
  banner: {
    minHeight: 48,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  bannerText: { flex: 1 },
})
