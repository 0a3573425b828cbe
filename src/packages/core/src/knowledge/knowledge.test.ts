/*
 * Checks the clients for embedding, recall, media, memory and interpretations against scripted
 * answers. One large table covers the successful calls, giving for each the request line, the body
 * sent, the answer and the value read from it. Smaller tables cover the failures by their
 * messages, and the last test covers the pure conversions. All of them pass their transport in, so
 * nothing here reaches a network.
 */
import type { Transport } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { embedTexts } from './embed'
import {
  listInterpretations,
  noteSubject,
  putInterpretation,
  removeInterpretation,
  searchLibrary,
} from './interpretations'
import { mediaSeconds, mediaSource, mediaStamp } from './media'
import { askSource, citationOf } from './memory'
import { recall, recallGraph, recallReindex, recallStatus } from './recall'

/**
 * Options for the clients that look up a runner. The slash at the end of the address checks that
 * joining it with a path does not double it.
 */
const on = (fetchImpl: Transport) => ({ runner: { url: 'http://m/', token: 't' }, fetchImpl })
/**
 * With an empty base the recorded request lines are bare paths, such as 'GET /memory'.
 */
const memory = (transport: Transport) => askSource('', '', transport)
const media = (transport: Transport) => mediaSource('', '', transport)

// The answers are often sparse or wrongly typed on purpose. A recall chunk with empty text is
// dropped and missing fields get defaults. The number 1 for indexing does not count as true, nor
// does 'yes' for forgotten. In the graph the node without an id is dropped, and so is the edge to
// 'x', which is no node in the answer. A graph limit of 0 and an empty list of sources are not
// sent.
test.each<
  [string, (transport: Transport) => Promise<unknown>, { sends?: object; gets?: object; gives: unknown }]
>([
  [
    'POST http://m/local-llm/api/embed',
    (t) => embedTexts(['a'], on(t)),
    { sends: { model: 'nomic-embed-text', input: ['a'] }, gets: { embeddings: [[1]] }, gives: [[1]] },
  ],
  [
    'POST http://m/recall',
    (t) => recall(' q ', { ...on(t), sources: [] }),
    {
      sends: { query: 'q', limit: 8 },
      gets: { chunks: [{ text: '' }, { text: 'a' }] },
      gives: {
        chunks: [{ key: '', source: 'files', title: '', ref: '', text: 'a', at: 0 }],
        tokens: 0,
        vector: false,
      },
    },
  ],
  [
    'GET http://m/recall/status',
    (t) => recallStatus(on(t)),
    {
      gets: { updated_at: 4, vector_ready: true, indexing: 1, last_error: 'e' },
      gives: {
        docs: 0,
        chunks: 0,
        embedded: 0,
        model: '',
        updatedAt: 4,
        vectorReady: true,
        indexing: false,
        lastError: 'e',
      },
    },
  ],
  ['POST http://m/recall/reindex', (t) => recallReindex(on(t)), { gives: undefined }],
  [
    'GET http://m/recall/graph?ws=w&kinds=a%2Cb',
    (t) => recallGraph({ ...on(t), ws: 'w', kinds: ['a', 'b'], limit: 0 }),
    {
      gets: { nodes: [{ id: 'n' }, {}], edges: [{ from: 'n', to: 'x' }] },
      gives: { nodes: [{ id: 'n', kind: '', title: 'n', path: '' }], edges: [], truncated: false },
    },
  ],
  ['GET /media/plan?path=a%20b', (t) => media(t).plan('a b'), { gives: {} }],
  [
    'POST /media/index',
    (t) => media(t).index('a'),
    { sends: { path: 'a' }, gets: { index: { n: 1 } }, gives: { n: 1 } },
  ],
  ['GET /media', (t) => media(t).list(), { gives: [] }],
  ['POST /ask', (t) => memory(t).ask('q', 2), { sends: { question: 'q', rounds: 2 }, gives: {} }],
  [
    'POST /ask/rlm',
    (t) => memory(t).askRLM('q', { depth: 1 }),
    { sends: { question: 'q', depth: 1 }, gives: {} },
  ],
  ['GET /memory', (t) => memory(t).memory(), { gives: { memory: [], prompt: '' } }],
  [
    'POST /memory/remember',
    (t) => memory(t).put({ id: 'm' }),
    { sends: { id: 'm', sync: true }, gets: { entry: {} }, gives: {} },
  ],
  [
    'GET /memory/journal',
    (t) => memory(t).journal(),
    { gets: { forgotten: ['m'] }, gives: { entries: [], forgotten: ['m'] } },
  ],
  [
    'POST /memory/forget',
    (t) => memory(t).forget('m'),
    { sends: { id: 'm' }, gets: { forgotten: 'yes' }, gives: false },
  ],
  ['POST /memory/consolidate', (t) => memory(t).consolidate(), { gets: { summary: 's' }, gives: 's' }],
  [
    'GET /api/library/search?q=a+b',
    (t) => searchLibrary('a b', on(t)),
    { gets: { links: [], notes: [] }, gives: { links: [], notes: [] } },
  ],
  [
    'GET /api/interpretations?subject=note%3Ap1%7Cx9',
    (t) => listInterpretations(noteSubject({ project: 'p1', node: 'x9' }), on(t)),
    { gives: {} },
  ],
  [
    'POST /api/interpretations',
    (t) => putInterpretation({ id: 'i' }, on(t)),
    { sends: { id: 'i' }, gives: {} },
  ],
  ['DELETE /api/interpretations/i%2F', (t) => removeInterpretation('i/', on(t)), { gives: {} }],
])('%s', async (line, call, { sends, gets = {}, gives }) => {
  // A row without gets is answered with an empty object, which shows what the client makes of an
  // answer that lacks all its fields.
  const peer = fakePeer({ body: gets })
  expect(await call(peer.transport)).toEqual(gives)
  // The whole list is compared, so a second request would fail the test. Rows without sends expect
  // a request without a body.
  expect(peer.sent.map((request) => [request.line, request.body])).toEqual([[line, sends]])
})

