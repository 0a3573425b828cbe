/*
 * Every test gets a new project folder and a new runner on it, and calls `runner.handle` directly,
 * so no port is opened. `call` builds the request and `read` parses the JSON of a plain GET. The
 * project starts without a git repository, and tests that need one create it themselves. The
 * runner is closed before its folder is removed.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Runner, startRunner } from './runner'

jest.setTimeout(60_000)

/**
 * The byte 0xff never occurs in valid UTF-8, so a picture that was read as text on its way would
 * come back changed.
 */
const PNG = Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0, 0xff])

let top: string
let runner: Runner
/**
 * Handed to the runner as its time. No test moves it, so what has expired at the start does not
 * depend on the real date.
 */
let clock: number

beforeEach(() => {
  top = mkdtempSync(join(tmpdir(), 'runner-'))
  const folder = join(top, 'shop')
  mkdirSync(join(folder, 'docs'), { recursive: true })
  mkdirSync(join(folder, 'node_modules/lib'), { recursive: true })
  // The name begins with that of the project, so a comparison of paths that forgot the separator
  // would take this folder for a part of `shop`.
  mkdirSync(join(top, 'shop-secrets'))
  writeFileSync(join(top, 'shop-secrets/key.txt'), 'secret')
  writeFileSync(join(folder, 'readme.md'), 'Добро пожаловать')
  writeFileSync(join(folder, 'docs/чай №1 100%.md'), 'tea')
  writeFileSync(join(folder, 'docs/page.html'), '<script>steal()</script>')
  writeFileSync(join(folder, 'docs/cup.PNG'), PNG)
  // Targets of links count from the folder of the link: this one ends at the project's own readme,
  // the next two in the folder beside the project.
  symlinkSync('../readme.md', join(folder, 'docs/inside.md'))
  symlinkSync('../../shop-secrets/key.txt', join(folder, 'docs/outside.md'))
  symlinkSync('../../shop-secrets', join(folder, 'docs/away'))
  clock = Date.parse('2026-03-01T12:00:00Z')
  // The space in the id makes each path carry `%20`, so the id has to be decoded before the
  // workspace is found.
  runner = startRunner({ workspaces: [{ id: 'my shop', name: 'Shop', folder }], now: () => clock })
})

afterEach(async () => {
  await runner.close()
  rmSync(top, { recursive: true, force: true })
})

/**
 * Without `fields` the body is empty, not the text of a JSON value. A request that hangs is
 * aborted after ten seconds.
 */
function call(method: string, path: string, fields?: unknown): Promise<Response> {
  const body = new TextEncoder().encode(fields === undefined ? '' : JSON.stringify(fields))
  return runner.handle({ method, path, headers: new Headers(), body, signal: AbortSignal.timeout(10_000) })
}

const read = async (path: string) => (await call('GET', path)).json()

test('files are read by any name, through links that stay inside', async () => {
  const file = (path: string) => call('GET', `/workspaces/my%20shop/files/${path}`)
  expect(await (await file('readme.md')).text()).toBe('Добро пожаловать')
  // The name holds a percent sign of its own. Decoding it twice would meet `%.m`, which is
  // malformed, and fail.
  expect(await (await file(`docs/${encodeURIComponent('чай №1 100%.md')}`)).text()).toBe('tea')
  expect(await (await file('docs/inside.md')).text()).toBe('Добро пожаловать')
  const picture = await file('docs/cup.PNG')
  expect(picture.headers.get('content-type')).toBe('image/png')
  expect(new Uint8Array(await picture.arrayBuffer())).toEqual(PNG)
  // As plain text the page is shown and its script is not run, which matters where a browser opens
  // the file from the hub's own address.
  expect((await file('docs/page.html')).headers.get('content-type')).toBe('text/plain; charset=utf-8')
})

