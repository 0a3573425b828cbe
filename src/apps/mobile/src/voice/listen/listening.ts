import { createStore } from 'zustand'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import type { Recorder } from '../../platform/audio/audioTypes'
import { stopSpeech } from '../../platform/audio/speech'
import { askAndRecord, dropRecording, forbidRecording, stopIfRecording, wordsOf } from '../microphone'
import { bokoVoiceSource } from '../voiceActivity'

const LIMIT_SECONDS = 60
const WATCH_EVERY_MS = 150

interface ListeningState {
  phase: 'starting' | 'recording' | 'transcribing' | 'error'
  /** What went wrong, in the phase "error". */
  failure: unknown
  /** The microphone is on. */
  live: boolean
}

/** The one recording of the hold-to-talk overlay. */
export function createListening() {
  const store = createStore<ListeningState>(() => ({ phase: 'starting', failure: null, live: false }))
  const source = bokoVoiceSource('microphone')
  let recorder: Recorder | null = null
  let watch: ReturnType<typeof setInterval> | undefined
  let givenUp = false
  let closed = false

  function setLive(live: boolean): void {
    source.setActive(live)
    if (live !== store.getState().live) store.setState({ live })
  }

  function fail(failure: unknown): void {
    if (!closed) store.setState({ phase: 'error', failure })
  }

  async function open(): Promise<void> {
    try {
      takeAudioFocus(letGo)
      await stopSpeech()
      const opened = givenUp ? null : await askAndRecord(() => !givenUp, LIMIT_SECONDS)
      if (!opened || givenUp) {
        if (opened) dropRecording(opened)
        // A call, or a wish to type, came before the microphone: what is still open would wait for it for ever.
        return fail(new Error())
      }
      recorder = opened
      store.setState({ phase: 'recording' })
      setLive(opened.isRecording)
      watch = setInterval(() => setLive(opened.isRecording), WATCH_EVERY_MS)
    } catch (failure) {
      fail(failure)
    }
  }

  /** Turns the microphone off for good. What was recorded can still be transcribed. */
  function letGo(): void {
    givenUp = true
    clearInterval(watch)
    setLive(false)
    source.stop()
    if (!recorder) return
    stopIfRecording(recorder)
    void forbidRecording()
  }

  /** The words that were spoken; null when that failed, or nobody waits for them any more. */
  async function done(): Promise<string | null> {
    const recording = recorder
    if (!recording) return null
    recorder = null
    letGo()
    store.setState({ phase: 'transcribing' })
    const words = await wordsOf(recording).catch(fail)
    return closed ? null : (words ?? null)
  }

  /** Gives whether it was still open. */
  function close(): boolean {
    if (closed) return false
    closed = true
    letGo()
    void recorder?.discard()
    recorder = null
    return true
  }

  return { store, open, letGo, done, close }
}
