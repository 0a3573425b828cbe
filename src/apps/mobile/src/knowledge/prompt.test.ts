/*
 * Checks the way of a chat message: whether it asks for a note or a search, which passages fit a
 * prompt, and the exact text they make there. All of it is plain functions, so no files or models
 * are needed.
 */
import { noteTitle, parseLocalIntent } from './intents'
import { fitHits, withKnowledge } from './prompt'

const hit = (text: string, label = '') => ({ docId: 'k1', ord: 0, title: 'Tea', label, text })

// The limit is 3600. A first passage that is too long is cut, 1800 + 1800 just fits, and after
// 2000 + 2000 the short third is not tried.
test.each([
  [[5000], [3600]],
  [[2000, 2000, 100], [2000]],
  [
    [1800, 1800],
    [1800, 1800],
  ],
])('of passages of %j characters a prompt takes %j', (lengths, kept) => {
  expect(fitHits(lengths.map((length) => hit('x'.repeat(length)))).map(({ text }) => text.length)).toEqual(
    kept,
  )
})

test('passages are numbered under the system prompt', () => {
  // Without hits the system prompt stays as it is, and an empty one leaves no blank lines.
  expect(withKnowledge('Be kind.', [])).toBe('Be kind.')
  expect(withKnowledge('', [hit('a')])).toMatch(/^Passages from/)
  expect(withKnowledge('Be kind.', [hit('a', '5%'), hit('b')])).toMatch(
    /^Be kind\.\n\nPassages .*\n\n\[1\] Tea \(5%\):\na\n\n\[2\] Tea:\nb\n\nAnswer from/,
  )
})

const save = (text: string) => ({ tool: 'save_note', text })
const search = (query: string) => ({ tool: 'search_knowledge', query })

// Saving needs a colon or comma after the word; searching does not.
test.each([
  ['Save a note: call mum\ntoday', save('call mum\ntoday')],
  ['ЗАПОМНИ, ключи у соседки', save('ключи у соседки')],
  ['search my books for dragons', search('dragons')],
  ['search my books forest fires', search('forest fires')],
  ['find in notes for: tea', search('tea')],
  ['search my notes for', search('for')],
  ['Найди в моих заметках: рецепт борща', search('рецепт борща')],
  ['remember the milk', null],
  ['Notes: buy bread', null],
  ['note: ', null],
  ['find library', null],
])('the message "%s"', (message, intent) => expect(parseLocalIntent(message)).toEqual(intent))

test.each([
  ['\n First \r\nsecond', 'First'],
  ['x'.repeat(60), 'x'.repeat(60)],
  ['x'.repeat(61), `${'x'.repeat(59)}…`],
])('a note is named after its first line (%#)', (text, title) => expect(noteTitle(text)).toBe(title))
