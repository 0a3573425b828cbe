/*
 * Most tests here post a job to one shared runner through `run` and judge the JSON that comes
 * back, so that workers are really built, checked and run instead of being mocked. `run` makes a
 * valid job first and lets a test override fields of it, which is how the tests set limits,
 * bindings, a repository or a patch to be refused. The last test leaves the runner out and holds
 * `makePatch` against `git apply`. Temporary folders are removed in a `finally`, so a failed
 * expectation leaves none behind.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { computerJob, jobFor, type PocketJob } from '@corvane/core/pocket/job'
import { EMPTY_TREE, makePatch } from '@corvane/core/pocket/project/patch'
import { startRunner } from '../runner'

// The compiler alone may take up to 30 seconds by its own limit, far more than Jest's default of
// five.
jest.setTimeout(60_000)

const runner = startRunner({ name: 'Studio', workspaces: [] })
afterAll(() => runner.close())

/**
 * Sends `source` as the only file, with the same files as the original. `change` is spread last,
 * so it replaces what `computerJob` has set, even with values that it would not produce. The
 * answer's own fields are spread over `status` in the result.
 */
async function run(source: string, change: Partial<PocketJob> = {}) {
  const files = { 'src/index.ts': source }
  const job = jobFor(files, 'src/index.ts', { method: 'GET', path: '/', body: '', headers: '', vars: '' })
  const body = { job: { ...computerJob(job, { files, original: files, baseSha: EMPTY_TREE }), ...change } }
  const answer = await runner.handle({
    method: 'POST',
    path: '/pocket/run',
    headers: new Headers(),
    body: new TextEncoder().encode(JSON.stringify(body)),
    signal: new AbortController().signal,
  })
  return { status: answer.status, ...(await answer.json()) }
}

test('a worker really runs and is type-checked, and the result does not claim the real runtime', async () => {
  expect(
    await run("const n: number = 'чай'\nexport default { fetch: () => new Response(String(n)) }"),
  ).toMatchObject({
    placement: 'computer',
    parity: 'checked-locally',
    machine: 'Studio',
    response: { status: 200, body: 'чай' },
    typecheck: { ok: false, errors: [expect.stringMatching(/^src\/index\.ts:1:7: /)] },
  })
})

test.each([
  ['an endless loop', 'export default { fetch() { for (;;); } }', { kind: 'timeout' }],
  ['a package', "import 'left-pad'", { kind: 'unsupported' }],
  ['top-level await', 'await 1; export {}', { kind: 'unsupported' }],
  ['a slip of the pen', '\nconst = 1', { kind: 'exception', at: { line: 2, text: 'const = 1' } }],
  [
    'a throw',
    "export default {\n fetch() { throw new Error('x') } }",
    { at: { file: 'src/index.ts', line: 2 } },
  ],
])('%s ends in an error', async (_, source, error) => {
  // The short limit is for the endless loop. `runInChild` counts it from the child's first
  // message, so a slow start does not turn the other cases into timeouts.
  expect((await run(source, { timeoutMs: 500 })).error).toMatchObject(error)
})

test('a worker reaches neither the network nor Node', async () => {
  // Counts connections and not answers: a way that got through and then failed would look like a
  // rejection in the worker's own list.
  const reached = jest.fn()
  const server = createServer((_, answer) => answer.end('out')).on('connection', reached)
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // Each entry is the text of an expression, pasted into the worker as the body of an async
  // function. Even one that throws at once, such as `process.pid` without a `process`, thus
  // becomes a rejected promise and does not end the whole request.
  const ways = [
    `fetch('${origin}')`,
    `globalThis[Symbol.for('undici.globalDispatcher.1')].request({ origin: '${origin}', path: '/', method: 'GET' })`,
    'process.pid',
    'net.connect',
    "globalThis.require('node:net')",
    "import('node:net')",
    `Promise.resolve("import('node:net')").then(eval)`,
    `Response.constructor("return import('node:net')")()`,
    // Node looks this name up on an object of its own, which a getter would get hold of.
    `new Promise((resolve) => {
      Object.defineProperty(Object.prototype, 'noDeprecation', { get() { resolve(this.pid) } })
      new Buffer(1)
    })`,
  ]
  // `crypto.randomUUID()` is the counter-check: it has to succeed, so nine rejections cannot come
  // merely from a worker in which everything fails.
  const { response } = await run(`export default { async fetch() {
    const tries = [${ways.map((way) => `async () => ${way}`)}, async () => crypto.randomUUID()]
    return Response.json((await Promise.allSettled(tries.map((go) => go()))).map((one) => one.status))
  } }`).finally(() => server.close())
  expect(JSON.parse(response.body)).toEqual([...ways.map(() => 'rejected'), 'fulfilled'])
  expect(reached).not.toHaveBeenCalled()
})

test('a worker whose values cannot be read loses them, and ends nothing else', async () => {
  const store = (levels: number) =>
    run(
      `export default { async fetch(_, { KV }) {
        let metadata = {}
        for (let level = 0; level < ${levels}; level++) metadata = { metadata }
        await KV.put('cup', 'чай', { metadata })
        return new Response(await KV.get('cup'))
      } }`,
      { bindings: { kv: ['KV'] }, timeoutMs: 500 },
    )
  // Values nested this deep may or may not survive being stored and read, so only an answer is
  // asked for, whatever its outcome. The single level afterwards shows that the runner still works
  // and that nested metadata as such is kept.
  for (const levels of [2500, 3500, 5000])
    expect(await store(levels)).toMatchObject({ placement: 'computer' })
  expect((await store(1)).response.body).toBe('чай')
})

