/*
 * Draws a modal with one chip per tab and the chosen tab below. DevicesScreen starts the queries,
 * splits one list of nodes into the own and the managed machines, and passes the chosen share down
 * with the pairing request and a common refresh. MachinesTab calls the nodes query again, but only
 * for its loading and error state, since the rows come in as props. Sign-in sessions are asked for
 * with the signed-in flag and go to their own tab.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Note } from '../controls/cards/cardParts'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { Failed, Loaded } from '../controls/Loaded'
import { Untouched, useInPlace } from '../controls/useInPlace'
import { useNodePlace, useNodes, usePairNode } from '../data/portQueries'
import { qk } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useSession } from '../session/sessionStore'
import { COPY } from './devicesCopy'
import { DEVICE_TABS, type DeviceTab, errorText, machinesOfTab, TAB_EMPTY } from './devicesModel'
import { MachineCard } from './MachineCard'
import { PairSection } from './PairSection'
import { SessionsTab } from './SessionsTab'
import { useSignedInSessions } from './sessionQueries'

/** The person's device centre: their machines, where they are signed in, and what others look after. */
export function DevicesScreen() {
  const { isSignedIn } = useSession()
  const [tab, setTab] = useState<DeviceTab>('machines')
  const nodes = useNodes()
  const sessions = useSignedInSessions(isSignedIn)
  // Null stands both for the personal space and for a place that has not loaded yet, so the lists
  // are first split as if for the personal space.
  const here = useNodePlace().data?.workspace?.id ?? null
  // Held here, so that the code outlasts a change of tab.
  const pair = usePairNode()
  // When signed out the second entry is plain false, which Promise.all takes as already done, so
  // only the nodes are fetched again.
  const refresh = () => Promise.all([nodes.refetch(), isSignedIn && sessions.refetch()])
  // Both lists are worked out whichever tab is open, because the chips show a count for each.
  const machines = {
    machines: machinesOfTab(nodes.data ?? [], 'machines', here),
    managed: machinesOfTab(nodes.data ?? [], 'managed', here),
  }
  // Gives undefined while the sessions are not loaded. The chip tests the count for truth, so an
  // unknown count and 0 both leave the bare label, while 3 adds " · 3".
  const countOf = (id: DeviceTab) => (id === 'sessions' ? sessions.data : machines[id])?.length
  // Becomes false for a signed-in person, which React draws as nothing, so it can be passed on as
  // a note in either case.
  const signedOut = !isSignedIn && <Note tone="warn">{COPY.signedOut}</Note>

  return (
    <Screen
      kind="modal"
      title={COPY.title}
      subtitle={COPY.subtitle}
      onBack={() => leaveScreen('/machines')}
      trailing={
        <Button variant="ghost" label={COPY.scan} onPress={() => router.push('/pair')} style={styles.scan} />
      }
      header={
        <View style={styles.tabs}>
          {DEVICE_TABS.map(({ id, label }) => (
            <Chip
              key={id}
              label={countOf(id) ? `${label} · ${countOf(id)}` : label}
              selected={id === tab}
              onPress={() => setTab(id)}
            />
          ))}
        </View>
      }
    >
      {tab === 'sessions' ? (
        <SessionsTab list={sessions} note={signedOut} onRefresh={refresh} />
      ) : (
        <MachinesTab
          key={tab}
          tab={tab}
          machines={machines[tab]}
          here={here}
          pair={pair}
          note={signedOut}
          onRefresh={refresh}
        />
      )}
    </Screen>
  )
}

interface MachinesTabProps {
  /**
   * Sessions are left out: they have a tab component of their own, and this type lets the screen
   * index its machines by tab.
   */
  tab: 'machines' | 'managed'
  machines: NodeRecord[]
  here: string | null
  pair: ReturnType<typeof usePairNode>
  /** The screen's own note, which stands first. */
  note: ReactNode
  onRefresh: () => Promise<unknown>
}

/**
 * The screen keys this by tab, so a switch between the two machine tabs mounts it anew and nothing
 * held inside carries over. The pairing request comes from above for that reason.
 */
function MachinesTab({ tab, machines, here, pair, note, onRefresh }: MachinesTabProps) {
  const nodes = useNodes()
  // A failed listing shows in one of two places: as a note above the rows while there are machines
  // to show, or in the empty slot, with a retry, when there are none.
  const listing = steady(qk.nodes, nodes)
  // The ids go in as the rows stand, and the one answer holds for the whole list: while it is
  // falsy, each row is wrapped as untouched.
  const inPlace = useInPlace(machines.map(({ id }) => id))
  return (
    <Screen.List
      gap={12}
      top={4}
      data={machines}
      keyOf={({ id }) => id}
      row={(machine) => (
        <Untouched when={!inPlace}>
          <MachineCard machine={machine} here={here} />
        </Untouched>
      )}
      header={
        <>
          {note}
          {tab === 'machines' ? <PairSection pair={pair} /> : <Note tone="warn">{COPY.managed}</Note>}
          {machines.length > 0 && listing.error && <Note tone="warn">{errorText(listing.error)}</Note>}
        </>
      }
      empty={
        <Loaded
          query={listing}
          failed={(error) => (
            <Failed text={errorText(error)} busy={listing.isFetching} onRetry={listing.refetch} />
          )}
          empty={<Note>{TAB_EMPTY[tab]}</Note>}
        />
      }
      onRefresh={onRefresh}
    />
  )
}

const styles = StyleSheet.create({
  tabs: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 8,
    paddingHorizontal: 16,
    paddingTop: 4,
    paddingBottom: 8,
  },
  scan: { height: 36, paddingHorizontal: 12 },
})
