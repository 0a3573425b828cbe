import { answers } from './answers.mjs'
import { launch } from './browser.mjs'
import { coldStart } from './coldStart.mjs'
import { flood } from './flood.mjs'
import { terminal } from './terminal.mjs'

const PARTS = { start: coldStart, answers, flood, terminal }

const wanted = process.argv.slice(2)
const unknown = wanted.find((name) => !Object.hasOwn(PARTS, name))
if (unknown) {
  console.log(`There is no "${unknown}" to measure: ${Object.keys(PARTS).join(', ')}.`)
  process.exit(2)
}

const browser = await launch()
const rows = []
for (const [name, measure] of Object.entries(PARTS)) {
  if (!wanted.length || wanted.includes(name)) rows.push(...(await measure(browser)))
}
await browser.close()

const widths = [0, 1].map((column) => Math.max(...rows.map((row) => row[column].length)))
console.log('')
for (const [name, value, note] of rows)
  console.log(`${name.padEnd(widths[0])}  ${value.padStart(widths[1])}  ${note}`)
process.exit(0)
