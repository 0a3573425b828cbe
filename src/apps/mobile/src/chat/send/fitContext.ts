import type { TextMessage } from '../turnText'

/** A model's chat template adds about so many tokens around each message. */
const FRAME_TOKENS = 6

/** A guess that errs on the high side: three Latin characters make a token, and any other nearly one of its own. */
function tokensOf({ content }: TextMessage): number {
  const others = content.replace(/[\t-~]+/g, '').length
  return FRAME_TOKENS + (content.length - others) / 3 + others * 0.7
}

/** The system text and the question, and between them the newest messages for which there is room. */
export function fitContext(
  system: TextMessage,
  history: readonly TextMessage[],
  question: TextMessage,
  roomTokens: number,
): TextMessage[] {
  let left = roomTokens - tokensOf(system) - tokensOf(question)
  const tooOld = history.findLastIndex((message) => {
    left -= tokensOf(message)
    return left < 0
  })
  const kept = history.slice(tooOld + 1)
  // Some chat templates refuse a conversation whose first message is the assistant's.
  if (tooOld >= 0 && kept[0]?.role === 'assistant') kept.shift()
  return [system, ...kept, question]
}
