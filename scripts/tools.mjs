// Shared by the commands of package.json. Runs before anything is installed: Node's own modules only.
import { spawn, spawnSync } from 'node:child_process'
import { createHash, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { delimiter, dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)))
export const BUILD = join(ROOT, 'build')
export const WEB_ROOT = join(BUILD, 'web')
export const MOBILE = join(ROOT, 'src/apps/mobile')

/** The line that tells how long something takes, while it stands on the terminal. */
let waitingLine = false
const clearLine = () => {
  if (waitingLine) process.stdout.write('\r\x1b[K')
  waitingLine = false
}

export function say(line) {
  clearLine()
  console.log(line)
}

/** Shows that something still goes on, and for how long; gives what ends it. */
export function showWaiting(what) {
  const began = Date.now()
  const isTerminal = process.stdout.isTTY
  const timer = setInterval(
    () => {
      const line = `… ${what()}: ${Math.round((Date.now() - began) / 1000)} s`
      if (!isTerminal) return say(line)
      clearLine()
      // A line that wraps could not be cleared.
      process.stdout.write(line.slice(0, process.stdout.columns - 1))
      waitingLine = true
    },
    isTerminal ? 1000 : 30_000,
  )
  return () => {
    clearInterval(timer)
    clearLine()
  }
}

/** What runs, with the signal that ends it. */
const running = new Map()
/** When all was told to end, 0 before. */
let endingSince = 0
let exitCode = 130

/** Tells everything that these commands started to end, as Ctrl+C does: not every tool ends its own in order at SIGTERM. */
function endAll() {
  for (const [child, signal] of running) {
    try {
      process.kill(-child.pid, signal)
    } catch {
      // Already gone.
    }
  }
}

/** Lets everything close in order, and then ends with the code. */
function end(code) {
  if (running.size === 0) process.exit(code)
  endingSince = Date.now()
  exitCode = code
  endAll()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    if (!endingSince) return end(130)
    // A second Ctrl+C does not wait. npm hands each one on, though the terminal has sent it here, too.
    if (Date.now() - endingSince > 500) process.exit(130)
  })
}
process.on('exit', () => {
  // Told a second time, some would leave at once, and what they have started would stay.
  if (!endingSince) endAll()
})

/** Starts a command in a process group of its own, so that its children end with it. */
export function start(command, args, { endSignal = 'SIGINT', ...options } = {}) {
  if (endingSince) process.exit(exitCode)
  const child = spawn(command, args, { cwd: ROOT, detached: true, ...options })
  if (child.pid) running.set(child, endSignal)
  child.on('exit', () => {
    running.delete(child)
    if (endingSince && running.size === 0) process.exit(exitCode)
  })
  return child
}

/** The command ends when this child does, along with all others. */
export function endWith(child) {
  child.on('exit', (code) => {
    if (!endingSince) end(code ?? 1)
  })
}

/** Runs a command to its end, with its output kept in a file: { code, output }. */
export function run(command, args, { log, env, cwd } = {}) {
  return new Promise((resolve) => {
    const child = start(command, args, {
      cwd: cwd ?? ROOT,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    const chunks = []
    child.stdout.on('data', (chunk) => chunks.push(chunk))
    child.stderr.on('data', (chunk) => chunks.push(chunk))
    const end = (code, error) => {
      const output = Buffer.concat(chunks).toString('utf8') + (error ?? '')
      if (log) {
        mkdirSync(dirname(log), { recursive: true })
        writeFileSync(log, output)
      }
      resolve({ code, output })
    }
    child.on('error', (error) => end(127, `${error.message}\n`))
    child.on('close', (code, signal) => end(code ?? (signal ? 1 : 0)))
  })
}

// In the shared /tmp another person of this computer could put code of theirs where a tool looks for its own.
process.env.TSX_DISABLE_CACHE = '1'
process.env.PWTEST_CACHE_DIR = join(BUILD, 'playwright')

export const bin = (name) => join(ROOT, 'node_modules/.bin', name)

function* filesBelow(folder, leaveOut) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (leaveOut(relative(ROOT, path))) continue
    if (entry.isDirectory()) yield* filesBelow(path, leaveOut)
    else if (entry.isFile()) yield path
  }
}

