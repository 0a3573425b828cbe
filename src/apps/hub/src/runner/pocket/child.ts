// The process in which one worker runs. Node's permission model covers neither the network nor signals, so the ways
// to them are taken out of the worker's scope. That is no wall of the operating system.
import { builtinModules } from 'node:module'
import host from 'node:process'
import { serialize } from 'node:v8'
import { runInThisContext } from 'node:vm'
import { type BuiltRun, runBuilt } from '@corvane/core/pocket/runtime/runBuilt'

/** Names of Node's modules that are also globals of the web. */
const SHARED = ['console', 'crypto']
const WITHHELD = [...builtinModules, 'require', 'module', 'exports', 'fetch', 'WebSocket', 'EventSource']

// The first use of `Response` leaves Node's HTTP agent on the global object, under a symbol.
void new Response()
for (const key of Object.getOwnPropertySymbols(globalThis)) {
  if (key.description?.includes('Dispatcher')) Reflect.set(globalThis, key, {})
}
for (const name of WITHHELD) {
  if (!SHARED.includes(name)) Reflect.deleteProperty(globalThis, name)
}
// A getter that is added here would be called with Node's own objects.
Object.preventExtensions(Object.prototype)

// A worker's stray failures do not end its request.
host.on('unhandledRejection', () => {}).on('uncaughtException', () => {})
host.on('disconnect', () => host.exit())
host.on('message', async (run: BuiltRun) => host.send?.(serialize(await runBuilt(run, runInThisContext))))
host.send?.('ready')
