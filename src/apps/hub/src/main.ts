import { basename, delimiter, join, resolve } from 'node:path'
import { startRunner } from './runner/runner'
import { type RunningHub, startHub } from './server'
import { START_EMAIL } from './world'

const PORT_TAKEN = 98

/**
 * PORT             where to listen; 0 takes any free port (8787)
 * HUB_WEB_ROOT     folder of the web build
 * HUB_WORKSPACES   folders that this computer offers as workspaces, separated as in PATH (the example project)
 * HUB_CONTROL_KEY  opens the door for tests to who sends it; shells then start plain and keep no history
 * HUB_QUIET        set: prints the address only
 */
const { PORT = '8787', HUB_WEB_ROOT, HUB_WORKSPACES, HUB_CONTROL_KEY, HUB_QUIET } = process.env

const folders = (HUB_WORKSPACES || join(import.meta.dirname, '../example'))
  .split(delimiter)
  .filter(Boolean)
  .map((one) => resolve(one))
const ids = new Set<string>()
const workspaces = folders.map((folder) => {
  const name = basename(folder) || 'root'
  const plain = name.toLowerCase().replace(/[^a-z0-9]+/g, '-') || 'workspace'
  let id = plain
  for (let count = 2; ids.has(id); count += 1) id = `${plain}-${count}`
  ids.add(id)
  return { id, name, folder }
})

let hub: RunningHub
try {
  hub = await startHub({
    port: Number(PORT),
    webRoot: HUB_WEB_ROOT,
    controlKey: HUB_CONTROL_KEY,
    startRunner: () => startRunner({ workspaces }),
    print: HUB_QUIET ? undefined : (line) => console.log(line),
  })
} catch (failure) {
  if ((failure as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw failure
  console.error(`Port ${PORT} is taken.`)
  process.exit(PORT_TAKEN)
}

console.log(`Corvane runs at ${hub.url}`)
if (!HUB_QUIET) {
  console.log(`Sign in as ${START_EMAIL}, or with any other address; the code appears here.`)
  console.log(`Connect a phone over USB (README.md says how): ${hub.url}/link/phone`)
}

let stopping = false
const stop = () => {
  if (stopping) process.exit(1)
  stopping = true
  void hub.close().then(() => process.exit(0))
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, stop)
// Whoever started the hub has gone, in whatever way: no door to this computer may stay open unseen.
process.on('disconnect', stop)
