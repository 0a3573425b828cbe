/** The hands-free conversation: turn detection, the loop and its journal. */

export { demoSequence, fetchClips, parseClipsAnswer } from '../conversation/handsFree/demoClips'
export { countWords, intonationOf } from '../conversation/handsFree/intonation'
export {
  appendTurn,
  isJournalTurn,
  JOURNAL_MAX,
  journalAppend,
  journalClear,
  journalRead,
  parseJournal,
  useJournal,
} from '../conversation/handsFree/journal'
export { speakable, takeSentences } from '../conversation/handsFree/sentences'
export {
  MAX_TURN_MS,
  MIN_SPEECH_MS,
  meteringToLevel,
  OFF,
  ON,
  SILENCE_MS,
  START_MS,
  turnHasSpeech,
  turnStart,
  turnStep,
} from '../conversation/handsFree/turnDetection'
export { answerSource, countTurn, localSpokenSystem, turnPlan } from '../conversation/handsFree/turnPlan'
export { useConverse } from '../conversation/handsFree/useConverse'
