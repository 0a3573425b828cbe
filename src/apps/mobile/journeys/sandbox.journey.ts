// The sandbox page in a real browser, with the app's host and git relay on its other side.
import { execFileSync } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type BrowserContext, expect, type Page, test } from '@playwright/test'
import { buildSync } from 'esbuild'
import { jobFor } from '../../../packages/core/src/pocket/job'
import type { Files } from '../../../packages/core/src/pocket/project/paths'
import { type GitFetch, gitRelay } from '../../../packages/core/src/pocket/sandbox/gitRelay'
import { PocketHost } from '../../../packages/core/src/pocket/sandbox/PocketHost'
import { POCKET_PAGE } from '../../../packages/core/src/pocket/sandbox/protocol'
import { SAMPLE_ENTRY, SAMPLE_FILES } from '../src/pocket/sample'

/**
 * The cast is the only type that this `require` gets, so a changed signature in the bundle shows
 * up when a test runs, not when it is compiled.
 */
const { sandboxPage } = require('../sandbox/bundle') as { sandboxPage(): string }

/** Plays the phone's web view. `reached` lists what the page asked of the network. */
async function startSandbox(context: BrowserContext, gitFetch?: GitFetch) {
  const body = sandboxPage()
  const reached: string[] = []
  let page: Page
  // Playwright sends this function to the page as source text, so it can use nothing from around
  // it; the message has to come in as the argument.
  const deliver = (data: string) => void document.dispatchEvent(new MessageEvent('message', { data }))
  // `page` is read anew for each message, so the same host talks to the next page after a `kill`.
  // A message that meets a closed page makes `evaluate` reject, and the empty `catch` keeps that
  // from failing the test.
  const host = new PocketHost((text) => void page.evaluate(deliver, text).catch(() => {}), gitFetch)
  // The route belongs to the context, so it also covers the page that `kill` opens. Other
  // addresses are noted and answered with an empty 200 that CORS lets through: a request that got
  // out would succeed, and not look blocked because of a network error.
  await context.route('**', (route) => {
    if (route.request().url() === POCKET_PAGE) return route.fulfill({ body, contentType: 'text/html' })
    reached.push(route.request().url())
    return route.fulfill({ headers: { 'access-control-allow-origin': '*' } })
  })
  // The function and the script after it must be in place before `load`, since the page may post a
  // message as soon as it runs. Both hold for later pages of the context too.
  await context.exposeFunction('toApp', (text: string) => host.receive(text))
  await context.addInitScript('window.ReactNativeWebView = { postMessage: (text) => toApp(text) }')
  const load = async () => {
    page = await context.newPage()
    await page.goto(POCKET_PAGE)
  }
  await load()
  // The page goes first, then the host is told, and only then does a new page load. The host
  // object stays the same, so a run or a clone that it knows of can go on in the new page.
  const kill = async () => {
    await page.close()
    host.crashed()
    await load()
  }
  return { host, kill, reached, nextWorker: () => page.waitForEvent('worker') }
}

/**
 * The body holds Cyrillic letters on purpose: "чай" is three characters but six bytes in UTF-8, so
 * a mistake in encoding or length would change what comes back.
 */
const jobOf = (files: Files, entry: string, path = '/', method = 'GET') =>
  jobFor(files, entry, { method, path, body: '{"text":"чай"}', headers: '', vars: '' })

