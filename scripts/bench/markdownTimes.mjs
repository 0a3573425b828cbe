// Prints the rows of measures/markdown.mjs, which runs this without the JIT.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import commonmark from 'commonmark-spec'
import { lexer } from 'marked'
import { parseMarkdown } from '../../src/packages/core/src/markdown/blocks.ts'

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
  return [name, `${ours.toFixed(0)} ms`, `marked's lexer ${theirs.toFixed(0)} ms`]
}

const readmes = readdirSync('node_modules')
  .map((name) => `node_modules/${name}/README.md`)
  .filter(existsSync)
  .map((path) => readFileSync(path, 'utf8'))
const megabytes = (readmes.join('').length / 1e6).toFixed(1)

const hostile = ['[', '*', '>', '`'].map((mark) => {
  const [short, long] = [100_000, 400_000].map((n) => fastest(parseMarkdown, [`${mark.repeat(n)}a`]))
  return [`… 100 000 times ${mark}`, `${short.toFixed(1)} ms`, `four times as many ${long.toFixed(1)} ms`]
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
