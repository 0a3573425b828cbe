import { createStore } from 'zustand'
import { useChatStore } from '../chat/chatStore'
import { spokenTurn } from '../chat/turnText'
import { getLang } from '../languages/useT'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import { speak, stopSpeech } from '../platform/audio/speech'
import { phoneMuted } from '../voice/phoneMute'
import { bokoVoiceSource, type VoiceSource } from '../voice/voiceActivity'

const silence = () => stopSpeech().catch(() => {})

/** Sends prompts that were spoken, and reads their answers aloud with the system's voice. */
export function spokenAnswers() {
  /** Counts the prompts and the stops. A prompt that finds it changed after a wait is out of date, and ends there. */
  let turn = 0
  let speaker: VoiceSource | null = null
  const couldNotPlay = createStore(() => false)

  function giveUp(): void {
    turn++
    speaker?.stop()
    speaker = null
  }

  async function send(text: string, system: string): Promise<void> {
    // Held from now on, so that another sound also ends an answer that is still awaited. Whoever had the focus is ended
    // by this, and that may be the prompt before: only then does a new turn begin.
    takeAudioFocus(stop)
    giveUp()
    const mine = turn
    couldNotPlay.setState(false)
    await silence()
    if (mine !== turn) return
    await useChatStore.getState().send(text, system)
    if (mine !== turn) return
    const words = spokenTurn(useChatStore.getState().thread.at(-1))
    if (!words || phoneMuted()) return

    const source = bokoVoiceSource('speaking', 'System voice')
    speaker = source
    const language = getLang() === 'ru' ? 'ru-RU' : 'en-US'
    const end = await speak(words, { language, rate: 0.96, pitch: 1, onStart: () => source.setActive(true) })
    source.stop()
    if (end === 'failed' && mine === turn) couldNotPlay.setState(true)
  }

  function stop(): void {
    giveUp()
    void silence()
  }

  return {
    couldNotPlay,
    send,
    stop,
    /** For when the phone is muted: that has already stopped the system's speech. */
    giveUp,
    /** For another chat or person. */
    reset() {
      stop()
      couldNotPlay.setState(false)
    },
  }
}
