// Run by measures/embedding.mjs; prints what it measured as JSON.
import { addSections } from '../../src/apps/mobile/src/knowledge/adding.ts'
import { embedPending } from '../../src/apps/mobile/src/knowledge/embedding.ts'
import { memoryFiles, setKnowledgeFiles } from '../../src/apps/mobile/src/knowledge/files.ts'
import { useKnowledge } from '../../src/apps/mobile/src/knowledge/knowledgeStore.ts'
import { timed } from './heldLoop.mjs'

let written = 0
const count = async ({ length }) => {
  written += length
}
const kept = memoryFiles()
// Bytes are only counted and then dropped, while text is counted and also kept in memory. This has
// to be set before the first book is added.
setKnowledgeFiles({
  ...kept,
  writeBytes: (_name, bytes) => count(bytes),
  writeBytesFrom: (_name, _start, bytes) => count(bytes),
  write: (name, text) => Promise.all([count(text), kept.write(name, text)]),
})

async function book(passages) {
  const sections = Array.from({ length: passages }, (_, n) => ({ title: '', text: `Passage ${n}` }))
  await addSections(`A book of ${passages}`, 'txt', 1, sections)
  // Adding the book has written something already, and only the embedding is to be counted.
  written = 0
  const { heldMs } = await timed(embedPending)
  // The new book is expected at the front of the list. If the earlier book of 100 stood there in
  // the second run, the check against 10 000 would throw.
  const { vectors } = useKnowledge.getState().docs[0]
  if (vectors !== passages) throw new Error(`${vectors} of ${passages} passages were embedded`)
  return { passages, heldMs, written }
}

// A hundred times the passages shows whether the time held and the amount written grow faster than
// the book.
console.log(JSON.stringify([await book(100), await book(10_000)]))
process.exit(0)
