import { execFile } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'esbuild'

const here = (path) => fileURLToPath(new URL(path, import.meta.url))

const { dependencies } = JSON.parse(readFileSync(here('../../src/apps/mobile/package.json'), 'utf8'))
const EXTERNAL = Object.keys(dependencies).filter((name) => !name.startsWith('@corvane/'))

const BANNER = `
import { createRequire } from 'node:module'
const require = createRequire(import.meta.url)
// Node's own class needs WebAssembly, which goes with the JIT.
globalThis.Headers = class extends Map {
  constructor(sent = {}) {
    super(Object.entries(sent))
  }
}
`

/** The browser's twin of this module needs a page as soon as it is loaded. */
const PHONES_OWN = { 'platform/sharedCookies': '../../src/apps/mobile/src/platform/sharedCookies.ts' }

/**
 * Runs a file of this folder in a Node without its JIT, which comes close to the phone's engine, and gives what it
 * prints as JSON. `standIns` are modules, by the end of their path, each with the file that takes its place.
 */
export async function runWithoutJit(file, standIns = {}) {
  const outfile = here(`../../build/bench/${file}`)
  // Bundled first, because the loader of TypeScript needs WebAssembly too.
  await build({
    entryPoints: [here(file)],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    // Node has no device: the browser's twins do here too.
    resolveExtensions: ['.web.ts', '.ts', '.tsx', '.js'],
    // Everything but the project's own packages, which are TypeScript.
    external: EXTERNAL,
    banner: { js: BANNER },
    plugins: [
      {
        name: 'stand-ins',
        setup({ onResolve }) {
          for (const [module, standIn] of Object.entries({ ...PHONES_OWN, ...standIns }))
            onResolve({ filter: new RegExp(`(^|/)${module}$`) }, () => ({ path: here(standIn) }))
        },
      },
    ],
  })
  // With threads of its own, the garbage collector's pauses would tell how busy the computer is.
  const { stdout } = await promisify(execFile)(process.execPath, [
    '--jitless',
    '--single-threaded-gc',
    outfile,
  ])
  return JSON.parse(stdout)
}
