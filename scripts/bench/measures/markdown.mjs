import { execFileSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { buildSync } from 'esbuild'

const here = (path) => fileURLToPath(new URL(path, import.meta.url))

/** Reading Markdown on an engine without a JIT, as the phone's is. */
export default function markdown() {
  // The loader of TypeScript needs WebAssembly, which goes with the JIT.
  const outfile = here('../../../build/bench/markdownTimes.mjs')
  mkdirSync(here('../../../build/bench'), { recursive: true })
  buildSync({
    entryPoints: [here('../markdownTimes.mjs')],
    bundle: true,
    format: 'esm',
    packages: 'external',
    platform: 'node',
    outfile,
  })
  return JSON.parse(
    execFileSync(process.execPath, ['--jitless', outfile], { stdio: ['ignore', 'pipe', 'ignore'] }),
  )
}
