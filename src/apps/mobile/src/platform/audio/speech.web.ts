/*
 * Reads texts aloud with the browser's speech synthesis. Each reading waits in a shared map until
 * it ends by itself, fails or is stopped, and its promise tells which.
 */
import type { SpeechEnd, SpeechOptions } from './audioTypes'

/** Also keeps each utterance alive: one that is collected never tells its end. */
const readings = new Map<SpeechSynthesisUtterance, (end: SpeechEnd) => void>()

export function speak(text: string, options: SpeechOptions = {}): Promise<SpeechEnd> {
  const { language = '', rate = 1, pitch = 1, onStart } = options
  if (!globalThis.speechSynthesis) return Promise.resolve('failed')
  return new Promise((resolve) => {
    const utterance = Object.assign(new SpeechSynthesisUtterance(text), { lang: language, rate, pitch })
    const end = (how: SpeechEnd) => {
      readings.delete(utterance)
      resolve(how)
    }
    readings.set(utterance, end)
    // A reading that was stopped before it began is no longer in the map and reports no start.
    utterance.onstart = () => readings.has(utterance) && onStart?.()
    utterance.onend = () => end('done')
    utterance.onerror = ({ error }) =>
      end(error === 'canceled' || error === 'interrupted' ? 'stopped' : 'failed')
    speechSynthesis.speak(utterance)
  })
}

export async function stopSpeech(): Promise<void> {
  // Settled before the cancel, whose own events then change nothing.
  for (const end of [...readings.values()]) end('stopped')
  globalThis.speechSynthesis?.cancel()
}
