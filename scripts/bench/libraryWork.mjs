// Run by measures/library.mjs; prints its rows as JSON.
import { appendFileSync, readFileSync, writeFileSync } from 'node:fs'
import { strToU8, zipSync } from 'fflate'
import MiniSearch from 'minisearch'
import { extractSteps } from '../../src/apps/mobile/src/knowledge/extract.ts'
import { chunksFromJson, chunksToJson } from '../../src/apps/mobile/src/knowledge/formats.ts'
import { bm25Search, tokenize } from '../../src/apps/mobile/src/knowledge/ranking.ts'
import { chunkSectionsSteps } from '../../src/apps/mobile/src/knowledge/text/chunks.ts'
import { wordIndexSteps } from '../../src/apps/mobile/src/knowledge/wordIndex.ts'
import { eachInSlices, inSlices } from '../../src/apps/mobile/src/platform/slices.ts'
import { processorMs } from '../../src/packages/core/src/processorMs.ts'
import { aimed } from './aim.mjs'
import { timed } from './heldLoop.mjs'

const PASSAGES = 10_000
const CHAPTERS = 100
const VOCABULARY = 30_000
const QUERIES = 100
const HITS = 12
const CHUNK_FILE = new URL('passages.json', import.meta.url)

/**
 * A fixed start gives the same book and the same queries in each run. Every draw moves the seed
 * on, so one more call to `random` changes all that is made after it.
 */
let seed = 1
function random() {
  seed = (seed * 48271) % 2147483647
  return seed / 2147483647
}
const times = (count, make) => Array.from({ length: count }, (_, index) => make(index))

const COMMON = 'the and was with that for his her they not'.split(' ')
/**
 * Three to nine letters. `fromCharCode` drops the fraction, so 97 up to just under 123 gives a to
 * z.
 */
const madeUp = () =>
  times(3 + Math.floor(random() * 7), () => String.fromCharCode(97 + random() * 26)).join('')
/**
 * The place in this list is the rank of a word, so the ten common words come first and are drawn
 * most. With 30 010 words, a draw of 0.5 gives 173, the square root, and so index 172.
 */
const words = [...COMMON, ...times(VOCABULARY, madeUp)]
/** As in a language, the word of rank n comes 1/n as often as the first. */
const word = () => words[Math.floor(words.length ** random()) - 1]
const sentence = (length) => times(length, word).join(' ')
/**
 * 65 words: five sentences of twelve, each with one more in italics. The markup gives the import
 * something to take out.
 */
const paragraph = () => `<p>${times(5, () => `${sentence(12)} <i>${word()}</i>.`).join(' ')}</p>`

/**
 * The smallest book that the import needs here: one file that names the chapters and their order,
 * and 100 chapters of 110 paragraphs, about 715 000 words in all.
 */
const book = zipSync(
  Object.fromEntries(
    [
      [
        'book.opf',
        times(CHAPTERS, (n) => `<item id="c${n}" href="${n}.html"/><itemref idref="c${n}"/>`).join(''),
      ],
      ...times(CHAPTERS, (n) => [
        `${n}.html`,
        `<body><h1>Chapter ${n}</h1>${times(110, paragraph).join('\n')}</body>`,
      ]),
    ].map(([name, text]) => [name, strToU8(text)]),
  ),
  { level: 1 },
)

const imported = await timed(async () => {
  const { sections } = await inSlices(extractSteps('epub', book))
  const passages = await inSlices(chunkSectionsSteps(sections))
  // The pieces below are appended, so what an earlier run left has to go first.
  writeFileSync(CHUNK_FILE, '')
  await eachInSlices(chunksToJson(passages), (piece) => appendFileSync(CHUNK_FILE, piece))
})
const stored = readFileSync(CHUNK_FILE, 'utf8')
const read = await timed(() => inSlices(chunksFromJson(stored)))
/**
 * The book may give more passages than this. Both libraries index the same cut, while the import
 * and the reading are timed on all of them.
 */
const chunks = read.result.slice(0, PASSAGES)
const ours = await timed(() => inSlices(wordIndexSteps(chunks)))

/**
 * The mean for one query. The queries are made beforehand, so that making them does not count.
 */
function searchMs(queries, search) {
  const started = processorMs()
  for (const query of queries) search(query)
  return (processorMs() - started) / queries.length
}

/**
 * Rare words are taken from index 10 000 on, far behind the common ones. A word of that rank is
 * drawn about seven times in the whole book.
 */
const searches = [
  ['a question of six words', times(QUERIES, () => sentence(6))],
  ['one rare word', times(QUERIES, (n) => words[10_000 + n])],
].map(([name, queries]) => ({
  name,
  queries,
  ms: searchMs(queries, (query) => bm25Search(ours.result, query, HITS)),
}))

// The other library gets this app's word stems and leaves out the same common words, so that the two compare.
const mini = new MiniSearch({ fields: ['text'], idField: 'ord', tokenize, processTerm: (term) => term })
const theirs = await timed(() => mini.addAll(chunks))

const stretch = ({ heldMs }) => ['… the longest stretch', ...aimed(heldMs, { atMost: 50, unit: 'ms' })]
/**
 * The other library's time is the aim, so a row is marked as missed when this app is slower.
 * Without `digits`, whole milliseconds are shown.
 */
const besideMiniSearch = (ms, theirMs, digits) =>
  aimed(ms, { atMost: theirMs, unit: 'ms', digits }, 'that of MiniSearch')

// The searches of MiniSearch run only here, while the rows are put together, with the same queries
// and cut to the same 12 hits.
console.log(
  JSON.stringify([
    [
      `Library, without a JIT: import of a book of ${read.result.length} passages`,
      `${imported.ms.toFixed(0)} ms`,
      'processor time, as all of these',
    ],
    stretch(imported),
    ['Reading its passages back', `${read.ms.toFixed(0)} ms`, ''],
    stretch(read),
    [`Index of ${chunks.length} passages`, ...besideMiniSearch(ours.ms, theirs.ms)],
    stretch(ours),
    ...searches.map(({ name, queries, ms }) => [
      `Search in it for ${name}`,
      ...besideMiniSearch(
        ms,
        searchMs(queries, (query) => mini.search(query).slice(0, HITS)),
        2,
      ),
    ]),
  ]),
)
