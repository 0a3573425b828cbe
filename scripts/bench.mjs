// npm run bench: prints the app's speed as a table. `npm run bench start` measures one part of it.
import { buildWeb, install, say } from './tools.mjs'

install()
const built = await buildWeb()
if (built.code !== 0) {
  say(built.output)
  process.exit(1)
}

const { launch } = await import('./bench/browser.mjs')
const PARTS = {
  start: async (browser) => (await import('./bench/coldStart.mjs')).coldStart(browser),
}

const wanted = process.argv.slice(2)
const browser = await launch()
const rows = []
for (const [name, measure] of Object.entries(PARTS)) {
  if (!wanted.length || wanted.includes(name)) rows.push(...(await measure(browser)))
}
await browser.close()

const widths = [0, 1, 2].map((column) => Math.max(...rows.map((row) => row[column].length)))
say('')
for (const row of rows) say(row.map((cell, column) => cell.padEnd(widths[column])).join('  '))
process.exit(0)
