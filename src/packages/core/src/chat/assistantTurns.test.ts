/*
 * Tests how assistant turns are streamed, resumed and stopped, and which headers a billing choice
 * yields. Fake answers or a hand-fed byte stream stand in for the service, so each test can
 * compare the requests sent, the events delivered and the progress reported.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { encodeEvent } from '../streams/eventStream'
import { resumeAssistantTurn, stopAssistantTurn, streamAssistant } from './assistantTurns'
import { type Billing, billingHeaders } from './modelKeys'

/**
 * Four frames: an event, a null that is no event but still counts, the end, and one after the end
 * that must not be delivered.
 */
const TURN = [{ type: 'text', text: 'привет' }, null, { type: 'done' }, { type: 'late' }]
  .map(encodeEvent)
  .join('')

test('a service that holds no turns streams a plain one, up to its end', async () => {
  const headers = { 'x-qv-llm-source': 'platform', 'x-qv-llm-provider': 'other', 'x-qv-turn-id': 'u' }
  // The first answer refuses to hold the turn; the second streams it.
  const peer = fakePeer({ status: 503, body: { error: 'turn_unsupported' } }, { body: TURN, headers })
  const log: unknown[] = []
  // One log takes the callbacks and the events, so their order is tested too.
  const note = (value: unknown) => log.push(value)
  const options = {
    request: { model: 'm' },
    hold: true,
    token: 't',
    modelKey: 'k',
    fetchImpl: peer.transport,
  }
  for await (const { type } of streamAssistant({ ...options, onVia: note, onTurn: note, onProgress: note }))
    note(type)
  // The provider "other" is not a known one and drops out. "text" comes before 1 because a frame
  // counts only when the next is asked for; 2 is the null frame, and nothing follows "done" but
  // its count.
  expect(log).toEqual([{ source: 'platform' }, 'u', 'text', 1, 2, 'done', 3])
  expect(peer.sent[0]).toMatchObject({
    line: 'POST /api/assistant/turn',
    body: { model: 'm' },
    headers: { 'x-qv-anthropic-key': 'k' },
  })
  // The second request differs in its path alone, so the body and the key are sent again.
  expect(peer.sent[1]).toEqual({ ...peer.sent[0], line: 'POST /api/assistant/chat' })
})

test('a resumed turn counts on, keeps split characters whole, and is let go with its consumer', async () => {
  const bytes = [...new TextEncoder().encode(TURN)]
  const [cancel, onProgress] = [jest.fn(), jest.fn()]
  const body = new ReadableStream({
    // One byte at a time splits each Cyrillic letter, which takes two bytes in UTF-8, across
    // chunks.
    pull: (stream) => stream.enqueue(Uint8Array.from(bytes.splice(0, 1))),
    cancel,
  })
  const fetchImpl = jest.fn(async (_: string) => new Response(body))
  // The slash in the id must arrive as %2F, and counting goes on from 7.
  const events = resumeAssistantTurn({ turn: { id: 'u/', frames: 7 }, fetchImpl, onProgress })
  expect((await events.next()).value).toEqual({ type: 'text', text: 'привет' })
  // Asking again counts the text frame as 8, passes over the null frame as 9 and stops at "done".
  await events.next()
  // Leaves while "done" is still being handled, so 10 is never reported.
  await events.return(undefined)
  expect(fetchImpl.mock.lastCall?.[0]).toBe('/api/assistant/turn/u%2F?from=7')
  expect(onProgress.mock.calls).toEqual([[8], [9]])
  expect(cancel).toHaveBeenCalled()
})

const NO_STREAM = { message: 'the assistant answered without a stream' }

// Each row holds the answer, the error expected from streaming, the one from resuming, and the
// result of stopping.
test.each<[FakeAnswer, object, object, boolean]>([
  ['offline', { absence: 'unreachable' }, { absence: 'unreachable' }, false],
  [
    { status: 404 },
    { message: 'the assistant is not deployed here' },
    { message: 'this turn is no longer held' },
    true,
  ],
  [
    { status: 404, body: { error: 'turn_unsupported' } },
    { absence: 'not_deployed' },
    { name: 'TurnGone' },
    true,
  ],
  [
    { status: 503, body: { error: 'llm_unconfigured', message: 'no key' } },
    { absence: 'unconfigured', message: 'no key' },
    { message: 'this deployment no longer holds turns' },
    false,
  ],
  [
    { status: 403 },
    { message: 'assistant 403 Forbidden', status: 403, code: '' },
    { message: 'turn 403 Forbidden' },
    false,
  ],
  [{ status: 204 }, NO_STREAM, NO_STREAM, true],
])('streaming, resuming and stopping at %j', async (answer, streamed, resumed, stopped) => {
  const fetchImpl = fakePeer(answer).transport
  // On "turn_unsupported" this first falls back to a plain turn, whose like refusal is then
  // thrown.
  await expect(streamAssistant({ request: {}, hold: true, fetchImpl }).next()).rejects.toMatchObject(streamed)
  await expect(resumeAssistantTurn({ turn: { id: 'u', frames: 0 }, fetchImpl }).next()).rejects.toMatchObject(
    resumed,
  )
  expect(await stopAssistantTurn({ id: 'u', fetchImpl })).toBe(stopped)
})

test.each<[Billing, object]>([
  [{ modelKey: 'a', modelKeys: { anthropic: '', xai: 'x' } }, { 'X-QV-Xai-Key': 'x' }],
  [{ grantee: 'team:a@b' }, { 'X-QV-Grantee': 'team:a@b' }],
  [{ grantee: `team:${'a'.repeat(81)}` }, {}],
  [
    { modelKey: 'a', compatible: { key: 'k', baseUrl: 'u', format: 'f', auth: 'other', rpm: 12.7 } },
    {
      'X-QV-Billing-Mode': 'byok',
      'X-QV-Compatible-Key': 'k',
      'X-QV-Compatible-Base-Url': 'u',
      'X-QV-Compatible-Format': 'f',
      'X-QV-Compatible-Rpm': '12',
    },
  ],
])('billing %#', (billing, headers) => {
  expect(billingHeaders(billing)).toEqual(headers)
})