test('the page runs projects, ends an endless loop and gives a worker no way out', async ({ context }) => {
  const { host, kill, reached, nextWorker } = await startSandbox(context)
  const sample = (path: string, method?: string) =>
    host.runFiles(SAMPLE_FILES, jobOf(SAMPLE_FILES, SAMPLE_ENTRY, path, method))
  const handler = (body: string, timeoutMs?: number) =>
    host.runCode(`export default { async fetch() { ${body} } }`, { ...jobOf({}, 'a.ts'), timeoutMs })

  expect((await sample('/hello?name=Quill')).response?.body).toBe('{"text":"Hello, Quill!"}')
  expect(await sample('/notes', 'POST')).toMatchObject({
    response: { status: 201 },
    logs: [{ message: 'POST /notes' }, { level: 'info', message: 'saved чай' }],
  })
  // This reads what the POST above saved, so storage has to last from one run to the next, and the
  // two calls cannot change places.
  expect((await sample('/notes')).response?.body).toBe('{"notes":["чай"]}')
  expect((await sample('/boom')).error?.at).toMatchObject({
    file: 'src/routes.ts',
    text: expect.stringContaining('JSON.parse'),
  })

  // A loop that never yields cannot be ended by a timer on its own thread, so the limit of 200 ms
  // has to be kept from outside the worker.
  expect((await handler('for (;;);', 200)).error?.kind).toBe('timeout')
  // Each attempt is followed by a normal response. One that works therefore gives no error, `kind`
  // is undefined and the expectation fails; only a throw passes.
  for (const attempt of [
    "await WorkerGlobalScope.prototype.fetch.call(self, 'https://out.example/')",
    "importScripts('https://out.example/')",
    "indexedDB.open('pocket')",
    'await navigator.storage.getDirectory()',
    "await navigator.storageBuckets.open('pocket')",
    'webkitRequestFileSystemSync(TEMPORARY, 1)',
  ])
    expect((await handler(`${attempt}; return new Response()`)).error?.kind).toBe('exception')
  // An attempt could send its request and throw afterwards, so the errors alone do not prove that
  // the network stayed untouched.
  expect(reached).toEqual([])

  // The wait for the worker starts before the run, or its event could be missed. Awaiting it then
  // makes sure that the page dies during the 1500 ms pause, so the answer has to come from a run
  // in the new page.
  const started = nextWorker()
  const slow = handler("await new Promise((go) => setTimeout(go, 1500)); return new Response('after all')")
  await started
  await kill()
  expect((await slow).response?.body).toBe('after all')
})

test('a worker reads and sets the headers that a browser keeps to itself', async ({ context }) => {
  const { host } = await startSandbox(context)
  // The headers pass through each way of copying: a request made from a request, `clone` and the
  // constructor, and on the way back `Response.json`, `clone` and a new `Response`. The last line
  // returns a response only if `instanceof` holds for both results.
  const code = `export default { async fetch(request) {
    const copy = new Request(new Request(request, { method: 'POST', body: 'a=1' }).clone())
    const names = ['cookie', 'origin', 'referer', 'user-agent', 'content-type']
    const headers = new Headers({ 'set-cookie': 'a=1' })
    const made = Response.json(names.map((name) => copy.headers.get(name)), { headers: headers.entries() }).clone()
    const response = new Response(made.body, made)
    response.headers.append('Set-Cookie', 'b=2')
    return response instanceof Response && copy instanceof Request && response
  } }`
  const sent = {
    Cookie: 'c=3',
    Origin: 'https://o.example',
    Referer: 'https://r.example/',
    'User-Agent': 'me',
  }
  const headers = Object.entries(sent).map(([name, value]) => `${name}: ${value}`)
  const form = { method: 'GET', path: '/', body: '', headers: headers.join('\n'), vars: '' }
  const { response, error } = await host.runCode(code, jobFor({}, 'a.ts', form))
  expect(error).toBeUndefined()
  // The four sent values come back in the order of `names`. The fifth was never sent: a string
  // body gives the copied request its content type by default.
  expect(JSON.parse(response!.body)).toEqual([...Object.values(sent), 'text/plain;charset=UTF-8'])
  expect(response?.headers).toEqual({ 'content-type': 'application/json', 'set-cookie': 'a=1, b=2' })
})

/**
 * Only a type for the compiler. The value exists in the browser, as the global that the bundle
 * defines, so it can be used only inside `page.evaluate`.
 */
declare const inProcess: typeof import('../../../packages/core/src/pocket/inProcess')

test('bindings over browser storage outlast their page, each with its own keys', async ({ page }) => {
  const { outputFiles } = buildSync({
    entryPoints: [require.resolve('../../../packages/core/src/pocket/inProcess')],
    bundle: true,
    globalName: 'inProcess',
    write: false,
  })
  // The bundle is a classic script, whose top-level variable becomes a global of the page. Serving
  // it at a real address gives the page an origin, which IndexedDB needs and which both loads
  // share.
  const body = `<meta charset="utf-8"><script>${outputFiles[0]!.text}</script>`
  await page.route(POCKET_PAGE, (route) => route.fulfill({ body, contentType: 'text/html' }))
  await page.goto(POCKET_PAGE)
  await page.evaluate(async () => {
    const store = inProcess.indexedDbStore()
    const notes = inProcess.kvNamespace(store, 'NOTES')
    await Promise.all(['n:2', 'n:1', 'n:3', 'other'].map((key) => notes.put(key, `чай ${key}`)))
    await notes.delete('n:3')
    await inProcess.r2Bucket(store, 'NOTES').put('n:4', 'bytes')
  })
  // The reload throws away all objects in memory, so what is read next can come only from the
  // browser's storage.
  await page.reload()
  const kept = await page.evaluate(async () => {
    const notes = inProcess.kvNamespace(inProcess.indexedDbStore(), 'NOTES')
    const { keys } = await notes.list({ prefix: 'n:' })
    return Promise.all([...keys.map(({ name }) => notes.get(name)), notes.get('n:3')])
  })
  // The keys went in as 2, 1, 3 and come back sorted. "other" lacks the prefix, `n:3` was deleted
  // and reads as null, and `n:4` lies in the bucket, which shares the name NOTES but not the keys.
  expect(kept).toEqual(['чай n:1', 'чай n:2', null])
})

