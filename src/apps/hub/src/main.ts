import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, delimiter, join, resolve } from 'node:path'
import { copyExample } from './runner/exampleProject'
import { startRunner } from './runner/runner'
import { type RunningHub, startHub } from './server'
import { START_EMAIL, THIS_COMPUTER } from './world'

const PORT_TAKEN = 98
const CONTROL_KEY_MIN_LENGTH = 32

/**
 * PORT             where to listen; 0 takes any free port (8787)
 * HUB_WEB_ROOT     folder of the web build
 * HUB_BUNDLER      address of the bundler's server, to use in place of a web build
 * HUB_WORKSPACES   folders that this computer offers as workspaces, separated as in PATH (a copy of the example
 *                  project, for this run of the hub)
 * HUB_CONTROL_KEY  a random key with which tests steer the hub; shells then start plain and keep no history
 * HUB_NAME         a host name under ".localhost" that nobody else knows; the hub answers under it too
 * HUB_QUIET        set: prints the address only
 */
const {
  PORT = '8787',
  HUB_WEB_ROOT,
  HUB_BUNDLER,
  HUB_WORKSPACES,
  HUB_CONTROL_KEY,
  HUB_NAME,
  HUB_QUIET,
} = process.env

if (HUB_CONTROL_KEY && HUB_CONTROL_KEY.length < CONTROL_KEY_MIN_LENGTH) {
  console.error(
    `HUB_CONTROL_KEY opens a shell: it takes ${CONTROL_KEY_MIN_LENGTH} random characters or more.`,
  )
  process.exit(1)
}

const chosen = (HUB_WORKSPACES ?? '')
  .split(delimiter)
  .filter(Boolean)
  .map((one) => resolve(one))
const missing = chosen.find((one) => !statSync(one, { throwIfNoEntry: false })?.isDirectory())
if (missing) {
  console.error(`HUB_WORKSPACES names ${missing}, but there is no such folder.`)
  process.exit(1)
}

let hub: RunningHub | undefined
let stopping = false
const stop = () => {
  if (stopping || !hub) process.exit(1)
  stopping = true
  void hub
    .close()
    .catch((failure) => console.error('[hub] did not close in order', failure))
    .finally(() => process.exit())
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, stop)
// Whoever started the hub has gone, in whatever way: no way into this computer may stay open unseen.
process.on('disconnect', stop)

let scratch: string
try {
  scratch = mkdtempSync(join(tmpdir(), 'corvane-'))
} catch (failure) {
  console.error(`Nothing can be written to ${tmpdir()}: TMPDIR names another folder. (${failure})`)
  process.exit(1)
}
process.on('exit', () => {
  try {
    rmSync(scratch, { recursive: true, force: true })
  } catch (failure) {
    // Thrown here, it would keep the process from ending.
    console.error(`${scratch} could not be removed: ${failure}`)
  }
})
const example = join(scratch, 'example')
await copyExample(join(import.meta.dirname, '../example'), example).catch((failure) => {
  console.error(`The example project has no history: ${failure.message}`)
})
const folders = chosen.length > 0 ? chosen : [example]
const ids = new Set<string>()
const workspaces = folders.map((folder) => {
  const name = basename(folder) || 'root'
  const plain = name.toLowerCase().replace(/[^a-z0-9]+/g, '-') || 'workspace'
  let id = plain
  for (let count = 2; ids.has(id); count += 1) id = `${plain}-${count}`
  ids.add(id)
  return { id, name, folder }
})

// Runners start when they are first needed; a fault in their tables must show now.
await startRunner({ workspaces }).close()

try {
  hub = await startHub({
    port: Number(PORT),
    webRoot: HUB_WEB_ROOT,
    bundler: HUB_BUNDLER,
    controlKey: HUB_CONTROL_KEY,
    privateName: HUB_NAME || undefined,
    startRunner: ({ name, providers, computer }) =>
      startRunner({
        name,
        workspaces,
        example,
        playedTools: providers,
        isMadeUp: computer !== THIS_COMPUTER,
      }),
    print: HUB_QUIET ? undefined : (line) => console.log(line),
  })
} catch (failure) {
  if ((failure as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw failure
  console.error(`Port ${PORT} is taken.`)
  process.exit(PORT_TAKEN)
}

const address = HUB_NAME ? hub.url.replace('127.0.0.1', HUB_NAME) : hub.url
console.log(`Corvane runs at ${address}`)
if (!HUB_QUIET) {
  if (HUB_NAME) console.log(`Keep that name to yourself. If your browser does not find it: ${hub.url}`)
  console.log(`Sign in as ${START_EMAIL}, or with any other address; the code appears here.`)
  console.log(`Connect a phone over USB (README.md says how): ${address}/link/phone`)
}

// The live shells outlast a fault that nothing has caught.
process.on('uncaughtException', (failure) => console.error('[hub] went on after a fault', failure))
