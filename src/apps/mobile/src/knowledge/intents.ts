import { clip } from '@corvane/core/text/wording'

export type LocalIntent = { tool: 'save_note'; text: string } | { tool: 'search_knowledge'; query: string }

const SAVE =
  /^(?:запомни|сохрани(?:\s+заметку)?|заметка|запиши|save(?:\s+(?:a\s+)?note)?|remember|note)\s*[:,]([\s\S]+)$/i
const SEARCH_RU =
  /^(?:найди|поищи|ищи)\s+в\s+(?:моих\s+)?(?:книгах|знаниях|библиотеке|заметках)\s*[:,]?([\s\S]+)$/i
// "for" is the preposition only as a word of its own: "search my books forest fires".
const SEARCH_EN =
  /^(?:search|find)\s+(?:in\s+)?(?:my\s+)?(?:knowledge|library|books|notes)\s*(?:for(?=[\s:,])\s*)?[:,]?([\s\S]+)$/i

/** The phone's own tool that a chat message asks for. */
export function parseLocalIntent(message: string): LocalIntent | null {
  const said = message.trim()
  const text = SAVE.exec(said)?.[1]?.trim()
  if (text) return { tool: 'save_note', text }
  const query = (SEARCH_RU.exec(said) ?? SEARCH_EN.exec(said))?.[1]?.trim()
  return query ? { tool: 'search_knowledge', query } : null
}

export const noteTitle = (text: string): string => clip(text.trim().split('\n', 1)[0]!.trim(), 60) || 'Note'
