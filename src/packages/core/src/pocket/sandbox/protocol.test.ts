/*
 * Pins down how messages in both directions are read from JSON text and how the lacks of a page
 * are worded. A message with a wrong or absent required field reads as null. The tables pair each
 * sent value with what must come out of it.
 */
import { notRun } from '../result'
import { missing, POCKET_ORIGIN, parseFromPage, parseToPage } from './protocol'

const caps = { origin: 'o', indexedDB: false, wasm: false, worker: false }
/**
 * The build key is extra, and must come through: nested results are kept whole, while unknown keys
 * of caps are dropped.
 */
const result = { ...notRun({ kind: 'k', message: 'm' }), build: { ms: 1 } }
const job = { entry: 'e', request: { method: 'GET', url: 'u' }, vars: {} }
const id = '1'

// The name "constructor" is inherited by every plain object, so it must not pass for a known type.
// A wrong optional field, such as a total of '12', is left out, and an error displaces the other
// content of its answer.
test.each([
  [[], null],
  [{ type: 'constructor', id }, null],
  [{ type: 'ready', caps: { ...caps, worker: 'true' } }, null],
  [
    { type: 'ready', caps: { ...caps, more: 1 } },
    { type: 'ready', caps },
  ],
  [{ type: 'result', result }, null],
  [
    { type: 'result', id, result },
    { type: 'result', id, result },
  ],
  [{ type: 'result', id, result: { ...result, error: null } }, null],
  [{ type: 'result', id, result: { ...result, placement: 'computer' } }, null],
  [
    { type: 'progress', id, phase: 'p', loaded: 0, total: '12' },
    { type: 'progress', id, phase: 'p', loaded: 0 },
  ],
  [
    { type: 'file', id, error: '', text: 't', fetched: true },
    { type: 'file', id, error: '' },
  ],
  [{ type: 'file', id, text: 't' }, null],
  [{ type: 'http', id, req: { url: 'u', method: 'GET', headers: {}, body: 1 } }, null],
])('from the page, %j reads as %j', (sent, read) => {
  expect(parseFromPage(JSON.stringify(sent))).toEqual(read)
})

// Unknown keys are dropped from a clone but kept on a run. A ref of the wrong type voids the whole
// clone.
test.each([
  [42, null],
  [{ type: 'clone', id, url: 'u', entry: 'e', ref: 1 }, null],
  [
    { type: 'clone', id, url: 'u', entry: 'e', more: 1 },
    { type: 'clone', id, url: 'u', entry: 'e' },
  ],
  [{ type: 'build-run', id, files: { a: 1 }, job }, null],
  [{ type: 'run', id, code: '', job: { entry: 'e' } }, null],
  [
    { type: 'run', id, code: '', job, more: 1 },
    { type: 'run', id, code: '', job, more: 1 },
  ],
])('to the page, %j reads as %j', (sent, read) => {
  expect(parseToPage(JSON.stringify(sent))).toEqual(read)
})

test('every lack of a page is named', () => {
  // The exact list also fixes the order, and the wrong origin comes first.
  expect(missing(caps)).toEqual([
    `the runtime page is on o, not ${POCKET_ORIGIN}`,
    'IndexedDB is not available',
    'WebAssembly is not available',
    'Web Workers are not available',
  ])
})
