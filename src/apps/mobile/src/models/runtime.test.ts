/*
 * Drives the local runtime and the chunked hash against a fake engine and file store, whose call
 * log shows the order of loads, answers and releases. Model files are the same four bytes, either
 * put in the store by `installed` or served through `fakeModels.serve`. The expected logs and file
 * counts hold only if the fake starts each test empty.
 */
import { createHash } from 'node:crypto'
import { fakeModels } from '../testing/fakeModels'
import { FALLBACK_MODEL } from './builtInModels'
import { HASH_CHUNK, sha256Chunks } from './download'
import type { LocalModelSpec, ModelFile } from './modelSpec'
import { localRuntime } from './runtime'

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')
const bytes = Uint8Array.of(1, 2, 3, 4)
/**
 * Size and digest both describe `bytes`, so a served file can break either check on its own.
 */
const file = (name: string): ModelFile => ({ name, url: name, minBytes: 4, sha256: digestOf(bytes) })
const spec = (id: string): LocalModelSpec => ({ ...FALLBACK_MODEL, id, files: [file(id)] })

function installed(id: string): LocalModelSpec {
  fakeModels.files.set(id, { size: 4 })
  return spec(id)
}

test('a large file is hashed in pieces, between which timers run', async () => {
  const large = new Uint8Array(HASH_CHUNK + 5).fill(7)
  const order: unknown[] = []
  let at = 0
  const read = (count: number) => {
    order.push(count)
    // Each read queues a timer that must fire before the next read. Hashing without a pause would
    // log both counts first and both timers after them.
    setTimeout(() => order.push('timer'))
    at += count
    return large.subarray(at - count, at)
  }
  expect(await sha256Chunks(read, large.length)).toBe(digestOf(large))
  expect(order).toEqual([HASH_CHUNK, 'timer', 5, 'timer'])
})

test('a model counts as there only once it is checked; the last tenth of each file is the hashing', async () => {
  fakeModels.serve = async () => ({ size: 4, bytes })
  const model: LocalModelSpec = { ...spec('a'), files: [file('a'), file('b')] }
  const reports: [number, boolean][] = []
  await localRuntime.downloadModel(model, (share) => reports.push([share, fakeModels.files.has('b')]))
  // Each of the two files is half of the whole: 0.9 of the first gives 0.45, and its checked end
  // 0.5, which the start of the second repeats. The false shows that 'b' is not yet in place even
  // when 1 is reported.
  expect(reports).toEqual([0, 0.45, 0.5, 0.5, 0.95, 1].map((share) => [share, false]))
  expect([...fakeModels.files.keys()]).toEqual(['a', 'b'])
})

test.each([
  [async () => ({ size: 3, bytes }), 'The downloaded model is incomplete.'],
  [async () => ({ size: 4, bytes: Uint8Array.of(1, 2, 3, 5) }), 'does not match its checksum'],
  [() => Promise.reject(new Error('connection reset')), 'connection reset'],
])('a failed download leaves no file (%#)', async (serve, message) => {
  fakeModels.serve = serve
  await expect(localRuntime.downloadModel(spec('a'), () => {})).rejects.toThrow(message)
  expect(fakeModels.files.size).toBe(0)
})

test('a context is loaded once, and released for another model or before its files go', async () => {
  const [a, b] = [installed('a'), installed('b')]
  const ask = (model: LocalModelSpec) => localRuntime.completion(model, [], () => {})
  // All four start at once and must run in this order. The second question reuses the loaded
  // model, and the removal waits for the skill's answer. It also leaves the shared slot empty, so
  // the next test's log starts with a load, not a release.
  await Promise.all([
    ask(a),
    ask(a),
    localRuntime.skillCompletion(b, file('skill'), []),
    localRuntime.removeModel(b),
  ])
  expect(fakeModels.calls.join(', ')).toBe(
    'load a, clear, complete, clear, complete, release a, load b, clear, apply skill, complete, remove adapters, release b',
  )
  await expect(ask(b)).rejects.toThrow('Local model is not downloaded.')
})

test('an abort fails before the start, skips the answer during the load, and later keeps the text so far', async () => {
  const model = installed('c')
  const tokens: string[] = []
  const ask = (signal: AbortSignal) =>
    localRuntime.completion(model, [], (token) => tokens.push(token), signal)

  const early = new AbortController()
  const loading = ask(early.signal)
  // The signal was still clear when the call began, so the load goes on and the log shows a
  // 'clear' without a 'complete'. The next call, with the signal already aborted, leaves no trace
  // in the log.
  early.abort()
  expect(await loading).toBe('')
  await expect(ask(early.signal)).rejects.toMatchObject({ name: 'AbortError', message: 'Aborted' })

  const late = new AbortController()
  // 'Hel' is passed on and the empty token dropped. After the abort, 'lo' only triggers a second
  // stop, yet the result is still the full text that the engine returns.
  fakeModels.answer = async (_, onToken) => {
    onToken?.('Hel')
    onToken?.('')
    late.abort()
    onToken?.('lo')
    return 'Hello'
  }
  expect(await ask(late.signal)).toBe('Hello')
  expect(tokens).toEqual(['Hel'])
  // Once at the abort, and once more for an engine that had not begun by then.
  expect(fakeModels.calls).toEqual(['load c', 'clear', 'clear', 'complete', 'stop', 'stop'])
})
