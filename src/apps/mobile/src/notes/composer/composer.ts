import { createStore } from 'zustand'
import type { StringKey, Translate } from '../../languages/useT'
import { ensurePermission } from '../../permissions/permissions'
import { onAppReturn } from '../../platform/activity'
import { deleteAudioFile } from '../../platform/audio/audioFiles'
import { requestMicrophone } from '../../platform/audio/recorder'
import { createListeners } from '../../platform/listeners'
import { randomId } from '../../platform/random'
import { serialQueue } from '../../platform/serialQueue'
import { logFailure, Said, sayFailure } from '../../service/failure'
import { captureOwner } from '../../session/captureOwner'
import { lacksMicrophone } from '../../voice/transcription'
import {
  emptyDraft,
  GUEST,
  isBlank,
  keepAttachment,
  listLocalNotes,
  type NoteAttachment,
  type NoteDraft,
  readDraft,
  releaseAttachment,
  rescueDraft,
  saveLocalNote,
  setAside,
  writeDraft,
} from '../noteFiles'
import { needsCamera, pickOriginal, type Way } from './pickOriginal'
import { uploadNote } from './uploadNote'
import { startVoiceRecording, type VoiceRecording } from './voiceRecording'

interface ComposerState {
  draft: NoteDraft
  /** The stored draft has been read, or found missing or unreadable. */
  loaded: boolean
  busy: boolean
  localNotes: NoteDraft[]
  error: string
  status: 'note.savingDraft' | 'note.draftSaved' | 'note.savedDevice' | null
  /** The permission that was refused. */
  notice: 'camera' | 'microphone' | null
  /** Of the running voice recording; null without one. */
  recordedSeconds: number | null
}

interface ComposerOptions {
  owner: string
  /** Nothing is sent to the service. */
  local: boolean
  t: Translate
  onSavedToCloud(): void
}

export type Composer = ReturnType<typeof createComposer>

/** Shared by all composers, so that one which opens reads what the one before has typed. */
const inTurn = serialQueue()
/** For each owner, the composer that was opened or used last. */
const latest = new Map<string, unknown>()
/** A share or a notification can lead to a second composer above the first, and both have the one draft file. */
const draftWrites = new Set<(owner: string, draft: NoteDraft) => void>()

/** The notes on their way to the service, by id, and the composer that sent each last. */
const underWay = new Map<string, unknown>()

/** A composer that was left has saved a note on the device: the open one reads its list of them again. */
const localNotesAdded = createListeners()

/** Android records MP4, and each browser what it can. */
const voiceName = (mime: string) =>
  `voice-${Date.now()}.${mime === 'audio/mp4' ? 'm4a' : mime.slice('audio/'.length)}`

const isSameDraft = (a: NoteDraft, b: NoteDraft) =>
  a.id === b.id && a.title === b.title && a.text === b.text && a.attachment?.uri === b.attachment?.uri

