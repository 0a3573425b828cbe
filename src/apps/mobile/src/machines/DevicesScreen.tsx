import { router } from 'expo-router'
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Loading, Note } from '../controls/cards/cardParts'
import { AppBar } from '../controls/frame/AppBar'
import { useFabClearPad, useModalBottomPad } from '../controls/frame/bottomChrome'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { usePullToRefresh } from '../controls/frame/usePullToRefresh'
import { useNodePlace, useNodes, usePairNode } from '../data/portQueries'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { COPY } from './devicesCopy'
import { DEVICE_TABS, type DeviceTab, errorText, machinesOfTab, TAB_EMPTY } from './devicesModel'
import { Glide } from './Glide'
import { MachineCard } from './MachineCard'
import { PairSection } from './PairSection'
import { SessionsTab } from './SessionsTab'
import { useSignedInSessions } from './sessionQueries'

type MachineTab = Exclude<DeviceTab, 'sessions'>

/** The person's device centre: their machines, where they are signed in, and what others look after. */
export function DevicesScreen() {
  const theme = useTheme()
  const { isSignedIn } = useSession()
  const [tab, setTab] = useState<DeviceTab>('machines')
  const nodes = useNodes()
  const sessions = useSignedInSessions(isSignedIn)
  const here = useNodePlace().data?.workspace?.id ?? null
  // Held here, so that the code outlasts a change of tab.
  const pair = usePairNode()
  const modal = useModalBottomPad(24)
  const paddingBottom = useFabClearPad('screen', modal.content)
  const refreshControl = usePullToRefresh(() =>
    Promise.all([nodes.refetch(), isSignedIn && sessions.refetch()]),
  )
  const countOf = (id: DeviceTab) =>
    id === 'sessions' ? (sessions.data?.length ?? 0) : machinesOfTab(nodes.data ?? [], id, here).length

  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar
        title={COPY.title}
        subtitle={COPY.subtitle}
        onBack={() => leaveScreen('/machines')}
        trailing={
          <Button
            variant="ghost"
            label={COPY.scan}
            onPress={() => router.push('/pair')}
            style={styles.scan}
          />
        }
      />
      <ScrollView contentContainerStyle={[styles.body, { paddingBottom }]} refreshControl={refreshControl}>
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
        {!isSignedIn && <Note tone="warn">{COPY.signedOut}</Note>}
        {tab === 'sessions' ? (
          <SessionsTab list={sessions} />
        ) : (
          <MachinesTab tab={tab} here={here} pair={pair} />
        )}
      </ScrollView>
    </View>
  )
}

function MachinesTab({
  tab,
  here,
  pair,
}: {
  tab: MachineTab
  here: string | null
  pair: ReturnType<typeof usePairNode>
}) {
  const nodes = useNodes()
  const machines = machinesOfTab(nodes.data ?? [], tab, here)
  return (
    <>
      {tab === 'machines' ? <PairSection pair={pair} /> : <Note tone="warn">{COPY.managed}</Note>}
      {nodes.isPending ? (
        <Loading />
      ) : machines.length ? (
        machines.map((machine, place) => (
          <Glide key={machine.id} place={place}>
            <MachineCard machine={machine} here={here} />
          </Glide>
        ))
      ) : nodes.data ? (
        <Note>{TAB_EMPTY[tab]}</Note>
      ) : (
        <Note tone="warn">{errorText(nodes.error)}</Note>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  body: { paddingHorizontal: 16, paddingTop: 4, gap: 12 },
  tabs: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  scan: { height: 36, paddingHorizontal: 12 },
})
