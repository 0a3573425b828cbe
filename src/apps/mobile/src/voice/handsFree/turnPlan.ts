/*
 * Decides who answers a spoken turn and keeps count of it. `turnPlan` is made before the turn;
 * once the service has reported what kind of turn it was, `answerSource` reads that kind against
 * the plan, and `countTurn` adds the result to the tally. A turn that the phone answers gets its
 * instructions from `localSpokenSystem`.
 */
import type { DoneEvent } from '../answers/voiceEvents'

export type ConversePhase = 'idle' | 'listening' | 'hearing' | 'thinking' | 'speaking'
export type ConverseNote = 'permission' | 'unavailable' | 'offline' | 'failed' | 'empty' | null
export type AnswerSource = 'phone' | 'cloud' | 'canned'
export type TurnCounts = Record<AnswerSource, number>

export interface ConverseLine {
  who: 'you' | 'boko'
  text: string
  /** Of the mascot's lines. */
  source?: AnswerSource
}

export interface TurnPlan {
  /** The service is to think up the answer. */
  brain: boolean
}

export const turnPlan = (localReady: boolean): TurnPlan => ({ brain: !localReady })

/**
 * A canned or taught answer counts as canned whatever the plan was. "heard" means the phone's
 * answer only if the plan left the service's brain out; with `brain: true` it counts as cloud.
 */
export function answerSource(kind: DoneEvent['kind'], plan: TurnPlan): AnswerSource {
  if (kind === 'canned' || kind === 'taught') return 'canned'
  return kind === 'heard' && !plan.brain ? 'phone' : 'cloud'
}

/**
 * Gives a new object and leaves `counts` as it was.
 */
export const countTurn = (counts: TurnCounts, source: AnswerSource): TurnCounts => ({
  ...counts,
  [source]: counts[source] + 1,
})

/** What the phone model is told before a spoken turn. */
export const localSpokenSystem = (language: string | null): string =>
  [
    'You are BOKO, the assistant of Corvane. This turn is spoken out loud, not typed.',
    language === 'ru'
      ? 'The person spoke Russian: answer in Russian.'
      : 'Answer in the language the person used.',
    'You speak of yourself in the masculine wherever the language marks gender (Russian: «я готов», «я понял», never «готова»).',
    'Keep it to one or two sentences unless detail is asked for.',
    'No markdown, no lists, no code blocks, no links: read out loud they are noise.',
    'You are running locally on the phone without tools. Never claim that you changed files or ran a task.',
    'Never narrate hidden reasoning.',
  ].join(' ')
