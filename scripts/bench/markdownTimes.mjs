// Prints the rows of measures/markdown.mjs, which runs this without the JIT.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import commonmark from 'commonmark-spec'
import { lexer } from 'marked'
import { parseMarkdown } from '../../src/packages/core/src/markdown/blocks.ts'
import { aimed } from './aim.mjs'

/**
 * The best of three rounds, since a pause of the computer or the garbage collector can only make a
 * round longer.
 */
function fastest(read, texts) {
  const once = () => {
    const started = performance.now()
    for (const text of texts) read(text)
    return performance.now() - started
  }
  return Math.min(once(), once(), once())
}

function besideMarked(name, texts) {
  const [ours, theirs] = [parseMarkdown, (text) => lexer(text)].map((read) => fastest(read, texts))
  return [
    name,
    ...aimed(ours, { atMost: theirs, unit: 'ms' }, "that of marked's lexer, which reads more of Markdown"),
  ]
}

const readmes = readdirSync('node_modules')
  .map((name) => `node_modules/${name}/README.md`)
  .filter(existsSync)
  .map((path) => readFileSync(path, 'utf8'))
const megabytes = (readmes.join('').length / 1e6).toFixed(1)

/**
 * Four times the marks should take about four times as long, and the aim allows eight. Below 5 ms
 * the clock's noise would decide: if the short text takes 0.2 ms, the aim is 5 ms and not 1.6.
 */
const hostile = ['[', '*', '>', '`'].map((mark) => {
  const [short, long] = [100_000, 400_000].map((n) => fastest(parseMarkdown, [`${mark.repeat(n)}a`]))
  // A reader that goes back for each mark would take sixteen times as long.
  return [
    `… 400 000 times ${mark}`,
    ...aimed(
      long,
      { atMost: Math.max(8 * short, 5), unit: 'ms' },
      `a quarter of them: ${short.toFixed(1)} ms`,
    ),
  ]
})

console.log(
  JSON.stringify([
    besideMarked(`Markdown without a JIT: ${readmes.length} readmes, ${megabytes} MB`, readmes),
    besideMarked(
      `… ${commonmark.tests.length} CommonMark examples`,
      commonmark.tests.map(({ markdown }) => markdown),
    ),
    ...hostile,
  ]),
)
