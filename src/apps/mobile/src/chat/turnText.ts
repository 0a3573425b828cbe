import { inlineText, parseInline } from '@corvane/core/markdown/inline'
import { markdownToPlain } from '@corvane/core/markdown/plain'
import type { ChatTurn, TurnElement } from './chatTurns'

/** A message for a language model that holds text only. */
export interface TextMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

/** A text without its inline Markdown and its fence lines; headings, list marks and quote marks stay. */
export const stripInline = (text: string): string =>
  text
    .split(/\r?\n/)
    .map((line) => (/^\s*(?:```|~~~)/.test(line) ? '' : inlineText(parseInline(line))))
    .join('\n')

/** An element as text for a model. What the person saw as cards or buttons is described in brackets. */
function toldOf(element: TurnElement): string | null {
  switch (element.k) {
    case 'text':
      return element.h.trim() ? stripInline(element.h) : null
    case 'canvas':
      return `[показал блоки: ${element.blocks.map(({ name }) => name).join(', ')}]`
    case 'artifact':
      return `[документ: ${element.artifact.title}]`
    case 'chips':
      return `[предложил: ${element.items.map(({ label }) => label).join(' / ')}]`
    default:
      return null
  }
}

function messagesOf(turn: ChatTurn): TextMessage[] {
  const pieces =
    turn.who === 'you'
      ? [stripInline(turn.h), turn.images ? `[images attached: ${turn.images}]` : ''].filter((one) =>
          one.trim(),
        )
      : turn.els.map(toldOf).filter((piece) => piece !== null)
  if (pieces.length === 0) return []
  return [{ role: turn.who === 'you' ? 'user' : 'assistant', content: pieces.join('\n') }]
}

/** The messages made from each turn. A changed turn is a new object, so these never go stale. */
const told = new WeakMap<ChatTurn, TextMessage[]>()

export const threadToMessages = (thread: readonly ChatTurn[]): TextMessage[] =>
  thread.flatMap((turn) => {
    const messages = told.get(turn) ?? messagesOf(turn)
    told.set(turn, messages)
    return messages
  })

/** What the mascot reads aloud of a turn. */
export function spokenTurn(turn: ChatTurn | null | undefined): string {
  if (turn?.who !== 'mic') return ''
  return turn.els
    .map((element) => (element.k === 'text' ? markdownToPlain(element.h).trim() : ''))
    .filter(Boolean)
    .join('\n')
}
