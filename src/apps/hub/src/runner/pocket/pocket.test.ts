import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { computerJob, jobFor, type PocketJob } from '@corvane/core/pocket/job'
import { EMPTY_TREE, makePatch } from '@corvane/core/pocket/project/patch'
import { startRunner } from '../runner'

jest.setTimeout(60_000)

const runner = startRunner({ name: 'Studio', workspaces: [] })
afterAll(() => runner.close())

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
  [
    "a look at the computer's files",
    "export default { fetch: () => process.getBuiltinModule('fs').readdirSync('/') }",
    { message: expect.stringMatching(/restricted|not a function/) },
  ],
])('%s ends in an error', async (_, source, error) => {
  expect((await run(source, { timeoutMs: 500 })).error).toMatchObject(error)
})

test.each([
  { patch: makePatch({}, { '../outside': 'x' }) },
  { baseSha: 'a'.repeat(40), repo: process.cwd() },
  { baseSha: '--upload-pack=x' },
])('a job that reaches out of its folder is refused (%#)', async (change) => {
  expect([400, 422]).toContain((await run('', change)).status)
})

test('patches of random edits pass git and give the edited files', () => {
  let seed = 7
  const pick = <T>(choices: T[]): T => {
    seed = (seed * 48271) % 2147483647
    return choices[seed % choices.length]!
  }
  const line = () => pick(['', 'a', 'чай', '-- b', '++ b', '\\ c', 'd\r', '@@ -1 +1 @@'])
  const text = () => Array.from({ length: pick([0, 1, 2, 5]) }, line).join('\n') + pick(['', '\n'])
  const names = Array.from({ length: 200 }, (_, at) => `${pick(['a', 'Файл', 'b c'])}${at}.ts`)
  const project = () =>
    Object.fromEntries(names.filter(() => pick([true, true, false])).map((name) => [name, text()]))
  const [before, after] = [project(), project()]

  const folder = mkdtempSync(join(tmpdir(), 'patch-'))
  try {
    for (const [name, content] of Object.entries(before)) writeFileSync(join(folder, name), content)
    execFileSync('git', ['apply', '--whitespace=nowarn'], { cwd: folder, input: makePatch(before, after) })
    const applied = readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])
    expect(Object.fromEntries(applied)).toEqual(after)
  } finally {
    rmSync(folder, { recursive: true })
  }
})
