import { execFile } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'esbuild'

const WORK = fileURLToPath(new URL('../libraryWork.mjs', import.meta.url))
const BUNDLE = fileURLToPath(new URL('../../../build/bench/libraryWork.mjs', import.meta.url))

/** The phone's library, in a Node without its JIT: that comes close to the phone's engine. */
export default async function library() {
  // Bundled first: the loader of TypeScript needs WebAssembly, which goes with the JIT.
  await build({
    entryPoints: [WORK],
    outfile: BUNDLE,
    bundle: true,
    platform: 'node',
    format: 'esm',
    // Node has no device: the browser's twins do here too.
    resolveExtensions: ['.web.ts', '.ts', '.js'],
    external: ['fflate'],
  })
  // With threads of its own, the garbage collector's pauses would tell how busy the computer is.
  const { stdout } = await promisify(execFile)(process.execPath, [
    '--jitless',
    '--single-threaded-gc',
    BUNDLE,
  ])
  return JSON.parse(stdout)
}
