/*
 * Reads and fills the tree of contexts, groups and topics, and talks in the sessions below a
 * topic. Most calls go through `ask`, which sends one request and reads one value from the answer.
 * `say` instead uses the peer directly, since its answer is a stream. `ensureTopic` combines the
 * tree with the three creating calls.
 */
import { encoded } from '../http'
import type { Fields } from '../json'
import { readAnswer } from '../peer'
import { asSent, field, fields, filled, or, record, rows, text } from '../read'
import { bodyEvents } from '../streams/bodyStream'
import { type ContextsOptions, contextsDoors, contextsPeer, contextsRefusal } from './contextsPeer'

export { type ContextsOptions, ContextsUnavailable } from './contextsPeer'

/**
 * The subject `ctx` heads the error message when the service gives none, as in `ctx: 500`.
 */
const ask = contextsDoors('ctx')

/**
 * Only `id` has no fallback. These readers are built from the inside out, because a group holds
 * topics and a context holds groups; `keepRest` lets fields not named here through.
 */
const topic = record({ id: filled, title: or(text, '') }, { keepRest: true })
const group = record({ id: filled, name: or(text, ''), topics: rows(topic) }, { keepRest: true })
const context = record(
  { id: filled, name: or(text, ''), parentId: or(text, null), groups: rows(group) },
  { keepRest: true },
)

export const ctxTree = (options: ContextsOptions = {}) =>
  ask(options, 'GET', '/api/ctx/tree', field('contexts', rows(context)))

export const createContext = (options: ContextsOptions, body: Fields) =>
  ask(options, 'POST', '/api/ctx/contexts', field('context', context), body)

export const createGroup = (options: ContextsOptions, body: Fields) =>
  ask(options, 'POST', '/api/ctx/groups', field('group', group), body)

export const createTopic = (options: ContextsOptions, body: Fields) =>
  ask(options, 'POST', '/api/ctx/topics', field('topic', topic), body)

/**
 * `topicId` belongs in the path and is taken out of the body: `{ topicId: 't', model: 'm' }` sends
 * `{ model: 'm' }`.
 */
export const createSession = (options: ContextsOptions, { topicId, ...body }: Fields & { topicId: string }) =>
  ask(options, 'POST', encoded`/api/ctx/topics/${topicId}/sessions`, field('session', fields), body)

export const topicMessages = (options: ContextsOptions, topicId: string, since = 0) =>
  ask(
    options,
    'GET',
    encoded`/api/ctx/topics/${topicId}/messages?since=${since}`,
    field('messages', rows(fields)),
  )

/**
 * The answer is not checked, so its type stays `unknown` and the caller has to look before using
 * it.
 */
export const ctxBuddy = (options: ContextsOptions = {}) =>
  ask(options, 'GET', '/api/ctx/buddy', asSent<unknown>)

/** Says something in a session, and gives the events of the answer as they arrive. */
export async function* say(
  options: ContextsOptions,
  sessionId: string,
  words: string,
): AsyncGenerator<unknown> {
  // Nothing is sent until the caller asks for the first event, and a refusal is thrown there too.
  const response = await contextsPeer('say', options).send(
    'POST',
    encoded`/api/ctx/sessions/${sessionId}/say`,
    {
      body: { text: words },
      signal: options.signal,
    },
  )
  // Without a body there is nothing to stream; the caller gets an error and not a silent end.
  if (!response.body) throw contextsRefusal('say', await readAnswer(response))
  yield* bodyEvents(response.body)
}

/** Finds a topic by its names, and creates whatever is missing on the way to it. */
export async function ensureTopic(
  options: ContextsOptions,
  names: { context: string; group: string; topic: string },
): Promise<{ contextId: string; groupId: string; topicId: string }> {
  // The tree is read once, and the first match by exact name wins. An unknown context leaves the
  // group and topic unknown as well.
  const knownContext = (await ctxTree(options)).find(({ name }) => name === names.context)
  const knownGroup = knownContext?.groups.find(({ name }) => name === names.group)
  const knownTopic = knownGroup?.topics.find(({ title }) => title === names.topic)
  // The order matters, since each creation needs the id from the step above: a new context `c2` is
  // the parent of group `g2`, which is the parent of the topic. If one step fails, what was
  // created before it stays.
  const contextId = (knownContext ?? (await createContext(options, { name: names.context }))).id
  const groupId = (knownGroup ?? (await createGroup(options, { contextId, name: names.group }))).id
  const topicId = (knownTopic ?? (await createTopic(options, { groupId, title: names.topic }))).id
  return { contextId, groupId, topicId }
}