// Two texts are sent in each case, so a single vector is one too few. The 503 body of 300
// characters is cut to 200 in the message, and the string '2' does not pass as a number.
test.each<[FakeAnswer, string]>([
  ['offline', 'unreachable: Network request failed'],
  [{ status: 503, body: 'x'.repeat(300) }, `disabled: ${'x'.repeat(200)}`],
  [{ status: 500 }, 'unreachable: 500 Internal Server Error'],
  [{ body: 'hi' }, 'malformed: the reply is not JSON'],
  [{ body: {} }, 'malformed: the reply has no embeddings'],
  [{ body: { embeddings: [[1]] } }, 'malformed: 1 vectors for 2 texts'],
  [{ body: { embeddings: [[1], ['2']] } }, 'malformed: a vector is not made of numbers'],
])('embedding failure %#', async (answer, message) => {
  await expect(embedTexts(['a', 'b'], on(fakePeer(answer).transport))).rejects.toMatchObject({
    name: 'EmbedUnavailable',
    message,
  })
})

// A refusal counts as disabled either by the status 404 or by the error code in a 400, whose
// message is then added. Without a message the reason stands alone.
test.each<[FakeAnswer, string]>([
  [{ status: 404 }, 'disabled'],
  [{ status: 400, body: { error: 'recall_disabled', message: 'off' } }, 'disabled: off'],
  [{ status: 500 }, 'unreachable: 500 Internal Server Error'],
  [{ body: 'hi' }, 'malformed: the runner answered something that is not JSON'],
  [{ body: [] }, 'malformed: no chunks in the answer'],
])('recall fails at %j', async (answer, message) => {
  await expect(recall('q', on(fakePeer(answer).transport))).rejects.toMatchObject({
    name: 'RecallUnavailable',
    message,
  })
})

test('nothing to ask needs no runner; a missing or silent one is named', async () => {
  // Neither call is given a runner: an empty list and a blank query are answered before one is
  // needed.
  expect([await embedTexts([]), (await recall(' ')).chunks]).toEqual([[], []])
  await expect(recallStatus()).rejects.toMatchObject({ absence: 'no_runner' })
  // This transport never settles, so only the time limit of 1 ms can end the call.
  const silent = { ...on(() => new Promise(() => {})), timeoutMs: 1 }
  await expect(recallGraph(silent)).rejects.toMatchObject({ absence: 'unreachable' })
})

// An answer without notes is refused although its status is fine. The message field of a failed
// answer is shown, while its error field is not, so that case falls back to the text with the
// status. The HTML page fails in parsing, before its status is looked at.
test.each<[FakeAnswer, string]>([
  [{ body: { links: [] } }, 'Library search is unavailable.'],
  [{ status: 500, body: { message: 'busy' } }, 'busy'],
  [{ status: 500, body: { error: 'x' } }, 'Interpretations unavailable (500)'],
  [{ status: 502, body: '<html>' }, 'JSON'],
])('a search fails at %j', async (answer, message) => {
  await expect(searchLibrary('q', on(fakePeer(answer).transport))).rejects.toThrow(message)
})

test('durations and citations are read from the forms of the runner', () => {
  // The values are nanoseconds. 3725 seconds are 1 hour, 2 minutes and 5 seconds, the fraction of
  // 65.4 seconds is not shown, and a negative duration reads as zero.
  expect([3725e9, 65.4e9, -1e9].map(mediaStamp)).toEqual(['1:02:05', '1:05', '0:00'])
  // 1.23456789 seconds are rounded to three decimals.
  expect(mediaSeconds(1_234_567_890)).toBe(1.235)
  // The capitalised keys are read into the lower-case fields, and those that are absent become
  // empty strings.
  expect(citationOf({ Key: 'k', Text: 't' })).toEqual({ key: 'k', source: '', title: '', ref: '', text: 't' })
})
