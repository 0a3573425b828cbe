/*
 * Checks word search and reaction toggling directly on conversations built in memory, without a
 * hub.
 */
import { SEARCH_MARK_CLOSE, SEARCH_MARK_OPEN } from '@corvane/core/talk/limits'
import type { Person } from '../world'
import { type Conversation, reactionsOf, toggleReaction } from './conversations'
import { searchIn } from './search'

/**
 * Only the fields these tests need are filled in; the index serves as time, so messages stay in
 * ascending order.
 */
const saying = (...texts: string[]) =>
  ({
    reacted: new Map(),
    messages: texts.map((text, at) => ({ id: `m${at}`, text, sentAt: at })),
  }) as Conversation

test('a search wants every word, whole and in any case, and tells when it keeps hits back', () => {
  // The 31 equal messages are one more than the 30 hits returned, which sets `more`.
  const talk = saying('The Dusk shot', 'dusky shot', ...Array<string>(31).fill('свет'))
  expect(searchIn([talk], 'shot, dusk').hits.map(({ snippet }) => snippet)).toEqual([
    `The ${SEARCH_MARK_OPEN}Dusk${SEARCH_MARK_CLOSE} ${SEARCH_MARK_OPEN}shot${SEARCH_MARK_CLOSE}`,
  ])
  expect(searchIn([talk], 'Свет')).toMatchObject({ more: true, hits: { length: 30 } })
  expect(searchIn([talk], '?').hits).toEqual([])
})

test('a reaction is counted once a person, and the same face takes it back', () => {
  const talk = saying('Hi')
  const [ann, bo] = [{ id: 'ann' }, { id: 'bo' }] as [Person, Person]
  // Ann's second turn undoes her first, leaving only Bo: count 1, and not hers.
  for (const person of [ann, bo, ann]) toggleReaction(talk, 'm0', 'wink', person)
  expect(reactionsOf(talk, 'm0', ann)).toEqual([{ face: 'wink', count: 1, mine: false }])
  toggleReaction(talk, 'm0', 'wink', bo)
  // A face that nobody holds any more disappears instead of staying with count 0.
  expect(reactionsOf(talk, 'm0', bo)).toEqual([])
})
