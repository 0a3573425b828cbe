// What every `import()` of the app becomes (see metro.config.js).
//
// The web build keeps the code that its screens share in one file, which the page fetches but does not run. An
// import of anything outside the start bundle waits here for the first frame, and then for that file. So no
// screen and no link can run ahead of it.
const load = require('expo/internal/async-require-module')
const { afterFirstFrame } = require('./src/shell/firstFrame')

/** The address of the shared code, until it has arrived. The phone and the development server have none. */
let missing = globalThis.document?.querySelector('meta[name="shared-code"]')?.content

function asyncRequire(id, paths, name) {
  if (!missing) return load(id, paths, name)
  const ownFile = paths?.[id]
  if (!ownFile) {
    try {
      return load(id, paths, name)
    } catch {
      // Not in the start bundle, so it is part of the shared code.
    }
  }
  const files = [missing, ownFile].filter(Boolean)
  return afterFirstFrame()
    .then(() => Promise.all(files.map((file) => globalThis.__loadBundleAsync(file))))
    .then(() => {
      missing = undefined
      return load(id, paths, name)
    })
}

module.exports = Object.assign(asyncRequire, load)
