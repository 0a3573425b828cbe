/*
 * Runs small handlers through `runLocal` and checks what is reported: failures, time limits,
 * captured logs, masking and bindings. `run` wraps a handler as a module's default export and lays
 * changes over `JOB`. The time limits are real, so the second test lasts about half a second.
 */
import type { PocketJob } from '../job'
import type { kvNamespace, r2Bucket } from './bindings'
import { type LocalOptions, localExecutor, runLocal } from './localExecutor'

/**
 * The method is in lower case and the body is one that a GET `Request` would refuse with an error,
 * so runs with this job also rely on `toRequest` to mend both.
 */
const JOB: PocketJob = {
  baseSha: 'device',
  patch: '',
  entry: 'a.ts',
  request: { method: 'get', url: 'https://x.invalid/', body: 'unsent' },
}

interface Env {
  KV: ReturnType<typeof kvNamespace>
  R2: ReturnType<typeof r2Bucket>
  Q: { send(): void }
}
type Handler = (request: Request, env: Env, context: { waitUntil(work: Promise<unknown>): void }) => unknown

const run = (fetch: Handler, job: Partial<PocketJob> = {}, options?: LocalOptions) =>
  runLocal({ default: { fetch } }, { ...JOB, ...job }, options)
const never = () => new Promise(() => {})

test('a module that does not load, or has no handler, needs a server', async () => {
  const broken = await localExecutor(() => Promise.reject('no')).run(JOB)
  expect(broken).toMatchObject({ parity: 'needs-server', error: { kind: 'exception', message: 'no' } })
  expect(await runLocal({}, JOB)).toMatchObject({ parity: 'needs-server', error: { kind: 'no-handler' } })
})

test('a silent handler ends at the limit; the next run waits for it and has the console to itself', async () => {
  const { log } = console
  // Both runs are started at once. Without the queue in `runLocal` they would swap the console
  // under each other.
  const [late, next] = await Promise.all([
    run(
      (_request, _env, context) => {
        // This one settles at once, yet is expected as pending: after a timeout every wait is
        // reported so.
        context.waitUntil(Promise.resolve())
        return never()
      },
      { timeoutMs: 20 },
    ),
    run(
      (_request, _env, context) => {
        console.info('a', { b: 1 }, undefined)
        // Never settles, so the run goes on until its 500 ms are over and then reports this wait
        // as pending, beside the fulfilled one.
        context.waitUntil(never())
        context.waitUntil(Promise.resolve())
        return new Response('ok', { status: 201 })
      },
      { timeoutMs: 500 },
    ),
  ])
  expect(late).toMatchObject({
    error: { kind: 'timeout', message: 'no response within 20 ms; the worker is reset' },
    waitUntil: [{ state: 'pending' }],
    logs: [],
  })
  expect(next).toMatchObject({
    response: { status: 201, body: 'ok' },
    logs: [{ level: 'info', message: 'a {"b":1} undefined' }],
    waitUntil: [{ state: 'pending' }, { state: 'fulfilled' }],
  })
  expect(console.log).toBe(log)
})

test('secrets are masked in logs, errors and rejected waits, the longer first', async () => {
  const result = await run(
    (_request, _env, context) => {
      // "abc" has three characters, below the shortest length that is masked, so it stays.
      // "abcd-long" must be replaced before "abcd", or "•••-long" would be left.
      console.log('abc abcd-long')
      context.waitUntil(Promise.reject('abcd-long'))
      throw new Error('abcd')
    },
    { secrets: ['abc', 'abcd', 'abcd-long'] },
    { secret: async (name) => name },
  )
  expect(result).toMatchObject({
    logs: [{ message: 'abc •••' }],
    waitUntil: [{ state: 'rejected', reason: '•••' }],
    error: { message: 'Error: •••', stack: expect.stringContaining('Error: •••') },
  })
})

test('namespaces and buckets keep, list and page their own values; a queue is unsupported', async () => {
  const bindings = { kv: ['KV'], r2: ['R2'], queues: ['Q'] }
  const { response } = await run(
    async (_request, { KV, R2 }) => {
      // "b" is written before "a" to show that lists are sorted, and both bindings use the key "a"
      // to show that they do not share it. "old" expired in 1970.
      await Promise.all([
        KV.put('b', '{"n":1}'),
        KV.put('a', 'чай'),
        KV.put('old', 'x', { expiration: 1 }),
        R2.put('a', 'file'),
      ])
      const first = await KV.list({ limit: 1 })
      // "old" still lies in the store after "b", but being expired it neither appears nor keeps
      // the list from being complete.
      const second = await KV.list({ cursor: first.cursor })
      const values = [
        await KV.get('a'),
        await KV.get('b', 'json'),
        await KV.get('old'),
        await (await R2.get('a'))?.text(),
      ]
      return new Response(JSON.stringify([first.keys, second.keys, second.list_complete, values]))
    },
    { bindings },
  )
  expect(JSON.parse(response!.body)).toEqual([
    [{ name: 'a' }],
    [{ name: 'b' }],
    true,
    ['чай', { n: 1 }, null, 'file'],
  ])
  expect((await run((_request, { Q }) => Q.send(), { bindings })).error?.kind).toBe('unsupported')
})
