/*
 * Wraps a runner's question and memory routes in small functions. `askSource` makes one runner
 * client, and each function it returns sends one request through it, naming where needed the
 * readers that shape the answer. Text readers fall back to an empty string, so callers get strings
 * instead of gaps. `citationOf` works apart from the client and turns one raw citation into
 * lower-case keys.
 */
import type { Transport } from '../bridge'
import type { Fields } from '../json'
import { runnerPeer } from '../machines/runnerPeers'
import { asSent, block, field, fields, isTrue, maybe, or, rows, text } from '../read'

export type MemoryCitation = Record<'key' | 'source' | 'title' | 'ref' | 'text', string>

const words = or(text, '')
const entries = rows(asSent<unknown>)
/**
 * The runner sends these keys capitalised; a citation with only `Key` set still yields all five
 * strings, four of them empty.
 */
const sentCitation = block({ Key: words, Source: words, Title: words, Ref: words, Text: words })

export function citationOf(raw: unknown): MemoryCitation {
  const sent = sentCitation(raw)
  return { key: sent.Key, source: sent.Source, title: sent.Title, ref: sent.Ref, text: sent.Text }
}

/** A client that asks a runner about what it knows, and keeps its long-term memory. */
export function askSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  const remember = (entry: Fields) =>
    runner.json('POST', '/memory/remember', { body: entry, read: field('entry', maybe(fields)) })

  return {
    ask: (question: string, rounds?: number) => runner.json('POST', '/ask', { body: { question, rounds } }),
    // The options are spread last, so a `question` among them would replace the argument.
    askRLM: (question: string, options: Fields = {}) =>
      runner.json('POST', '/ask/rlm', { body: { question, ...options } }),
    memory: (limit?: number) =>
      runner.json('GET', '/memory', { query: { limit }, read: block({ memory: entries, prompt: words }) }),
    remember,
    journal: () => runner.json('GET', '/memory/journal', { read: block({ entries, forgotten: entries }) }),
    /** Like `remember`, for an entry that is being synchronised from elsewhere. */
    put: (entry: Fields) => remember({ ...entry, sync: true }),
    forget: (id: string) =>
      runner.json('POST', '/memory/forget', { body: { id }, read: field('forgotten', isTrue) }),
    consolidate: () =>
      runner.json('POST', '/memory/consolidate', { read: field('summary', maybe(asSent<unknown>)) }),
  }
}
