/*
 * Translates the fixed words that talk rows need, as one object.
 */
import { useT } from '../languages/useT'
import type { TalkLabels } from './talkRows'

export function useTalkLabels(): TalkLabels {
  const t = useT()
  return { teammate: t('talk.teammate'), group: t('talk.group'), you: t('talk.you') }
}
