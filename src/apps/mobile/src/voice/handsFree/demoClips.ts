import type { Transport } from '@corvane/core/bridge'
import { filled, or, type Read, record, rows, text } from '@corvane/core/read'
import { clipOf, type VoiceClip } from '../answers/clipPlayer'
import { voiceService } from '../voiceService'

/** The service's prepared clips; `demo` names those with which the mascot introduces itself, in order. */
const clipsAnswer = record({
  language: or(text, ''),
  demo: rows(text),
  clips: rows(
    record({ key: filled, text: or(text, ''), voice: or(filled, null), voiceType: or(filled, null) }),
  ),
})
export type ClipsAnswer = Read<typeof clipsAnswer>

export const parseClipsAnswer = (body: unknown): ClipsAnswer | null => clipsAnswer(body) ?? null

const fetched = new Map<string, ClipsAnswer>()

/** Null when they cannot be had. */
export async function fetchClips(language: string, doFetch?: Transport): Promise<ClipsAnswer | null> {
  const answer =
    fetched.get(language) ??
    (await voiceService({ doFetch })
      .json('GET', `/api/voice/clips?language=${encodeURIComponent(language)}`, { read: clipsAnswer })
      .catch(() => null))
  if (answer) fetched.set(language, answer)
  return answer
}

/** The demo's clips that follow the one which the service has played itself. */
export function demoSequence(
  answer: ClipsAnswer,
  canned: string | null,
  language: string | null,
): VoiceClip[] {
  const byKey = new Map(answer.clips.map((clip) => [clip.key, clip]))
  return answer.demo.slice(canned ? answer.demo.indexOf(canned) + 1 : 0).flatMap((key) => {
    const clip = byKey.get(key)
    return clip && (clip.voice || clip.text) ? [clipOf(clip, language)] : []
  })
}
