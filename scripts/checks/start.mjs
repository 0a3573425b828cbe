// What is large, or seldom needed, does not run on the way from the start to the home tab. The phone has all code
// in one file, but runs a module only when something imports it: as on a page, `import()` puts that off.
import { join } from 'node:path'
import { build } from 'esbuild'
import { ROOT, say } from '../tools.mjs'

const MOBILE = join(ROOT, 'src/apps/mobile')
/** The start bundle, and what is loaded after its first frame. */
const WAY_HOME = ['index.ts', 'src/shell/mounted.tsx', 'src/shell/HomeTabs.tsx', 'routes/(tabs)/index.tsx']

const NOT_YET = {
  "the model's runtime": /^(llama\.rn|react-native-quick-crypto|@noble\/)/,
  'the pocket runtime': /(^|\/)(pocket|sandbox)\/|^(sucrase|isomorphic-git)/,
  "the agents' tools": /core\/src\/(protocol\.ts|tools\/)/,
  'an entry for other front ends': /^src\/entries\/|(core|mascot)\/src\/(index\.ts|formats\.ts|page\/)/,
  'a package for one screen': /^(fflate|expo-camera|react-native-(view-shot|webview))/,
}
const TWINS = { Android: ['.android', '.native', ''], 'the web': ['.web', ''] }

/** Each module that runs on the way, with the one that imports it. A package counts as one module. */
async function modulesOnTheWay(twins) {
  const { metafile } = await build({
    entryPoints: WAY_HOME,
    absWorkingDir: MOBILE,
    resolveExtensions: twins.flatMap((twin) => [`${twin}.ts`, `${twin}.tsx`, `${twin}.js`]),
    plugins: [
      {
        name: 'only our own code',
        setup: ({ onResolve }) =>
          onResolve({ filter: /^[^.]|\.(png|ttf|woff2|html)$/ }, ({ path, kind }) => ({
            external: kind !== 'entry-point' && !path.startsWith('@corvane/'),
          })),
      },
    ],
    bundle: true,
    write: false,
    outdir: 'unwritten',
    metafile: true,
  })
  const importers = new Map(WAY_HOME.map((path) => [path, null]))
  for (const module of importers.keys()) {
    for (const { path, kind } of metafile.inputs[module]?.imports ?? []) {
      if (kind !== 'dynamic-import' && !importers.has(path)) importers.set(path, module)
    }
  }
  return importers
}

for (const [platform, twins] of Object.entries(TWINS)) {
  const importers = await modulesOnTheWay(twins)
  const wayTo = (module) => (module ? [...wayTo(importers.get(module)), module] : [])
  for (const [what, pattern] of Object.entries(NOT_YET)) {
    for (const module of importers.keys()) {
      if (!pattern.test(module) || pattern.test(importers.get(module))) continue
      say(`On ${platform}, ${what} runs at the start: ${wayTo(module).join(' → ')}`)
      process.exitCode = 1
    }
  }
}
