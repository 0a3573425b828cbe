import { Keyboard } from 'react-native'
import { createStore } from 'zustand'
import { sendOnce } from '../../data/sendOnce'
import { getLang, type StringKey, t } from '../../languages/useT'
import { pause } from '../../platform/pause'
import { Said, sayFailure } from '../../service/failure'
import { isSamePerson, personOf } from '../../session/identity'
import { beforeSignOut } from '../../session/ownerScope'
import { useSessionStore } from '../../session/sessionStore'
import {
  type EvidenceFile,
  MAX_FILES,
  pickEvidence,
  type Recording,
  screenshotEvidence,
  startScreenRecording,
} from '../evidence'
import { createFeedbackClient, type FeedbackNote, isOpenNote } from '../feedbackClient'
import { useFeedbackTool } from '../feedbackTool'

/** For the tool and the keyboard to leave the screen. */
const VANISH_MS = 350

const { getState: draft, setState: changeDraft } = useFeedbackTool
const say = (key: StringKey) => t(key, getLang())

export type ToolWork = ReturnType<typeof toolWork>

/** What the feedback tool does. Every action belongs to the account in which it began, and ends with it. */
export function toolWork() {
  const store = createStore(() => ({
    busy: false,
    /** A screenshot is being prepared: the tool draws nothing. */
    capturing: false,
    recording: null as Recording | null,
    error: '',
  }))
  const set = store.setState
  let account = new AbortController()
  const sendNote = sendOnce(() => createFeedbackClient().mine())

  function fail(failure: unknown, scope = 'feedback tool'): void {
    set({ error: sayFailure(failure, say, 'fbtool.err.generic', scope) })
    changeDraft({ minimized: false })
  }

  async function run(steps: (ended: AbortSignal) => Promise<void>): Promise<void> {
    const ended = account.signal
    set({ busy: true, error: '' })
    await steps(ended).catch((failure) => ended.aborted || fail(failure))
    if (!ended.aborted) set({ busy: false, capturing: false })
  }

  function add(added: EvidenceFile[], ended: AbortSignal): void {
    if (ended.aborted) return
    const files = [...draft().files, ...added]
    if (files.length > MAX_FILES) fail(new Said(say('fbtool.err.max')))
    else changeDraft({ files, minimized: false })
  }

  async function screenshot(ended: AbortSignal): Promise<void> {
    Keyboard.dismiss()
    set({ capturing: true })
    await pause(VANISH_MS)
    if (!ended.aborted) add([await screenshotEvidence()], ended)
  }

  async function record(ended: AbortSignal): Promise<void> {
    Keyboard.dismiss()
    let isOver = false
    // The signal cancels the recording too, whether it is still starting or runs.
    const recording = await startScreenRecording((file, error) => {
      isOver = true
      set({ recording: null })
      changeDraft({ minimized: false })
      if (file) add([file], ended)
      else fail(error, 'feedback recording')
    }, ended)
    if (ended.aborted || isOver) return
    set({ recording })
    changeDraft({ minimized: true })
  }

  async function send(ended: AbortSignal): Promise<void> {
    const { kind, text, path, files } = draft()
    const client = createFeedbackClient()
    const attachments: string[] = []
    for (const file of files) {
      const uploadedId = file.uploadedId ?? (await client.upload(file))
      if (ended.aborted) return
      attachments.push(uploadedId)
      changeDraft({ files: draft().files.map((one) => (one === file ? { ...one, uploadedId } : one)) })
    }
    const isIt = (note: FeedbackNote) =>
      isOpenNote(kind, text)(note) &&
      attachments.every((id) => note.attachments?.some((attached) => attached.id === id))
    await sendNote([kind, text, ...attachments].join(' '), isIt, () =>
      client.create(kind, text, { path, attachments }),
    )
    if (!ended.aborted) changeDraft({ text: '', files: [], open: false, sent: true })
  }

  function endActions(): void {
    account.abort()
    account = new AbortController()
    set({ busy: false, capturing: false, recording: null })
  }

  /** Follows who is signed in until the returned function is called. */
  function start(): () => void {
    let writer = personOf(useSessionStore.getState())
    const forget = () => changeDraft({ text: '', files: [] })
    const stopFollowing = useSessionStore.subscribe((now, before) => {
      if (isSamePerson(now, before)) return
      endActions()
      changeDraft({ open: false })
      // A session that ran out leaves the draft to its writer.
      const person = personOf(now)
      if (person === null) return
      if (person !== writer) forget()
      writer = person
    })
    const stopLeaving = beforeSignOut(forget)
    return () => {
      stopFollowing()
      stopLeaving()
      endActions()
    }
  }

  return {
    store,
    start,
    screenshot: () => run(screenshot),
    record: () => run(record),
    gallery: () => run(async (ended) => add(await pickEvidence(), ended)),
    camera: () => run(async (ended) => add(await pickEvidence(true), ended)),
    send: () => run(send),
  }
}
