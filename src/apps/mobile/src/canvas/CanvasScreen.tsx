/*
 * Chooses what the canvas tab shows from the state of the session and the selected machine. A
 * session being restored gets a blank screen, anyone else not signed in gets the demo, and a
 * signed-in person gets the live canvas or, without a machine, the listing with its gate.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { EmptyState, Loaded } from '../controls/Loaded'
import { useNodes } from '../data/portQueries'
import { qk } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useT } from '../languages/useT'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { DemoCanvas } from './demo/DemoCanvas'
import { LiveCanvas } from './live/LiveCanvas'

/** The map of the selected machine's workspace, or a demo for who is not signed in. */
export function CanvasScreen() {
  const status = useSessionStore((session) => session.status)
  const { node } = useAutoSelectNode()
  const scope = useOwnerScope()
  // The demo must not flash up while a stored session is being restored.
  if (status === 'loading') return <Screen />
  if (status !== 'signedIn') return <DemoCanvas />
  // The key remounts the canvas when the owner scope changes, so no component state passes from
  // one person to the next.
  return node ? <LiveCanvas key={scope.id} nodeId={node.id} /> : <NoMachine />
}

/**
 * Having no selected node does not prove that the person has no machine, so the listing itself
 * goes to Loaded and the gate is only its empty case.
 */
function NoMachine() {
  const t = useT()
  const listing = useNodes()
  return (
    <Screen title={t('nav.canvas')}>
      <Loaded query={steady(qk.nodes, listing)} empty={<PairGate />} />
    </Screen>
  )
}

function PairGate() {
  const t = useT()
  return (
    <EmptyState
      icon="canvas"
      title={t('files.gate.titleIn')}
      text={t('files.gate.bodyIn')}
      style={styles.gate}
    >
      <Button variant="primary" label={t('files.gate.connect')} onPress={() => router.push('/machine')} />
    </EmptyState>
  )
}

const styles = StyleSheet.create({ gate: { flex: 1, justifyContent: 'center' } })
