/** The hands-free conversation: turn detection, the loop and its journal. */

export { demoSequence, fetchClips, parseClipsAnswer } from '../voice/handsFree/demoClips'
export { countWords, intonationOf } from '../voice/handsFree/intonation'
export {
  appendTurn,
  isJournalTurn,
  JOURNAL_MAX,
  journalAppend,
  journalClear,
  journalRead,
  parseJournal,
  useJournal,
} from '../voice/handsFree/journal'
export { speakable, takeSentences } from '../voice/handsFree/sentences'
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
} from '../voice/handsFree/turnDetection'
export { answerSource, countTurn, localSpokenSystem, turnPlan } from '../voice/handsFree/turnPlan'
export { useConverse } from '../voice/handsFree/useConverse'
