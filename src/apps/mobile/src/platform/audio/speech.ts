import * as Speech from 'expo-speech'
import type { SpeechEnd, SpeechOptions } from './audioTypes'

/** The ends of the readings that are under way. */
const readings = new Set<(end: SpeechEnd) => void>()
let isUsed = false

/** Android refuses a longer text without a word: it is cut after a sentence, else after a word. */
function speechPieces(text: string, limit: number): string[] {
  const pieces: string[] = []
  let rest = text
  while (rest.length > limit) {
    const head = rest.slice(0, limit)
    const cut = head.lastIndexOf('. ') + 1 || head.lastIndexOf(' ') + 1 || limit
    pieces.push(rest.slice(0, cut))
    rest = rest.slice(cut)
  }
  return [...pieces, rest]
}

/** Reads a text with the system's voice, and tells how that ended. Never rejects. */
export function speak(text: string, options: SpeechOptions = {}): Promise<SpeechEnd> {
  // The engine keeps the rate and the pitch of the reading before.
  const { language, rate = 1, pitch = 1, onStart } = options
  isUsed = true
  return new Promise((resolve) => {
    const end = (how: SpeechEnd) => {
      readings.delete(end)
      resolve(how)
    }
    readings.add(end)
    const pieces = speechPieces(text, Speech.maxSpeechInputLength - 1)
    const read = (index: number) => {
      if (!readings.has(end)) return
      const piece = pieces[index]
      if (piece === undefined) return end('done')
      try {
        Speech.speak(piece, {
          language,
          rate,
          pitch,
          onStart() {
            // A stop does not reach what still waited for the engine to start.
            if (!readings.has(end)) Speech.stop().catch(() => undefined)
            else if (index === 0) onStart?.()
          },
          onDone: () => read(index + 1),
          onStopped: () => end('stopped'),
          onError: () => end('failed'),
        })
      } catch {
        end('failed')
      }
    }
    read(0)
  })
}

/** Ends every reading as "stopped", and resolves once the voice is silent. Never rejects. */
export async function stopSpeech(): Promise<void> {
  for (const end of [...readings]) end('stopped')
  // Even a stop would start the engine.
  if (isUsed) await Speech.stop().catch(() => undefined)
}
