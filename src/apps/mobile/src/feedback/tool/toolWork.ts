/*
 * Takes screenshots, recordings and picked files into a feedback note, and sends that note. Each
 * action goes through `run`, which hands it the abort signal of the current account and keeps
 * `busy` and `error` in a small store, while the note and the state of the tool's window live in
 * `feedbackTool`. `start` must be running for a change of person to end the actions: it aborts the
 * signal, and steps that resume after an await check it before they write.
 */
import { Keyboard } from 'react-native'
import { createStore } from 'zustand'
import { onceListed } from '../../data/once'
import { getLang, type StringKey, t } from '../../languages/useT'
import { fileSize } from '../../platform/files/files'
import { pause } from '../../platform/pause'
import { Said, sayFailure } from '../../service/failure'
import { isSamePerson } from '../../session/identity'
import { useSessionStore } from '../../session/sessionStore'
import {
  MAX_FILES,
  pickEvidence,
  type Recording,
  screenshotEvidence,
  startScreenRecording,
} from '../evidence'
import { createFeedbackClient, type FeedbackNote, isOpenNote } from '../feedbackClient'
import { changeNote, type EvidenceFile, toolNote, useFeedbackTool } from '../feedbackTool'

/** For the tool and the keyboard to leave the screen. */
const VANISH_MS = 350

const changeTool = useFeedbackTool.setState
/**
 * Looks the language up at each call, so a message is in the language set at that moment.
 */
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

  function fail(failure: unknown, scope = 'feedback tool'): void {
    set({ error: sayFailure(failure, say, 'fbtool.err.generic', scope) })
    changeTool({ minimized: false })
  }

  // Takes the signal once, at the start, because `endActions` puts a new controller in `account`.
  // After an abort the failure is dropped and the flags are left alone: `endActions` has already
  // reset them, and by then they may belong to an action of the next account.
  async function run(steps: (ended: AbortSignal) => Promise<void>): Promise<void> {
    const ended = account.signal
    set({ busy: true, error: '' })
    await steps(ended).catch((failure) => ended.aborted || fail(failure))
    if (!ended.aborted) set({ busy: false, capturing: false })
  }

  // All or nothing: if the new files would take the note past `MAX_FILES`, none is added and the
  // error shows instead. The note is read here, not when the action began, so edits made while a
  // picker was open are kept.
  function add(added: EvidenceFile[], ended: AbortSignal): void {
    if (ended.aborted) return
    const files = [...toolNote.get().files, ...added]
    if (files.length > MAX_FILES) fail(new Said(say('fbtool.err.max')))
    else changeNote({ files })
    changeTool({ minimized: false })
  }

  async function screenshot(ended: AbortSignal): Promise<void> {
    Keyboard.dismiss()
    set({ capturing: true })
    // The capture must come after this pause, or the tool and the keyboard could still be in the
    // picture. `run` clears `capturing` afterwards, also when the capture fails.
    await pause(VANISH_MS)
    if (!ended.aborted) add([await screenshotEvidence()], ended)
  }

  async function record(ended: AbortSignal): Promise<void> {
    Keyboard.dismiss()
    // The callback may come before `startScreenRecording` has resolved. Without this flag the
    // lines after the await would store a recording that is already over and minimize the tool
    // again.
    let isOver = false
    // The signal cancels the recording too, whether it is still starting or runs.
    const recording = await startScreenRecording((file, error) => {
      isOver = true
      set({ recording: null })
      changeTool({ minimized: false })
      if (file) add([file], ended)
      else fail(error, 'feedback recording')
    }, ended)
    if (ended.aborted || isOver) return
    set({ recording })
    changeTool({ minimized: true })
  }

  async function send(ended: AbortSignal): Promise<void> {
    const { kind, text, files } = toolNote.get()
    const { path } = useFeedbackTool.getState()
    const client = createFeedbackClient()
    const attachments: string[] = []
    for (const [place, file] of files.entries()) {
      // The id is written back to the note after each upload, so a retry does not repeat finished
      // ones. If the second of three uploads fails, the next send starts with the second.
      const uploadedId = file.uploadedId ?? (await client.upload(file))
      if (ended.aborted) return
      attachments.push(uploadedId)
      changeNote({
        files: toolNote.get().files.map((one, at) => (at === place ? { ...one, uploadedId } : one)),
      })
    }
    // With no attachments `every` is true, so kind and text alone decide.
    const isIt = (note: FeedbackNote) =>
      isOpenNote(kind, text)(note) &&
      attachments.every((id) => note.attachments?.some((attached) => attached.id === id))
    await onceListed(
      ['feedback', kind, text, attachments],
      () => client.create(kind, text, { path, attachments }),
      () => client.mine(),
      isIt,
      // No older note has these files.
      () => (attachments.length > 0 ? [] : client.mine()),
    )
    if (ended.aborted) return
    // Reached only on success: a failure throws past it, and the draft stays for another try.
    changeNote({ text: '', files: [] })
    changeTool({ open: false, sent: true })
  }

  // Abort first, then replace: running actions hold the old signal, while those begun later get a
  // live one.
  function endActions(): void {
    account.abort()
    account = new AbortController()
    set({ busy: false, capturing: false, recording: null })
  }

  /** A picture may have gone with the app's temporary files since the note was begun. */
  async function dropGone(): Promise<void> {
    const { files } = toolNote.get()
    const sizes = await Promise.all(files.map(fileSize))
    // A size of 0 counts as gone, like a missing one. The files are read again below, so one added
    // during the check is not lost.
    const gone = new Set(files.filter((_, at) => !sizes[at]).map(({ uri }) => uri))
    if (gone.size > 0) changeNote({ files: toolNote.get().files.filter(({ uri }) => !gone.has(uri)) })
  }

  /** Follows who is signed in until the returned function is called. */
  function start(): () => void {
    const stopFollowing = useSessionStore.subscribe((now, before) => {
      if (isSamePerson(now, before)) return
      endActions()
      changeTool({ open: false })
    })
    return () => {
      stopFollowing()
      endActions()
    }
  }

  return {
    store,
    start,
    dropGone,
    screenshot: () => run(screenshot),
    record: () => run(record),
    gallery: () => run(async (ended) => add(await pickEvidence(), ended)),
    camera: () => run(async (ended) => add(await pickEvidence(true), ended)),
    send: () => run(send),
  }
}
