/*
 * Finds the messages that contain the query's words as whole words, whatever their case, and marks
 * those words in the text with the same pattern that split it.
 */
import {
  MAX_SEARCH_CHARS,
  MAX_SEARCH_WORDS,
  SEARCH_MARK_CLOSE,
  SEARCH_MARK_OPEN,
  TALK_SEARCH_LIMIT,
} from '@corvane/core/talk/limits'
import type { Conversation } from './conversations'

const WORD = /[\p{L}\p{N}]+/gu

const wordsOf = (text: string): string[] => text.toLowerCase().match(WORD) ?? []

/** The newest messages that hold every word of the query. A snippet is the whole message here. */
export function searchIn(conversations: Conversation[], query: string) {
  const wanted = wordsOf(query.slice(0, MAX_SEARCH_CHARS)).slice(0, MAX_SEARCH_WORDS)
  const found = conversations
    .flatMap(({ messages }) => messages)
    .filter(({ text }) => {
      const said = wordsOf(text)
      // On an empty list `every` is true, so without the length check a query such as "?!" would
      // find all messages.
      return wanted.length > 0 && wanted.every((word) => said.includes(word))
    })
    .sort((a, b) => b.sentAt - a.sentAt)
  const mark = (word: string) =>
    wanted.includes(word.toLowerCase()) ? SEARCH_MARK_OPEN + word + SEARCH_MARK_CLOSE : word
  const hits = found.slice(0, TALK_SEARCH_LIMIT).map(({ id, conversationId, from, sentAt, text }) => ({
    conversationId,
    messageId: id,
    from,
    sentAt,
    snippet: text.replace(WORD, mark),
  }))
  return { hits, more: hits.length < found.length }
}