function digestOf(paths) {
  const hash = createHash('sha256')
  for (const path of [...paths].sort())
    hash
      .update(`${relative(ROOT, path)}\0`)
      .update(readFileSync(path))
      .update('\0')
  return hash.digest('hex')
}

const readStamp = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '')

/** What says which packages the project takes. */
export function packageFiles() {
  const workspaces = ['src/apps', 'src/packages'].flatMap((group) =>
    readdirSync(join(ROOT, group)).map((name) => join(ROOT, group, name, 'package.json')),
  )
  return [join(ROOT, 'package.json'), join(ROOT, 'package-lock.json'), ...workspaces].filter(existsSync)
}

/** Installs the packages when they are missing or their lists have changed. */
export async function install() {
  const stamp = join(ROOT, 'node_modules/.corvane-installed')
  const known = readStamp(stamp)
  if (known === digestOf(packageFiles())) return
  // Without a stamp an installation may have broken off, and only one from nothing is sure to be whole.
  const fresh = !known
  rmSync(stamp, { force: true })
  say(fresh ? 'Installing packages (the first time takes a minute or two) …' : 'Updating packages …')
  // Older versions of npm would write the lock file anew in their own way, and the next pull would refuse.
  const command = fresh ? ['ci'] : ['install', '--no-save']
  // What builds and checks the app counts as "dev", which NODE_ENV=production would leave out.
  const options = ['--include=dev', '--no-audit', '--no-fund', '--no-progress', '--loglevel=error']
  // Asked to end, npm goes on for minutes. What is half installed is replaced next time.
  const child = start('npm', [...command, ...options], { stdio: 'inherit', endSignal: 'SIGKILL' })
  const endWaiting = showWaiting(() => 'installing')
  const code = await new Promise((resolve) => {
    child.on('error', (error) => {
      say(error.message)
      resolve(127)
    })
    child.on('exit', resolve)
  })
  endWaiting()
  if (code !== 0) {
    say('The packages could not be installed: see the lines above.')
    process.exit(1)
  }
  writeFileSync(stamp, digestOf(packageFiles()))
}

const notInWebBuild = (path) =>
  /(^|\/)(node_modules|dist|build|journeys|android|\.expo)(\/|$)|\.test\.tsx?$/.test(path) ||
  /^src\/apps\/(?!mobile)/.test(path)

/**
 * The bundler puts all that two screens share into one file, and has the page run it at its start. The page only
 * fetches and names it instead, for src/apps/mobile/asyncRequire.js to run after the first frame.
 */
function putOffSharedCode(folder) {
  const page = join(folder, 'index.html')
  const html = readFileSync(page, 'utf8')
  const [script, address] = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/.exec(html) ?? []
  if (!script) throw new Error("The web build's page names no shared code: has the bundler changed?")
  const name = `<meta name="shared-code" content="${address}" />`
  const early = `<link rel="preload" as="script" fetchpriority="low" href="${address}" />`
  writeFileSync(page, html.replace(script, '').replace('</head>', `${name}${early}</head>`))
}

/** Makes the web build when something that goes into it has changed; gives its outcome like `run`. */
export async function buildWeb(log = join(BUILD, 'logs/web.log')) {
  const stamp = join(WEB_ROOT, '.stamp')
  const files = [...filesBelow(join(ROOT, 'src'), notInWebBuild), join(ROOT, 'package-lock.json')]
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('CORVANE_'))
  const digest = `${digestOf(files)} ${JSON.stringify(settings.sort())}`
  if (readStamp(stamp) === digest) return { code: 0, output: '', fresh: false }
  say('Building the web app (the first time takes a minute) …')
  const endWaiting = showWaiting(() => 'building')
  // Beside the build before, which a running hub still serves, and that of another terminal: the bundler empties its
  // folder as it begins.
  const next = join(BUILD, `web-${process.pid}`)
  process.on('exit', () => rmSync(next, { recursive: true, force: true }))
  const done = await run(bin('expo'), ['export', '--platform', 'web', '--output-dir', next], {
    cwd: MOBILE,
    env: { CI: '1', EXPO_NO_TELEMETRY: '1' },
    log,
  })
  endWaiting()
  if (done.code === 0) {
    putOffSharedCode(next)
    writeFileSync(join(next, '.stamp'), digest)
    rmSync(WEB_ROOT, { recursive: true, force: true })
    renameSync(next, WEB_ROOT)
  }
  return { ...done, fresh: true }
}

