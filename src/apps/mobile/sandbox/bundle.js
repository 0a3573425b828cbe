// Makes the sandbox page: one HTML text with its script inside, which ships as an asset of the app.
const { existsSync, mkdirSync, readFileSync, writeFileSync } = require('node:fs')
const { dirname, join } = require('node:path')
const { buildSync } = require('esbuild')

const ASSET = join(__dirname, '../build/pocket/index.html')

// The page may load nothing, and runs only scripts that it holds or makes itself. A Worker that is made from a blob
// inherits this, and so has no network.
const POLICY = "default-src 'none'; script-src 'unsafe-inline' 'unsafe-eval'; worker-src blob:"

/** @param {string} entry @param {import('esbuild').BuildOptions} [options] */
function bundle(entry, options) {
  const { outputFiles } = buildSync({
    ...options,
    entryPoints: [join(__dirname, entry)],
    bundle: true,
    minify: true,
    format: 'iife',
    target: 'chrome100',
    write: false,
  })
  return outputFiles[0].text
}

function sandboxPage() {
  const script = bundle('page.ts', {
    define: { WORKER_SCRIPT: JSON.stringify(bundle('worker.ts')) },
    inject: [join(__dirname, 'nodeGlobals.ts')],
  })
  // The bundler escapes a closing tag by itself; the start of a comment would derail the HTML parser too.
  const inline = script.replaceAll('<!--', '\\x3C!--')
  return `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${POLICY}"><title>Pocket sandbox</title><script>${inline}</script>`
}

/** Leaves an unchanged page alone, so that a running bundler is not woken. */
function writeSandboxPage() {
  const page = sandboxPage()
  if (existsSync(ASSET) && readFileSync(ASSET, 'utf8') === page) return
  mkdirSync(dirname(ASSET), { recursive: true })
  writeFileSync(ASSET, page)
}

module.exports = { sandboxPage, writeSandboxPage }
