/*
 * Turns texts into embedding vectors by one request to the configured runner and checks the reply
 * before handing it on. Failures found in the reply are thrown as EmbedUnavailable, whose first
 * argument tells a disabled model from an unreachable runner or a malformed answer.
 */
import { configuredRunner, excerpt, type RunnerOptions } from '../machines/configuredRunner'
import { KnowledgeUnavailable } from './unavailable'

export const EMBED_MODEL = 'nomic-embed-text'
export const EMBED_TIMEOUT_MS = 4000

/** The caller puts one before each passage and the other before each search query. */
export const DOC_PREFIX = 'search_document: '
export const QUERY_PREFIX = 'search_query: '

export class EmbedUnavailable extends KnowledgeUnavailable {
  override name = 'EmbedUnavailable'
}

/**
 * The length is tested because every() is true for an empty array. Number.isFinite does not
 * convert, so the string '2' is refused.
 */
const isVector = (value: unknown): value is number[] =>
  Array.isArray(value) && value.length > 0 && value.every(Number.isFinite)

/** One vector for each text, from the embedding model on the person's machine. */
export async function embedTexts(
  texts: readonly string[],
  options: RunnerOptions & { model?: string } = {},
): Promise<number[][]> {
  // Returns before the runner is looked up, so an empty list works even where none is configured.
  if (texts.length === 0) return []
  const { model = EMBED_MODEL, timeoutMs = EMBED_TIMEOUT_MS, signal } = options
  const answer = await configuredRunner(options, EmbedUnavailable).answer('POST', '/local-llm/api/embed', {
    body: { model, input: texts },
    limitMs: timeoutMs,
    signal,
  })
  const { status, statusText } = answer
  // Must come before the general check, which would report these two statuses as 'unreachable'.
  if (status === 404 || status === 503) throw new EmbedUnavailable('disabled', excerpt(answer.text), answer)
  if (!answer.ok) throw new EmbedUnavailable('unreachable', `${status} ${statusText}`, answer)

  const malformed = (detail: string) => new EmbedUnavailable('malformed', detail, answer)
  const vectors = answer.body.embeddings
  if (answer.json === undefined) throw malformed('the reply is not JSON')
  if (!Array.isArray(vectors)) throw malformed('the reply has no embeddings')
  // The vectors carry no ids and can be matched to their texts by position alone, so a differing
  // count makes the whole reply unusable.
  if (vectors.length !== texts.length) throw malformed(`${vectors.length} vectors for ${texts.length} texts`)
  if (!vectors.every(isVector)) throw malformed('a vector is not made of numbers')
  return vectors
}
