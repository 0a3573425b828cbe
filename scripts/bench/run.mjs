// A measurement is one file in measures/, run under the file's name. Its default export is given the browser and
// answers with rows of the table: [what was measured, the figure, a note].
import { readdirSync } from 'node:fs'
import { launch } from './browser.mjs'

const names = readdirSync(new URL('measures', import.meta.url))
  .filter((file) => file.endsWith('.mjs'))
  .map((file) => file.slice(0, -'.mjs'.length))

const wanted = process.argv.slice(2)
const unknown = wanted.find((name) => !names.includes(name))
if (unknown) {
  console.log(`There is no "${unknown}" to measure: ${names.join(', ')}.`)
  process.exit(2)
}

const browser = await launch()
const rows = []
let failed = false
for (const name of wanted.length ? wanted : names) {
  console.log(`Measuring ${name} …`)
  try {
    const { default: measure } = await import(`./measures/${name}.mjs`)
    rows.push(...(await measure(browser)))
  } catch (error) {
    console.error(`"${name}" could not be measured:`, error)
    rows.push([name, 'failed', 'the cause stands above'])
    failed = true
    // Its pages would go on working beside the next measurement.
    for (const context of browser.contexts()) await context.close()
  }
}
await browser.close()

const widths = [0, 1].map((column) => Math.max(...rows.map((row) => row[column].length)))
console.log('')
for (const [name, value, note] of rows)
  console.log(`${name.padEnd(widths[0])}  ${value.padStart(widths[1])}  ${note}`)
process.exit(failed ? 1 : 0)
