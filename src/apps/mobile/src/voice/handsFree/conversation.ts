/*
 * Runs the conversation as a loop: record until the turn ends, have it answered, write it to the
 * journal, and listen again. The screen's state is in one store. Each start has its own abort
 * controller, and after every wait its signal tells whether the result still counts. Stopping
 * aborts that signal, drops the open recorder and sets the phase to idle, whatever step the loop
 * is in.
 */
import { createStore } from 'zustand'
import { readAudioFile } from '../../platform/audio/audioFiles'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import type { Recorder } from '../../platform/audio/audioTypes'
import { requestMicrophone } from '../../platform/audio/recorder'
import { pause } from '../../platform/pause'
import { dropRecording, forbidRecording, startRecording } from '../microphone'
import { lacksMicrophone } from '../transcription'
import { recordingContentType } from '../voiceService'
import { answerTurn, type Stage } from './answerTurn'
import { intonationOf } from './intonation'
import { journalAppend } from './journal'
import {
  type LevelSample,
  meteringToLevel,
  type TurnState,
  turnHasSpeech,
  turnStart,
  turnStep,
} from './turnDetection'
import {
  type ConverseLine,
  type ConverseNote,
  type ConversePhase,
  countTurn,
  type TurnCounts,
} from './turnPlan'

const SAMPLE_EVERY_MS = 100

interface ConverseState {
  phase: ConversePhase
  transcript: ConverseLine[]
  counts: TurnCounts
  note: ConverseNote
  /** Of the microphone, from 0 to 1. */
  level: number
}

/** What one listening gives. */
export interface TurnRecording {
  /**
   * Null when the recorder could not be stopped properly; the turn is then passed over.
   */
  uri: string | null
  samples: LevelSample[]
  startedAt: number
  state: TurnState
  /** The person ended the turn by hand. */
  manual: boolean
}

const FRESH: ConverseState = {
  phase: 'idle',
  transcript: [],
  counts: { phone: 0, cloud: 0, canned: 0 },
  note: null,
  level: 0,
}

/**
 * A recorder that cannot be measured counts as silent, so one failed reading does not end the
 * conversation.
 */
function levelOf(recorder: Recorder): number {
  try {
    return meteringToLevel(recorder.metering())
  } catch {
    return 0
  }
}

/** The hands-free conversation: listens, has the turn answered, and listens again until it is stopped. */
export function createConversation() {
  const store = createStore<ConverseState>(() => FRESH)
  /** One for each start. Its abort ends whatever that start still waits for, and makes its results void. */
  let run: AbortController | null = null
  // Set from the start of listening until the recording has been read. In that time stop has to
  // drop it; outside it there is nothing for stop to release.
  let microphone: Recorder | null = null
  let wantsCut = false

  // All changes made by a run go through here, so a late result cannot overwrite the state of a
  // stopped conversation or of the next start.
  function show(signal: AbortSignal, change: Partial<ConverseState>): void {
    if (!signal.aborted) store.setState(change)
  }

  // Takes a level about every 100 ms and steps the turn's state with it until that is done, the
  // person cuts, or the run is aborted.
  async function listen(recorder: Recorder, signal: AbortSignal): Promise<TurnRecording> {
    const startedAt = Date.now()
    const samples: LevelSample[] = []
    let state = turnStart(startedAt)
    let manual = false
    // Cleared here, so that a cut from before this turn does not end it at its first sample.
    wantsCut = false
    show(signal, { phase: 'listening' })
    while (!signal.aborted) {
      const sample = { at: Date.now(), level: levelOf(recorder) }
      samples.push(sample)
      state = turnStep(state, sample.level, sample.at)
      show(signal, { level: sample.level })
      manual = wantsCut
      if (manual) state = { ...state, phase: 'done', ended: 'silence' }
      if (state.phase === 'done') break
      await pause(SAMPLE_EVERY_MS)
    }
    const uri = await recorder.stop().catch(() => null)
    // Passed over after an abort, because another start may already be under way by then.
    if (!signal.aborted) await forbidRecording()
    show(signal, { level: 0 })
    return { uri, samples, startedAt, state, manual }
  }

  async function takeTurn(signal: AbortSignal): Promise<void> {
    const recorder = await startRecording(() => !signal.aborted, { onError: () => fail(signal) })
    if (!recorder) return
    // An abort during the start of the recorder comes before microphone is set, so stop could not
    // drop this one and it is done here.
    if (signal.aborted) return dropRecording(recorder)
    microphone = recorder
    const { uri, samples, startedAt, state, manual } = await listen(recorder, signal)
    if (signal.aborted) return
    // A cut counts as speech even if the levels never showed any. Silence gives no audio, and the
    // loop in start simply listens again.
    const wasSpoken = manual || turnHasSpeech(state)
    // An earlier note stays through silent turns and goes when the person has spoken.
    if (wasSpoken) show(signal, { note: null })
    // The recording must be read before the discard below.
    const audio = wasSpoken && uri ? await readAudioFile(uri) : null
    if (signal.aborted) return
    microphone = null
    void recorder.discard()
    if (!uri || !audio?.bytes.length) return

    const lines = () => store.getState().transcript
    const stage: Stage = {
      signal,
      lines,
      // Reads the lines at each call; a copy from the start of the turn would lose lines added
      // since.
      addLine: (line) => show(signal, { transcript: [...lines(), line] }),
      show: (change) => show(signal, change),
    }
    const contentType = audio.type || recordingContentType(uri)
    const turn = await answerTurn({ kind: 'audio', bytes: audio.bytes, contentType }, stage)
    if (!turn || signal.aborted) return
    journalAppend({ at: startedAt, ...turn, intonation: intonationOf(samples, turn.heard, startedAt) })
    show(signal, { counts: countTurn(store.getState().counts, turn.source) })
  }

  async function start(): Promise<void> {
    // A second start while one runs does nothing, so there are never two loops on one microphone.
    if (run) return
    takeAudioFocus(stop)
    run = new AbortController()
    // Kept apart from run, which stop sets to null and a later start replaces. This loop must go
    // on watching its own signal.
    const { signal } = run
    show(signal, { note: null })
    try {
      if (await requestMicrophone()) while (!signal.aborted) await takeTurn(signal)
      else show(signal, { note: 'permission' })
    } catch (failure) {
      fail(signal, lacksMicrophone(failure) ? 'unavailable' : 'failed')
    }
    // Reached without an abort when the microphone was refused: it clears run, so that the person
    // can start again.
    if (!signal.aborted) stop()
  }

  function fail(signal: AbortSignal, note: ConverseNote = 'failed'): void {
    if (signal.aborted) return
    show(signal, { note })
    stop()
  }

  // The abort comes first, so that nothing from the run can change the phase after it is set to
  // idle. Transcript, counts and note are kept.
  function stop(): void {
    run?.abort()
    run = null
    if (microphone) dropRecording(microphone)
    microphone = null
    store.setState({ phase: 'idle', level: 0 })
  }

  return {
    store,
    start: () => void start(),
    stop,
    /** Ends the turn that is being spoken; it is answered however short it was. */
    cut() {
      wantsCut = true
    },
    /** Stops, and forgets what was said. */
    reset() {
      // In this order, since a run that still went on could add lines to the emptied transcript.
      stop()
      store.setState(FRESH)
    },
  }
}