/** Real git, answering over its gateway interface for the repositories below `root`. */
const gitServer =
  (root: string) =>
  async (address: string, { method, body }: RequestInit) => {
    // Only the path and the query count, so any host name leads to the folders below `root`.
    const { pathname, search } = new URL(address)
    const env = {
      ...process.env,
      GIT_PROJECT_ROOT: root,
      GIT_HTTP_EXPORT_ALL: '1',
      REQUEST_METHOD: method,
      PATH_INFO: pathname,
      QUERY_STRING: search.slice(1),
      CONTENT_TYPE: 'application/x-git-upload-pack-request',
    }
    // Output above Node's default limit of 1 MiB would make this call throw, and the pack here is
    // about four times that; 2 ** 26 allows 64 MiB.
    const output = execFileSync('git', ['http-backend'], {
      env,
      input: body as Uint8Array,
      maxBuffer: 2 ** 26,
      stdio: 'pipe',
    })
    // The answer has the form of CGI: header lines, a blank line, then raw bytes. A `Status` line
    // such as "404 Not Found" parses to 404, and without one the status is 200.
    const end = output.indexOf('\r\n\r\n')
    const headers = new Headers(
      String(output.subarray(0, end))
        .split('\r\n')
        .map((line) => line.split(': ') as [string, string]),
    )
    return new Response(output.subarray(end + 4), {
      headers,
      status: Number.parseInt(headers.get('status') ?? '200', 10),
    })
  }

test('the page clones megabytes through the relay, and still has them after its death', async ({
  context,
}) => {
  const root = test.info().outputPath('git')
  const folder = join(root, 'workers')
  // Random bytes do not compress, so the pack must exceed 4,000,000 bytes. The byte order mark in
  // the Markdown file has to survive the way through git and back.
  const files = { ...SAMPLE_FILES, 'docs/чай.md': '\uFEFFЧай', 'big.bin': randomBytes(4_000_000) }
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), content)
  }
  symlinkSync('чай.md', join(folder, 'docs/tea.md'))
  // A name, an address and no signing are given here, so that the commit does not depend on the
  // git settings of the machine.
  const person = ['-c', 'user.name=a', '-c', 'user.email=a@corvane.example', '-c', 'commit.gpgsign=false']
  const git = (...args: string[]) => String(execFileSync('git', [...person, ...args], { cwd: folder })).trim()
  git('init', '-q')
  git('add', '.')
  git('commit', '-qm', 'first')

  const relay = gitRelay({ fetch: gitServer(root), token: async () => null, githubHost: '' })
  const { host, kill } = await startSandbox(context, relay)
  await expect(host.clone('https://git.example/none', SAMPLE_ENTRY)).rejects.toThrow('404')
  const phases: string[] = []
  const repo = await host.clone('https://git.example/workers', `./${SAMPLE_ENTRY}`, (phase) =>
    phases.push(phase),
  )
  // The leading `./` is gone from the entry, and only the sample's files are checked out. The
  // large file, the document and the link count in the stats but are left for `open` to fetch.
  expect(repo).toMatchObject({
    oid: git('rev-parse', 'HEAD'),
    entry: SAMPLE_ENTRY,
    checkout: Object.keys(SAMPLE_FILES).sort(),
    stats: { files: 7 },
  })
  expect(repo.stats.packBytes).toBeGreaterThan(4_000_000)
  expect(phases).not.toEqual([])

  await kill()
  expect(await host.open(SAMPLE_ENTRY)).toEqual({ text: SAMPLE_FILES[SAMPLE_ENTRY], fetched: false })
  // The first opening has to fetch this file, as it was not checked out; the second finds it kept.
  // The order of these two lines is what tells them apart.
  expect(await host.open('docs/чай.md')).toEqual({ text: '\uFEFFЧай', fetched: true })
  expect((await host.open('docs/чай.md')).fetched).toBe(false)
  // The link holds only the text "чай.md", so `open` must follow it, relative to `docs`, to give
  // the content of the document.
  expect((await host.open('docs/tea.md')).text).toBe('\uFEFFЧай')
  await expect(host.open('nothing')).rejects.toThrow()
})
