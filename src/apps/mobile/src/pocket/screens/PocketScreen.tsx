/*
 * Ties the parts together: a project is loaded from the sample or a clone, edited, sent one
 * request and run, and the outcome is inspected. The project and the request outlive an unmount,
 * while the selection, the target and the last run are plain state and start anew. Running and
 * cloning both turn a failure into a note, so the screen stays usable. Each ended run scrolls its
 * outcome into view, and a place in an error leads back up to the editor.
 */
import type { PocketProject } from '@corvane/core/pocket/job'
import { textOf } from '@corvane/core/pocket/project/paths'
import type { CloneProgress, PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { Note } from '../../controls/cards/cardParts'
import { Screen } from '../../controls/frame/Screen'
import { Seg } from '../../controls/inputs/Seg'
import { Appear } from '../../controls/motion/Appear'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { sayFailure } from '../../service/failure'
import { useGoingBack, useTyped } from '../../session/typed'
import { unsent } from '../../session/unsent'
import { useStill } from '../../theme/still'
import { useComputer } from '../computer/useComputer'
import { PocketRuntime, pocketSupported } from '../PocketRuntime'
import { type CloneSource, cloneProject, readProject, SAMPLE_PROJECT, withText } from '../project'
import { type FinishedRun, runProject } from '../runProject'
import { CloneForm } from './CloneForm'
import { Editor } from './Editor'
import { Inspector } from './Inspector'
import { Section } from './parts'
import { FIRST_REQUEST, RequestForm } from './RequestForm'

type Target = 'local' | 'computer' | 'cloud'

const NO_SANDBOX =
  'The pocket sandbox runs only in the Android app for now. From here, a paired computer can take the run.'

/**
 * The sample opens at its routes and not at its entry; the path must exist in the sample's files.
 */
const SAMPLE_FILE = 'src/routes.ts'

/** Never written down: headers and vars hold keys. */
const request = unsent(FIRST_REQUEST)

/**
 * Null means no hint. For a computer the text depends on whether one is paired, since without one
 * the run button is disabled and the hint says why.
 */
function hintFor(target: Target, hasComputer: boolean): string | null {
  if (target === 'local') return null
  if (target === 'cloud')
    return 'Not connected yet: running in the cloud comes with the next executor card of this epic.'
  return hasComputer
    ? "Sends the commit, your edits as a patch and the request; the first run asks for a yes on that computer's screen."
    : 'No computer paired: add one in Machines, then its runner takes the run with the real workerd and a type check.'
}

/** A small worker project, one request to it, and what the worker did. All of it ends when the person goes back. */
export function PocketScreen() {
  const t = useT()
  const computer = useComputer()
  const [host, setHost] = useState<PocketHost | null>(null)
  // A stored project is checked by the reader before it is used, so a change to the project's
  // shape has to be made there as well.
  const [project, setProject] = useTyped('pocket project', SAMPLE_PROJECT, readProject)
  const [chosen, setSelected] = useState(SAMPLE_FILE)
  // The project can come back from storage as a clone while the choice starts at the sample's
  // file. A path that the project lacks therefore falls back to its entry, worked out at each
  // drawing and not stored.
  const selected = textOf(project.files, chosen) === undefined ? project.entry : chosen
  const [cloneNote, setCloneNote] = useState<string | null>(null)
  const form = request.useValue()
  // Going back is what ends the work. An unmount for another reason, such as a link, leaves the
  // project and the request waiting.
  useGoingBack(() => {
    setProject(SAMPLE_PROJECT)
    request.change(() => FIRST_REQUEST)
  })
  const [target, setTarget] = useState<Target>('local')
  const [running, setRunning] = useState(false)
  // Counts ended runs, failed ones included. It triggers the scroll and is the key of the result,
  // so the result appears anew even if two runs end alike.
  const [runsEnded, setRunsEnded] = useState(0)
  const [lastRun, setLastRun] = useState<FinishedRun | null>(null)
  const [note, setNote] = useState<string | null>(null)

  const animated = !useStill()
  const scroll = useRef<ScrollView>(null)
  const editor = useRef<View>(null)
  const runOn = useRef<View>(null)
  const content = useRef<View>(null)
  // Measures against the scrolled content, so y is the offset to scroll to wherever the view
  // stands now. The measured views are marked as not collapsable, because Android may otherwise
  // drop them from the native tree.
  const bringUp = (part: View | null) => {
    if (content.current)
      part?.measureLayout(content.current, (_x, y) => scroll.current?.scrollTo({ y, animated }))
  }
  // What a run brings is drawn below the window's edge.
  const showOutcome = useEffectEvent(() => bringUp(runOn.current))
  // Zero means nothing has run yet, so opening the screen does not scroll. Waiting a frame lets
  // the new result be laid out before it is measured, and the cleanup drops a scroll whose screen
  // has gone.
  useEffect(() => {
    if (runsEnded === 0) return
    const frame = requestAnimationFrame(() => showOutcome())
    return () => cancelAnimationFrame(frame)
  }, [runsEnded])

  // The last result is cleared because its places and output belong to the project being replaced.
  const load = (next: PocketProject, file: string) => {
    setProject(next)
    setSelected(file)
    setLastRun(null)
  }

  // The project is loaded only on success, so a failed clone leaves the current files and edits as
  // they were.
  const clone = async (from: PocketHost, source: CloneSource, progress: CloneProgress) => {
    setCloneNote(null)
    await cloneProject(from, source, progress).then(
      (cloned) => {
        load(cloned.project, cloned.project.entry)
        setCloneNote(cloned.note)
      },
      (failure) => setCloneNote(sayFailure(failure, t, 'pocket.cloneFailed', 'pocket clone')),
    )
  }

  // The cloud satisfies neither half, so its button stays disabled. A computer can take a run
  // while the sandbox has no host.
  const canRun = (target === 'local' && host !== null) || (target === 'computer' && computer !== null)
  const run = async () => {
    setRunning(true)
    setNote(null)
    // The run gets the project and form as they were at the press; edits or a clone that end
    // meanwhile do not change it. The host is handed over even when a computer is chosen, so that
    // this device can take over if the computer drops out.
    const outcome = await runProject(project, form, {
      host,
      computer: target === 'computer' ? computer : null,
    }).then(
      (finished) => ({ finished, note: finished.note }),
      (failure) => ({ finished: null, note: sayFailure(failure, t, 'pocket.runFailed', 'pocket run') }),
    )
    // A failed run puts null here, so an older result does not stand beside the new failure.
    setLastRun(outcome.finished)
    setNote(outcome.note)
    setRunning(false)
    setRunsEnded((count) => count + 1)
  }

  // A result may name a file that the project lacks, for example after a clone has replaced it;
  // the press then does nothing.
  const openFile = (path: string) => {
    if (textOf(project.files, path) === undefined) return
    setSelected(path)
    bringUp(editor.current)
  }

  const hint = hintFor(target, computer !== null)
  return (
    <Screen title="Pocket" subtitle={project.name}>
      <PocketRuntime onHost={setHost} />
      <Screen.Scroll ref={scroll}>
        <View ref={content} collapsable={false} style={styles.content}>
          {!pocketSupported && <Note>{NO_SANDBOX}</Note>}
          <Section name="Project">
            <Chip
              label={SAMPLE_PROJECT.name}
              selected={project.name === SAMPLE_PROJECT.name}
              onPress={() => load(SAMPLE_PROJECT, SAMPLE_FILE)}
            />
            <CloneForm
              label="Clone from GitHub"
              variant="ghost"
              clone={host && ((source, progress) => clone(host, source, progress))}
            />
            {cloneNote && <Hint aria-live="polite">{cloneNote}</Hint>}
          </Section>
          <View ref={editor} collapsable={false}>
            <Editor
              project={project}
              selected={selected}
              onSelect={setSelected}
              onChange={(text) => setProject((before) => withText(before, selected, text))}
            />
          </View>
          <RequestForm
            form={form}
            onChange={(change) => request.change((before) => ({ ...before, ...change }))}
          />
          <View ref={runOn} collapsable={false} style={styles.outcome}>
            <Section name="Run on">
              <Seg<Target>
                options={[
                  { value: 'local', label: 'This device' },
                  { value: 'computer', label: computer?.name ?? 'Computer' },
                  { value: 'cloud', label: 'Cloud' },
                ]}
                value={target}
                onChange={setTarget}
              />
              {hint && <Hint>{hint}</Hint>}
            </Section>
            <Button
              variant="primary"
              label={running ? 'Running…' : 'Run'}
              disabled={!canRun || running}
              onPress={run}
              style={styles.wide}
            />
            {note && (
              <Hint role="alert" color="warn">
                {note}
              </Hint>
            )}
            {lastRun && (
              <Appear key={runsEnded}>
                <Inspector run={lastRun} onOpen={openFile} />
              </Appear>
            )}
          </View>
        </View>
      </Screen.Scroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  content: { gap: 22 },
  outcome: { gap: 14 },
  wide: { alignSelf: 'stretch' },
})