// Encoded dots and slashes become a way out only after decoding, and the two links only after they
// are followed, so a check of the raw path would miss them. The rest are a name with a null
// character, a folder, a missing file and a UTF-8 sequence that breaks off.
test.each([
  '../shop-secrets/key.txt',
  '%2e%2e/shop-secrets/key.txt',
  '..%2Fshop-secrets%2Fkey.txt',
  'docs/..%2F..%2Fshop-secrets/key.txt',
  '%2Fetc%2Fpasswd',
  'docs/outside.md',
  'docs/away/key.txt',
  'readme.md%00.png',
  'docs',
  'missing.md',
  '%E0%A4',
])('no file answers to %s', async (path) => {
  const answer = await call('GET', `/workspaces/my%20shop/files/${path}`)
  expect(answer.status).toBeGreaterThanOrEqual(400)
})

test('a request for a file may be cancelled at any moment', async () => {
  writeFileSync(join(top, 'shop/large.txt'), 'x'.repeat(1_000_000))
  const path = '/workspaces/my%20shop/files/large.txt'
  const ask = (signal: AbortSignal) =>
    runner.handle({ method: 'GET', path, headers: new Headers(), body: new Uint8Array(), signal })
  // Here the signal has fired before the request begins. There must still be a body, and one not
  // in error, since cancelling a stream in error rejects.
  await (await ask(AbortSignal.abort())).body!.cancel()
  const leaving = new AbortController()
  // The second request is left after its first chunk. The full length read at the end shows that
  // neither departure harmed later requests.
  const reader = (await ask(leaving.signal)).body!.getReader()
  await reader.read()
  leaving.abort()
  await reader.cancel()
  expect(await (await call('GET', path)).text()).toHaveLength(1_000_000)
})

test('a project lists its files, and git tells which were changed', async () => {
  const folder = join(top, 'shop')
  const git = (...args: string[]) =>
    execFileSync('git', ['-c', 'user.name=T', '-c', 'user.email=t@t.invalid', ...args], { cwd: folder })
  git('init', '-q', '-b', 'evening')
  // Only two files are committed. The later `git mv` is staged and counts as a rename, the new
  // text of the readme as a modification, and what was never added as untracked.
  git('add', 'readme.md', 'docs/cup.PNG')
  git('commit', '-q', '-m', 'first')
  git('mv', 'docs/cup.PNG', 'docs/mug.png')
  writeFileSync(join(folder, 'readme.md'), 'changed')

  expect(await read('/workspaces')).toEqual([
    { id: 'my shop', name: 'Shop', path: folder, branch: 'evening', dirty: true },
  ])
  const project = await read('/workspaces/my%20shop/project')
  const file = (path: string) => ({ type: 'file', path, name: path.split('/').at(-1) })
  // Folders come before files. The two links that lead outside are absent from `docs`, while
  // `node_modules` is named but not opened, which `truncated` tells.
  expect(project.tree).toEqual([
    {
      type: 'folder',
      name: 'docs',
      open: false,
      children: ['docs/inside.md', 'docs/mug.png', 'docs/page.html', 'docs/чай №1 100%.md'].map(file),
    },
    { type: 'folder', name: 'node_modules', open: false, children: [], truncated: true },
    file('readme.md'),
  ])
  // Other untracked files are in the list too, so these three are looked for in any order.
  expect(project.git.changes).toEqual(
    expect.arrayContaining([
      { path: 'readme.md', status: 'M' },
      { path: 'docs/mug.png', status: 'R' },
      { path: 'docs/чай №1 100%.md', status: 'U' },
    ]),
  )
})

test('a large project is cut short at its depths', async () => {
  const folder = join(top, 'shop')
  mkdirSync(join(folder, 'a/deep'), { recursive: true })
  for (let at = 0; at < 5000; at += 1) writeFileSync(join(folder, `a/deep/${at}`), '')
  const { tree } = await read('/workspaces/my%20shop/project')
  // The thousands of files sit two levels down and come first by name. They must not use up the
  // room for their neighbours: the top level stays complete, and only the crowded folder is marked
  // as cut.
  expect(tree.map(({ name }: { name: string }) => name)).toEqual(['a', 'docs', 'node_modules', 'readme.md'])
  expect(tree[0].children[0]).toMatchObject({ name: 'deep', truncated: true })
  expect(tree[1]).not.toHaveProperty('truncated')
})

