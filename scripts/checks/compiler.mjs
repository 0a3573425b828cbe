// Names the components and hooks that the React Compiler skips. It does so without a word, and since nothing is
// memoised by hand, a skipped one draws everything below it anew on each render.
import { transformSync } from '@babel/core'
import { sourcesOf } from './sources.mjs'

const MAY_HOLD_REACT = /\buse[A-Z]\w*[(<]|\/>|<\//

function skippedIn({ path, text }) {
  const skipped = new Set()
  const logEvent = (_, { kind, fnLoc, detail, reason, data }) => {
    if (!['CompileError', 'CompileSkip', 'PipelineError'].includes(kind)) return
    const line = (detail?.primaryLocation?.() ?? fnLoc)?.start?.line
    skipped.add(`${path}:${line} is not compiled: ${detail?.reason ?? reason ?? data}`)
  }
  transformSync(text, {
    filename: path,
    configFile: false,
    babelrc: false,
    code: false,
    parserOpts: { plugins: path.endsWith('x') ? ['typescript', 'jsx'] : ['typescript'] },
    plugins: [
      ['babel-plugin-react-compiler', { target: '19', panicThreshold: 'none', logger: { logEvent } }],
    ],
  })
  return [...skipped]
}

const skipped = ['src/apps/mobile/src', 'src/apps/mobile/routes']
  .flatMap(sourcesOf)
  .filter(({ text }) => MAY_HOLD_REACT.test(text))
  .flatMap(skippedIn)
for (const line of skipped) console.log(line)
process.exitCode = skipped.length ? 1 : 0