/** The first port that is free, from the wanted one on. */
export async function freePort(from) {
  for (let port = from; port < from + 100; port++) {
    const isFree = (host) =>
      new Promise((resolve) => {
        const probe = createServer()
        probe.once('error', ({ code }) => resolve(code !== 'EADDRINUSE' && host === '::1'))
        probe.listen(port, host, () => probe.close(() => resolve(true)))
      })
    if ((await isFree('127.0.0.1')) && (await isFree('::1'))) return port
  }
  throw new Error(`no free port from ${from} on`)
}

/** Starts the local hub, which also serves the web build. The channel between the two ends it with its starter. */
export function startHub(port, { env, stdio = 'inherit' } = {}) {
  return start(process.execPath, ['--import', 'tsx', join(ROOT, 'src/apps/hub/src/main.ts')], {
    env: { ...process.env, PORT: String(port), HUB_WEB_ROOT: WEB_ROOT, ...env },
    stdio: [stdio, stdio, stdio, 'ipc'],
  })
}

/**
 * A browser sends a host's cookies to all of its ports, so any other server on 127.0.0.1 would get the session. Under
 * a name that only this checkout knows, none does. It is kept, so that bookmarks and the app's storage last.
 */
function privateName() {
  const file = join(BUILD, 'hub-name')
  const kept = existsSync(file) ? readFileSync(file, 'utf8').trim() : ''
  if (/^corvane-[0-9a-f]{24}\.localhost$/.test(kept)) return kept
  const name = `corvane-${randomBytes(12).toString('hex')}.localhost`
  mkdirSync(BUILD, { recursive: true })
  writeFileSync(file, name, { mode: 0o600 })
  return name
}

/** The port that the person asks for. */
export function wantedPort() {
  const wanted = Number(process.env.PORT || 4173)
  if (Number.isInteger(wanted) && wanted >= 0 && wanted <= 65_535) return wanted
  say(`PORT is "${process.env.PORT}", which is no port number.`)
  process.exit(1)
}

/** Runs the hub for the person at this computer, at the wanted port or the next free one, and ends with it. */
export async function runHub(wanted, env = {}) {
  const port = await freePort(wanted)
  if (port !== wanted) say(`Port ${wanted} is taken: using ${port}. PORT sets another one.`)
  endWith(startHub(port, { env: { HUB_NAME: privateName(), ...env } }))
}

/** The headless shell first: the same engine without the window's own pages, and much lighter. */
const BROWSERS = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
]

function browserOnPath() {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of BROWSERS) {
      const path = join(folder, name)
      // Some systems keep a script of that name that only tells how to install one.
      if (existsSync(path) && spawnSync(path, ['--version']).status === 0) return path
    }
  }
  return ''
}

/** What the person at this computer must do first: said last and by itself, since no fault of the code is behind it. */
export class ToDo extends Error {}

/**
 * The Chromium for the journeys: CHROMIUM_PATH, else one on PATH, else one that is installed now. Empty when the
 * test tool has its own.
 */
export async function findChromium() {
  const found = process.env.CHROMIUM_PATH || browserOnPath()
  if (found) return found
  const { chromium } = await import('@playwright/test')
  if (existsSync(chromium.executablePath())) return ''
  const log = join(BUILD, 'logs/chromium.log')
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    say('No Chromium found: installing the system package "chromium-headless-shell" …')
    const install = 'DEBIAN_FRONTEND=noninteractive apt-get install -y -qq'
    const script = `apt-get update -qq; ${install} chromium-headless-shell || ${install} chromium`
    await run('sh', ['-c', script], { log })
    const installed = browserOnPath()
    if (installed) return installed
  }
  say('No Chromium found: downloading the one of the test tool …')
  const { code } = await run(bin('playwright'), ['install', 'chromium'], { log })
  if (code === 0) return ''
  throw new ToDo(
    `The journeys need a Chromium, and none could be installed (${relative(ROOT, log)} tells why). ` +
      "Install your system's, or set CHROMIUM_PATH to one, and run the command again.",
  )
}