test('the map of the code shows what reaches outside, and opens folder by folder', async () => {
  const folder = join(top, 'shop')
  // The import says `.js` while the file is `sum.ts`, as TypeScript allows, and the map has to
  // connect them all the same.
  writeFileSync(join(folder, 'main.ts'), "import { total } from './docs/sum.js'\nconsole.log(total([1]))\n")
  // One case for each verdict: `total` touches nothing outside, `load` reads a file, `report` does
  // so only through `load`, and `check` depends on a package whose code is not judged. The word
  // `fetch` in the comment and in the string must not count as a call.
  writeFileSync(
    join(folder, 'docs/sum.ts'),
    [
      "import { readFile } from 'node:fs/promises'",
      "import { z } from 'zod'",
      '// fetch() is only spoken of here',
      'export const total = (prices: number[]) => prices.length',
      'async function load() {\n  return readFile("fetch")\n}',
      'export function report() {\n  return load()\n}',
      'export const check = () => z.string()',
    ].join('\n'),
  )
  expect(await read('/workspaces/my%20shop/map')).toEqual({
    nodes: [],
    edges: [],
    progress: { mapped: 0, total: 0 },
  })
  const built = await (await call('POST', '/workspaces/my%20shop/import')).json()
  // The arrays have to match in length, so a `fetch` wrongly found in `docs` would show as a
  // second door. Nothing is mapped yet; opening `docs` below raises the count to 1 of 2.
  expect(built).toMatchObject({
    nodes: [
      { id: '/shop', path: '.', level: 'pkg', status: 'effect', doors: ['console'] },
      { id: 'docs', level: 'pkg', status: 'effect', doors: ['node:fs/promises readFile'] },
    ],
    edges: [{ from: '/shop', to: 'docs', kind: 'uses' }],
    progress: { mapped: 0, total: 2 },
  })
  const { nodes, edges, progress } = await (
    await call('POST', '/workspaces/my%20shop/map/expand', { node: 'docs' })
  ).json()
  const verdicts = nodes.filter((one: { level: string }) => one.level === 'sym')
  expect(verdicts.map(({ name, status }: Record<string, string>) => [name, status])).toEqual([
    ['total', 'pure'],
    ['load', 'effect'],
    ['report', 'effect'],
    ['check', 'unmapped'],
  ])
  expect(edges).toContainEqual({ from: 'docs/sum.ts#report', to: 'docs/sum.ts#load', kind: 'uses' })
  expect(progress).toEqual({ mapped: 1, total: 2 })
})

test('the map has the projects on top and their folders inside, without what git ignores', async () => {
  // The folder has to be a repository for git to apply its ignore file.
  execFileSync('git', ['init', '--quiet'], { cwd: join(top, 'shop') })
  const files = {
    '.gitignore': 'made',
    'made/bundle.js': '',
    'all/app/package.json': '{}',
    'all/app/main.ts': "import { pay } from './till/pay'\nexport const start = () => pay()",
    'all/app/till/pay.ts': "import { log } from '@shop/kit/log'\nexport const pay = () => log()",
    'all/kit/package.json': '{ "name": "@shop/kit" }',
    'all/kit/src/log.ts': 'export const log = () => console.log()',
  }
  for (const [path, text] of Object.entries(files)) {
    // `join` resolves the `..` against the file's name, which leaves the folder that the file goes
    // into.
    mkdirSync(join(top, 'shop', path, '..'), { recursive: true })
    writeFileSync(join(top, 'shop', path), text)
  }
  const { nodes, edges, progress } = await (await call('POST', '/workspaces/my%20shop/import')).json()
  expect(edges.map(({ from, kind, to }: Record<string, string>) => `${from} ${kind} ${to}`).sort()).toEqual([
    'all/app contains all/app/(files)',
    'all/app contains all/app/till',
    'all/app uses all/kit',
    'all/app/(files) uses all/app/till',
    'all/kit contains all/kit/src',
  ])
  // The app itself logs nothing: `start` calls `pay`, which calls `log` in the other project. The
  // effect has to travel along that whole chain.
  expect(nodes[0]).toMatchObject({ id: 'all/app', status: 'effect', expanded: true })
  expect(progress).toEqual({ mapped: 0, total: 3 })
})

