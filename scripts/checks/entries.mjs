// The entries load in plain Node, where there is no page, and the protocol's entry brings no client along.
import { join, relative } from 'node:path'
import { build } from 'esbuild'
import { register } from 'tsx/esm/api'
import { ROOT, say } from '../tools.mjs'

const ENTRIES = ['@corvane/core', '@corvane/core/protocol', '@corvane/core/formats', '@corvane/mascot']
const CORE = join(ROOT, 'src/packages/core/src')
/** What asks a peer, reads a page's storage or comes from another package. */
const BEYOND_PROTOCOL = /^(bridge|peer|streams\/socket|page)\.ts$|^\.\./

register()
const faults = []

for (const entry of ENTRIES) {
  await import(entry).catch((error) => faults.push(`${entry} does not load: ${error.stack}`))
}

const { metafile } = await build({
  entryPoints: [join(CORE, 'protocol.ts')],
  absWorkingDir: ROOT,
  bundle: true,
  write: false,
  metafile: true,
})
for (const input of Object.keys(metafile.inputs)) {
  if (BEYOND_PROTOCOL.test(relative(CORE, join(ROOT, input))))
    faults.push(`The protocol's entry loads ${input}.`)
}

for (const fault of faults) say(fault)
process.exitCode = faults.length ? 1 : 0
