/*
 * Checks the requests that the journal client sends and how it falls back for a runner that
 * refuses newer event fields. Each test scripts the answers in order and then compares what the
 * fake peer was sent.
 */
import { fakePeer } from '../fakePeer'
import { journalSource } from './journalSource'

const BASE = 'https://m.example'

test('only the filters that are set are sent, in order', async () => {
  const peer = fakePeer({ body: {} }, { body: { sessions: [{ id: 's' }] } })
  const journal = journalSource(`${BASE}/`, 't', peer.transport)
  // A limit of 0 and an empty project are left out of the query, and an answer without events
  // reads as an empty list.
  await expect(journal.list({ history: true, limit: 0, status: 'done', project: '' })).resolves.toEqual([])
  await expect(journal.sessions({ limit: 30 })).resolves.toMatchObject([{ id: 's' }])
  expect(peer.sent.map((request) => request.line)).toEqual([
    `GET ${BASE}/journal/events?status=done&history=1`,
    `GET ${BASE}/journal/sessions?limit=30`,
  ])
})

test('an older runner gets events without the fields that it refuses, and is asked only once', async () => {
  const refusal = { status: 400, body: { message: 'json: unknown field "actor"' } }
  const peer = fakePeer(refusal, { body: { id: '1' } }, { body: { id: '2' } })
  const journal = journalSource(BASE, '', peer.transport)
  const event = { kind: 'note', surface: 'web', actor: 'me' }
  // The refused event is sent again without its newer fields, yet the caller gets back the event
  // it passed in, not the runner's answer.
  await expect(journal.append(event)).resolves.toEqual(event)
  await expect(journal.append(event)).resolves.toEqual({ id: '2' })
  expect(peer.sent.map((request) => request.body)).toEqual([event, { kind: 'note' }, { kind: 'note' }])
})

test('any other refusal of an event is passed on', async () => {
  // The message names no newer field, so there is no second request.
  const peer = fakePeer({ status: 403, body: { error: 'forbidden' } })
  await expect(journalSource(BASE, '', peer.transport).append({ actor: 'me' })).rejects.toThrow('forbidden')
  expect(peer.sent).toHaveLength(1)
})
