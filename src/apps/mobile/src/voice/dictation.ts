import { createStore } from 'zustand'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import type { Recorder } from '../platform/audio/audioTypes'
import { askAndRecord, dropRecording, wordsOf } from './microphone'

const LIMIT_SECONDS = 120

type DictationPhase = 'idle' | 'recording' | 'transcribing'

interface DictationListener {
  onStart(): void
  onText(text: string): void
  onFailure(failure: unknown): void
}

/** What a dictation button does, without the button. */
export function createDictation() {
  const phase = createStore<DictationPhase>(() => 'idle')
  let attempt = 0
  let recorder: Recorder | null = null
  let listener: DictationListener | null = null

  async function start(): Promise<void> {
    takeAudioFocus(letGo)
    listener?.onStart()
    const mine = ++attempt
    const isWanted = () => attempt === mine
    try {
      const opened = await askAndRecord(isWanted, LIMIT_SECONDS)
      if (!opened) return
      if (!isWanted()) return dropRecording(opened)
      recorder = opened
      phase.setState('recording')
    } catch (failure) {
      if (isWanted()) listener?.onFailure(failure)
    }
  }

  async function finish(recording: Recorder): Promise<void> {
    recorder = null
    phase.setState('transcribing')
    try {
      const words = await wordsOf(recording)
      if (words) listener?.onText(words)
    } catch (failure) {
      listener?.onFailure(failure)
    }
    phase.setState('idle')
  }

  /** Gives up a start and drops a recording. A transcription that is under way goes on. */
  function drop(): void {
    attempt++
    if (!recorder) return
    dropRecording(recorder)
    recorder = null
    phase.setState('idle')
  }

  /** For a call or another sound: what has been said by then still becomes text. */
  function letGo(): void {
    if (recorder) void finish(recorder)
    else drop()
  }

  return {
    phase,
    drop,
    press: () => void (recorder ? finish(recorder) : start()),
    /** Results go to this listener until the returned function is called. */
    attach(next: DictationListener): () => void {
      listener = next
      return () => {
        listener = null
        drop()
      }
    },
  }
}
