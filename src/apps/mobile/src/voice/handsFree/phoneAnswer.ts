import { localCompletion } from '../../models/localLLM'
import { clipFromBytes, type VoiceClip } from '../answers/clipPlayer'
import { speakDoor } from '../answers/voiceDoors'
import { speakable, takeSentences } from './sentences'
import { type ConverseLine, localSpokenSystem } from './turnPlan'

const HISTORY_LINES = 8

interface PhoneAnswer {
  /** The conversation so far; its last line is what was just heard. */
  lines: ConverseLine[]
  language: string | null
  signal: AbortSignal
  /** Gets each sentence as soon as it is written. */
  onSentence(text: string): void
  /** Gets their clips, in the same order. */
  onClip(clip: VoiceClip): void
}

/** Lets the phone model answer aloud, sentence by sentence while it writes. Settles after the last clip. */
export async function answerAloud({
  lines,
  language,
  signal,
  onSentence,
  onClip,
}: PhoneAnswer): Promise<void> {
  let voiced = Promise.resolve()
  let unfinished = ''

  function voice(sentence: string): void {
    const text = speakable(sentence)
    if (!text || signal.aborted) return
    onSentence(text)
    voiced = voiced.then(async () => {
      if (signal.aborted) return
      const audio = await speakDoor(text, language, { signal })
      onClip(
        audio
          ? clipFromBytes(text, audio.bytes, audio.type, language)
          : { text, voice: null, voiceType: null, language },
      )
    })
  }

  function take(piece: string): void {
    const { sentences, rest } = takeSentences(unfinished + piece)
    unfinished = rest
    for (const sentence of sentences) voice(sentence)
  }

  const said = lines.slice(-HISTORY_LINES - 1).map(({ who, text }) => ({
    role: who === 'you' ? ('user' as const) : ('assistant' as const),
    content: text,
  }))
  try {
    await localCompletion([{ role: 'system', content: localSpokenSystem(language) }, ...said], take, signal)
    voice(unfinished)
  } finally {
    // Also after a failure: what was written must sound before the microphone opens again.
    await voiced
  }
}
