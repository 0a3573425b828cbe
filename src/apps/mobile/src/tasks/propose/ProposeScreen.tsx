/*
 * Starts a proposal by itself once the map has loaded and holds the unit named in the address,
 * then shows its progress and its result. `runPropose` reports the working phases, while this
 * screen sets the three final ones when the promise settles. One `AbortController` in state ties
 * the run to the cancel button, to the life of the screen and to the owner's session. The phase
 * decides which steps are listed and whether the footer offers to cancel or to close.
 */
import { Refusal } from '@corvane/core/refusal'
import { mapNodeName } from '@corvane/core/walk/mapWalk'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { projectName } from '../../agents/labels'
import { Button } from '../../controls/Button'
import { GroupName } from '../../controls/cards/cardParts'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Appear } from '../../controls/motion/Appear'
import { Spinner } from '../../controls/Spinner'
import { Hint, Txt } from '../../controls/Txt'
import { useRepoMap } from '../../data/useRepoMap'
import { type Translate, useT } from '../../languages/useT'
import { ownerScope } from '../../session/ownerScope'
import { useTheme } from '../../theme/useTheme'
import { Fault, ProposalView } from './ProposalView'
import { ProposeError, type ProposePhase, type ProposeResult, runPropose, WORKING_PHASES } from './runPropose'

/**
 * Turns a failure into words for the person. A timeout is translated only for a `ProposeError`; a
 * `Refusal` with that code shows its own message. An offline machine is recognised by its code or
 * by `node_offline` inside a message, since not every failure carries a code. An error with an
 * empty message is shown by its string form.
 */
function failureText(failure: unknown, t: Translate): string {
  const code = failure instanceof ProposeError || failure instanceof Refusal ? failure.code : ''
  if (failure instanceof ProposeError && code === 'timeout') return t('rlm.timeout')
  if (code === 'no_flow') return t('rlm.noFlow')
  const message = (failure instanceof Error && failure.message) || String(failure)
  return code === 'node_offline' || message.includes('node_offline') ? t('rlm.offline') : message
}

/** Runs one proposal for a unit of the import map, and shows what the machine's runner makes of it. */
export function ProposeScreen() {
  const t = useT()
  const { node: nodeId, ws: wsId, target } = useRouteParams('node', 'ws', 'target')
  const { data: map } = useRepoMap(nodeId, wsId)
  // Undefined both while the map loads and when the map lacks the unit; `map` tells the two apart
  // below.
  const node = map?.nodes.find(({ id }) => id === target)
  const [phase, setPhase] = useState<ProposePhase>('starting')
  const [result, setResult] = useState<ProposeResult | null>(null)
  const [failure, setFailure] = useState<unknown>(null)
  // Also the mark that a run was started: while it is set, `start` does nothing.
  const [abort, setAbort] = useState<AbortController | null>(null)

  // An effect event reads the newest values without making them dependencies. The check of the
  // phase matters when the person cancels before the map is there: no controller exists then, and
  // the late map must not start a run.
  const start = useEffectEvent(() => {
    if (!map || !node || abort || phase !== 'starting') return
    const controller = new AbortController()
    setAbort(controller)
    runPropose({ nodeId, wsId, map, node, signal: controller.signal, onPhase: setPhase }).then(
      (proposal) => {
        setResult(proposal)
        setPhase('done')
      },
      (error) => {
        setFailure(error)
        // A cancelled run arrives here as a rejection, so after `abort.abort()` it is this line
        // that changes the phase.
        setPhase(error instanceof ProposeError && error.code === 'cancelled' ? 'cancelled' : 'error')
      },
    )
  })
  // A boolean, so that a refreshed map with a new object for the same unit does not run the effect
  // again.
  const canStart = node !== undefined
  useEffect(() => {
    if (canStart) start()
  }, [canStart])

  // The cleanup aborts too, so leaving the screen stops a run that is still going. For a run that
  // has settled, the abort comes too late to change anything.
  useEffect(() => {
    if (!abort) return
    const stop = () => abort.abort()
    const { signal } = ownerScope()
    signal.addEventListener('abort', stop)
    return () => {
      signal.removeEventListener('abort', stop)
      stop()
    }
  }, [abort])

  // An address that names no unit has nothing to wait for.
  const namesUnit = Boolean(nodeId && wsId && target)
  // -1 stands for nothing at work: a final phase or an incomplete address. The cast is needed
  // because `indexOf` on the tuple accepts only working phases.
  const current = namesUnit ? (WORKING_PHASES as readonly ProposePhase[]).indexOf(phase) : -1
  // At `reading`, index 2, the first three phases are shown, the last of them with a spinner. When
  // done, all four have a tick; after a cancel or an error the list is empty.
  const shown = phase === 'done' ? WORKING_PHASES : WORKING_PHASES.slice(0, current + 1)
  const cancel = () => (abort ? abort.abort() : setPhase('cancelled'))

  return (
    <Screen
      header={
        <View style={styles.header}>
          <GroupName>{t('rlm.title')}</GroupName>
          <Txt role="heading" font="semibold" size={21} numberOfLines={1}>
            {node ? node.name || projectName(node.path) || node.id : t('rlm.title')}
          </Txt>
          {node && (
            <Txt font="mono" size={11.5} color="ink3" numberOfLines={1}>
              {mapNodeName(node)}
            </Txt>
          )}
        </View>
      }
      footer={
        <View style={styles.footer}>
          {current >= 0 ? (
            <Button variant="ghost" tone="neg" label={t('rlm.cancel')} onPress={cancel} style={styles.wide} />
          ) : (
            <Button variant="ghost" label={t('ui.close')} onPress={() => leaveScreen()} style={styles.wide} />
          )}
        </View>
      }
    >
      <Screen.Scroll gutter={18}>
        {!namesUnit || (map && !node) ? <Hint color="neg">{t('rlm.nodeMissing')}</Hint> : null}
        {shown.map((one) => (
          <PhaseRow key={one} text={t(`rlm.${one}`)} isCurrent={one === phase} />
        ))}
        {phase === 'cancelled' && <Hint>{t('rlm.cancelled')}</Hint>}
        {phase === 'error' && <Fault text={failureText(failure, t)} />}
        {result && <ProposalView result={result} />}
      </Screen.Scroll>
    </Screen>
  )
}

const CHECK_MARK = '✓'

function PhaseRow({ text, isCurrent }: { text: string; isCurrent: boolean }) {
  const theme = useTheme()
  return (
    <Appear style={styles.phase}>
      <View style={styles.mark}>
        {isCurrent ? <Spinner color={theme.accentText} size={16} /> : <Txt color="pos">{CHECK_MARK}</Txt>}
      </View>
      <Txt line={20} color={isCurrent ? 'ink' : 'ink3'} style={{ flexShrink: 1 }}>
        {text}
      </Txt>
    </Appear>
  )
}

const styles = StyleSheet.create({
  header: { paddingHorizontal: 18, paddingTop: 14, paddingBottom: 12, gap: 4 },
  footer: { paddingHorizontal: 18, paddingVertical: 10 },
  wide: { alignSelf: 'stretch' },
  phase: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: { width: 18, alignItems: 'center' },
})