test('a request for approval is answered once, and asked again when its time has passed', async () => {
  // A new runner already holds these two requests, the first still open and the second past its
  // time.
  const [open, late] = await read('/approvals')
  expect(open).not.toHaveProperty('state')
  expect(late.state).toBe('expired')

  const answer = (fields: unknown) => call('POST', '/approvals/answer', fields)
  // An expired request gives 409 and stays, so it can be renewed. After that the refused `session`
  // answer does not use it up either, and the denial with a wish for changes is still accepted.
  expect((await answer({ lane: late.lane, id: late.id, approved: true })).status).toBe(409)
  expect((await call('POST', '/approvals/renew', { lane: late.lane, id: late.id })).status).toBe(200)
  expect((await answer({ lane: late.lane, id: late.id, answer: 'session' })).status).toBe(400)
  expect((await answer({ lane: late.lane, id: late.id, approved: false, changes: 'later' })).status).toBe(200)
  expect((await answer({ lane: open.lane, id: open.id, answer: 'session' })).status).toBe(200)
  expect(await read('/approvals')).toEqual([])

  // The answered request is gone, so a second answer finds nothing and cannot overturn the first.
  const again = await answer({ lane: open.lane, id: open.id, approved: true })
  expect([again.status, await again.json()]).toEqual([
    404,
    expect.objectContaining({ error: 'unknown_approval' }),
  ])
  // Valid JSON, but a string where an object with fields is needed.
  expect((await answer('yes')).status).toBe(400)
})

test('a flow is planned in the order of its blocks, or sent back with everything that is wrong', async () => {
  const uses = (to: string) => ({ refs: [{ kind: 'uses', to }] })
  // `total` refers to `orders`, so `orders` has to run first although it is listed second. It is
  // also the one with an effect, for which the plan puts a question in front.
  const total = { id: 'total', kind: 'deterministic', side: 'pure', ...uses('orders') }
  const orders = { id: 'orders', kind: 'data', side: 'effect', capabilities: [{ effect: 'file.read' }] }
  const judge = async (blocks: unknown[]) =>
    (await call('POST', '/flows/validate', { id: 'day', root: 'total', blocks })).json()

  expect(await judge([total, orders])).toEqual({
    ok: true,
    issues: [],
    plan: {
      steps: [
        { block: 'orders', blade: 'effect', decision: 'ask', gated: true },
        { block: 'total', blade: 'pure', decision: 'allow', gated: false },
      ],
    },
  })
  expect(await judge([total, { ...orders, ...uses('total') }])).toEqual({
    ok: false,
    issues: ['graph: dependency cycle between: total, orders'],
  })
  // All faults are gathered in one answer, and their order is fixed. The third block has no id, so
  // its four messages name it with a blank, and the `null` must neither stop the check nor add a
  // line.
  const broken = [{ ...orders, side: 'pure' }, orders, { ...uses('gone'), kind: 'tea' }, null]
  expect((await judge(broken)).issues).toEqual([
    'graph: root "total" is not among the blocks',
    'block orders: a pure block declares no capabilities',
    'graph: duplicate block id "orders"',
    'block : id is required',
    'block : unknown kind "tea"',
    'block : side must be "pure" or "effect", got ""',
    'block : ref to unknown block "gone"',
  ])
})

// Both are 404, so the body makes the difference: an error in JSON for a known endpoint whose
// workspace is missing, and an empty text where there is no endpoint.
test('a missing workspace says so, an endpoint that is not there says nothing', async () => {
  const missing = await call('GET', '/workspaces/none/terms')
  expect([missing.status, (await missing.json()).error]).toEqual([404, 'not_found'])
  const absent = await call('GET', '/machine/zones')
  expect([absent.status, await absent.text()]).toEqual([404, ''])
  expect(await read('/healthz')).toMatchObject({ ok: true, workspaces: true, companion: true, liveShells: 0 })
})