/** One owner's note being written: its draft, its original, and the ways to save it. */
export function createComposer({ owner, local, t, onSavedToCloud }: ComposerOptions) {
  const store = createStore<ComposerState>(() => ({
    draft: emptyDraft(),
    loaded: false,
    busy: false,
    localNotes: [],
    error: '',
    status: null,
    notice: null,
    recordedSeconds: null,
  }))
  const { getState: get, setState: set } = store
  /** A long list takes a while to read: what is saved meanwhile waits, and so is not missing in it. */
  const listInTurn = serialQueue()
  let closing = new AbortController()
  let recording: VoiceRecording | null = null
  let written: NoteDraft | null = null
  let hasUnreadDraft = false
  /** Originals that the draft has lost, while the stored one may still name them. */
  const dropped = new Set<NoteAttachment>()

  const isClosed = () => closing.signal.aborted
  /** A newer composer owns the draft file. */
  const isReplaced = () => isClosed() && latest.get(owner) !== store
  const isSamePerson = () => captureOwner() === owner || (local && owner === GUEST)
  const show = (failure: unknown, fallback: StringKey) =>
    set({ error: sayFailure<StringKey>(failure, t, fallback, 'note') })

  function checkStillOpen(): void {
    if (isClosed() || !isSamePerson()) throw new Said(t('note.err.reopen'))
  }

  /** Writes the newest draft. All that is typed during one write is kept by the next. */
  async function write(): Promise<void> {
    const { draft } = get()
    if (draft === written) return
    // Without it nothing is written: the next letter tries again.
    if (hasUnreadDraft) await rescueDraft(owner)
    hasUnreadDraft = false
    await writeDraft(owner, draft)
    written = draft
    for (const follow of draftWrites) follow(owner, draft)
    if (get().draft !== draft) return
    set(({ error }) => ({ status: 'note.draftSaved', error: error === t('note.err.draft') ? '' : error }))
  }

  function releaseDropped(): void {
    for (const original of dropped) {
      if (original.uri === written?.attachment?.uri) continue
      releaseAttachment(original)
      dropped.delete(original)
    }
  }

  /** Deletes the old draft's original only once a draft without it is stored. */
  async function replaceDraft(draft: NoteDraft): Promise<void> {
    if (isReplaced()) return
    const before = get().draft.attachment
    if (before && before !== draft.attachment) dropped.add(before)
    set({ draft, status: 'note.savingDraft' })
    try {
      await inTurn(write)
      releaseDropped()
    } catch (failure) {
      set({ status: null })
      show(failure, 'note.err.draft')
    }
  }

  const loadLocalNotes = () =>
    listInTurn(async () => {
      const localNotes = await listLocalNotes(owner, (failure) => show(failure, 'note.err.load'))
      set({ localNotes })
    }).catch((failure) => show(failure, 'note.err.load'))

  async function loadDraft(): Promise<void> {
    try {
      written = await inTurn(() => readDraft(owner))
      if (written) set({ draft: written })
    } catch (failure) {
      hasUnreadDraft = true
      show(failure, 'note.err.load')
    }
    set({ loaded: true })
  }

  /** Takes over what another composer has stored, unless this one holds words that are not stored yet. */
  function followDraft(whose: string, draft: NoteDraft): void {
    const before = get().draft
    if (whose !== owner || draft === written || (before !== written && !isBlank(before))) return
    written = draft
    hasUnreadDraft = false
    set({ draft })
    // More than typing has happened: a local note may have been saved or opened.
    if (draft.id !== before.id || draft.attachment !== before.attachment) void loadLocalNotes()
  }

  /** In a browser another tab may have written on, and the next letter here would bring the older draft back. */
  async function readAgain(): Promise<void> {
    const stored = await inTurn(() => readDraft(owner)).catch(() => null)
    if (stored && get().loaded && !get().busy && !(written && isSameDraft(stored, written)))
      followDraft(owner, stored)
  }

  /** One action at a time, and none before the draft is there. */
  async function act(action: () => Promise<void>, fallback: StringKey = 'note.err.attach'): Promise<void> {
    if (get().busy || !get().loaded) return
    latest.set(owner, store)
    set({ busy: true, error: '', notice: null })
    await action().catch((failure) => {
      // Only a draft that was written stays on the device.
      const isLoose = fallback === 'note.err.save' && get().draft !== written
      if (!isClosed()) show(failure, isLoose ? 'note.err.draft' : fallback)
    })
    set({ busy: false })
  }

  /** The service knows a note by its id, and a note's original never changes: another original needs another id. */
  async function attach(original: NoteAttachment): Promise<void> {
    const attachment = await keepAttachment(original)
    // Once the session has ended, it still belongs to the draft of whoever recorded or filmed it.
    if (captureOwner() && !isSamePerson()) {
      releaseAttachment(attachment)
      throw new Said(t('note.err.accountChanged'))
    }
    if (!isReplaced()) return replaceDraft({ ...get().draft, id: randomId(), attachment })
    // The person has left during a recording, and is writing the next note already.
    await saveLocalNote(owner, { ...emptyDraft(), attachment })
    localNotesAdded.tell()
  }

  /** The person has left meanwhile, and may be back at a field that still shows what is now saved. */
  async function clearSaved(note: NoteDraft): Promise<void> {
    const stored = await readDraft(owner)
    if (!stored || !isSameDraft(stored, note) || underWay.get(note.id) !== store) return
    const next = emptyDraft()
    await writeDraft(owner, next)
    for (const follow of draftWrites) follow(owner, next)
  }

  async function withOwnCopy(note: NoteDraft): Promise<NoteDraft> {
    const attachment = note.attachment && (await keepAttachment(note.attachment))
    return { ...note, attachment }
  }

  async function keepDraftAsLocalNote(): Promise<void> {
    const copy = await withOwnCopy(get().draft)
    await listInTurn(async () => {
      const note = await setAside(owner, copy)
      if (!note) return
      const { localNotes } = get()
      releaseAttachment(localNotes.find(({ id }) => id === note.id)?.attachment)
      set({ localNotes: [...localNotes.filter(({ id }) => id !== note.id), note] })
    }).catch((failure) => {
      releaseAttachment(copy.attachment)
      throw failure
    })
  }

  async function recordVoice(): Promise<void> {
    // The device's own question, since it also tells where there is no microphone to allow.
    if (!(await requestMicrophone())) return set({ notice: 'microphone' })
    checkStillOpen()
    recording = await startVoiceRecording(checkStillOpen, (recordedSeconds) => set({ recordedSeconds }))
    set({ recordedSeconds: 0 })
    const end = await recording.ended
    recording = null
    set({ recordedSeconds: null })
    switch (end.kind) {
      case 'file':
        return attach({ uri: end.uri, name: voiceName(end.mime), mime: end.mime }).finally(() =>
          deleteAudioFile(end.uri),
        )
      case 'unfinished':
        return show(end.failure, 'note.err.stop')
      case 'broken':
        logFailure('note recorder', end.failure)
        return set({ error: t('note.err.recording') })
    }
  }

  return {
    store,

    /** Closing gives up an upload. A running recording ends and stays with the draft. */
    open(): () => void {
      closing = new AbortController()
      latest.set(owner, store)
      draftWrites.add(followDraft)
      void loadDraft()
      void loadLocalNotes()
      const stops = [onAppReturn(() => void readAgain()), localNotesAdded.subscribe(loadLocalNotes)]
      return () => {
        for (const stop of stops) stop()
        draftWrites.delete(followDraft)
        closing.abort()
        recording?.stop()
      }
    },

    edit(change: { title: string } | { text: string }) {
      const { draft } = get()
      // Under the id of a note that another composer is saving, it would be saved over that note.
      const isTaken = (underWay.get(draft.id) ?? store) !== store
      return replaceDraft({ ...draft, ...change, id: isTaken ? randomId() : draft.id })
    },

    pick: (way: Way) =>
      act(async () => {
        if (needsCamera(way) && !(await ensurePermission('camera'))) return set({ notice: 'camera' })
        checkStillOpen()
        const original = await pickOriginal(way)
        if (original) await attach(original)
      }),

    recordVoice: () =>
      act(() =>
        recordVoice().catch((failure) => {
          if (lacksMicrophone(failure)) throw new Said(t('note.err.noMicrophone'))
          throw failure
        }),
      ),
    stopRecording: () => recording?.stop(),

    async dropAttachment() {
      const { title, text, attachment } = get().draft
      await replaceDraft({ id: randomId(), title, text })
      if (!attachment || !dropped.delete(attachment)) return
      // A full phone keeps the shorter draft only once the original has made room.
      releaseAttachment(attachment)
      await replaceDraft(get().draft)
    },

    saveOnDevice: () =>
      act(async () => {
        checkStillOpen()
        await keepDraftAsLocalNote()
        await replaceDraft(emptyDraft())
        set({ status: 'note.savedDevice' })
      }, 'note.err.save'),

    saveToCloud: () =>
      act(async () => {
        checkStillOpen()
        if (local) throw new Said(t('note.err.connectFirst'))
        const sent = get().draft
        underWay.set(sent.id, store)
        try {
          if (!(await uploadNote(owner, sent, closing.signal, t))) throw new Said(t('note.err.empty'))
          if (isClosed()) return await inTurn(() => clearSaved(sent))
          // The person has written on in another composer.
          if (get().draft !== sent) return
          await replaceDraft(emptyDraft())
        } finally {
          if (underWay.get(sent.id) === store) underWay.delete(sent.id)
        }
        checkStillOpen()
        onSavedToCloud()
      }, 'note.err.save'),

    openLocalNote: (id: string) =>
      act(async () => {
        checkStillOpen()
        if (!isBlank(get().draft)) await keepDraftAsLocalNote()
        // Looked up only now, because the draft that was just kept may be a newer version of this very note.
        const chosen = get().localNotes.find((note) => note.id === id)
        if (chosen) await replaceDraft(await withOwnCopy(chosen))
        void loadLocalNotes()
      }),
  }
}