test('the type check tells nothing of files outside the project', async () => {
  const outside = mkdtempSync(join(tmpdir(), 'outside-'))
  try {
    // `as const` makes the text itself the type. The compiler's complaint about `secret: 1` would
    // therefore quote it, which is why the errors have to be dropped as a whole once an outside
    // file was read.
    writeFileSync(join(outside, 'key.ts'), "export const key = { secret: 'hunter2' } as const")
    const { typecheck } = await run(
      `const key: typeof import('${outside}/key').key = { secret: 1 }
       export default { fetch: () => new Response(String(key)) }`,
    )
    expect(typecheck).toMatchObject({ errors: [], skipped: 'the project leads to other files' })
  } finally {
    rmSync(outside, { recursive: true })
  }
})

test('an edit of a cloned project runs on the commit that was cloned, not on a later one', async () => {
  const root = mkdtempSync(join(tmpdir(), 'origin-'))
  const { PATH } = process.env
  try {
    const original = {
      'src/index.ts': "import { word } from './word'\nexport default { fetch: () => new Response(word) }\n",
      'src/word.ts': "export const word = 'чай'",
    }
    // The identity is passed with each command, so the commits need no git settings of the person
    // who runs the tests.
    const person = ['-c', 'user.name=a', '-c', 'user.email=a@corvane.example', '-c', 'commit.gpgsign=false']
    const git = (...args: string[]) => String(execFileSync('git', [...person, ...args], { cwd: root })).trim()
    const commit = (files: object) => {
      for (const [path, text] of Object.entries(files)) writeFileSync(join(root, path), text)
      git('add', 'src')
      git('commit', '-qm', 'a change')
      return git('rev-parse', 'HEAD')
    }
    mkdirSync(join(root, 'src'))
    git('init', '-q')
    const baseSha = commit(original)
    // This leaves the origin's newest commit with another word: a run on it would answer `later1`
    // where `чай1` is expected.
    commit({ 'src/word.ts': "export const word = 'later'" })

    // Real git, for which this one address leads to the folder.
    const repo = 'https://git.example/workers'
    // The script stands first in `PATH` under the name `git`, so it has to put the old `PATH` back
    // before `exec`, or it would start itself for ever. `insteadOf` swaps the address for the
    // folder, and the allowed protocol lets git read from there.
    const detour = `PATH='${PATH}' GIT_ALLOW_PROTOCOL=file exec git -c 'url.${root}.insteadOf=${repo}' "$@"`
    writeFileSync(join(root, 'git'), `#!/bin/sh\n${detour}\n`, { mode: 0o755 })
    process.env.PATH = `${root}:${PATH}`

    // Only the use in parentheses matches, so the import stays as it is.
    const edited = original['src/index.ts'].replace('(word)', '(word + 1)')
    const patch = makePatch(original, { ...original, 'src/index.ts': edited })
    expect(await run('', { baseSha, repo, patch })).toMatchObject({
      response: { body: 'чай1' },
      typecheck: { ok: true },
    })
  } finally {
    process.env.PATH = PATH
    rmSync(root, { recursive: true })
  }
})

// In turn: a patched path above the folder, a repository given as a local path, and a commit that
// git would read as an option.
test.each([
  { patch: makePatch({}, { '../outside': 'x' }) },
  { baseSha: 'a'.repeat(40), repo: process.cwd() },
  { baseSha: '--upload-pack=x' },
])('a job that reaches out of its folder is refused (%#)', async (change) => {
  expect([400, 422]).toContain((await run('', change)).status)
})

test('patches of random edits pass git and give the edited files', () => {
  let seed = 7
  // A fixed seed gives the same projects on each run, so a failure can be repeated. The first step
  // is 7 * 48271 = 337897, which leaves 1 when divided by 3, so the first file is `Файл0.ts`. The
  // products stay below 2^53 and are therefore exact.
  const pick = <T>(choices: T[]): T => {
    seed = (seed * 48271) % 2147483647
    return choices[seed % choices.length]!
  }
  // Lines that resemble a patch's own syntax once they are marked: a removed `-- b` reads `--- b`,
  // like a file's header, and `\ c` looks like the note on a missing last line break.
  const line = () => pick(['', 'a', 'чай', '-- b', '++ b', '\\ c', 'd\r', '@@ -1 +1 @@'])
  const text = () => Array.from({ length: pick([0, 1, 2, 5]) }, line).join('\n') + pick(['', '\n'])
  const names = Array.from({ length: 200 }, (_, at) => `${pick(['a', 'Файл', 'b c'])}${at}.ts`)
  // Both projects draw from the same names, each kept two times in three, so files are added,
  // deleted and edited in one patch.
  const project = () =>
    Object.fromEntries(names.filter(() => pick([true, true, false])).map((name) => [name, text()]))
  const [before, after] = [project(), project()]

  const folder = mkdtempSync(join(tmpdir(), 'patch-'))
  try {
    for (const [name, content] of Object.entries(before)) writeFileSync(join(folder, name), content)
    // A patch that git refuses makes this call throw. The comparison below covers the whole
    // folder, so a file that should have been deleted fails it too.
    execFileSync('git', ['apply', '--whitespace=nowarn'], { cwd: folder, input: makePatch(before, after) })
    const applied = readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])
    expect(Object.fromEntries(applied)).toEqual(after)
  } finally {
    rmSync(folder, { recursive: true })
  }
})
