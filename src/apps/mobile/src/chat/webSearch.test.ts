/*
 * Checks which messages count as a web search, and how results are trimmed for the model and for
 * the footer's links.
 */
import { searchContext, sourceFooter, webSearchQuery } from './webSearch'

test.each([
  ['Search the web for tea\nand more', 'tea'],
  ['search for tea', 'for tea'],
  ['Найди в интернете чай', 'чай'],
  ['check it', 'it'],
  ['check', null],
  ['please find tea', null],
  [`find ${'a'.repeat(300)}`, 'a'.repeat(200)],
])('the query of %j', (text, query) => {
  expect(webSearchQuery(text)).toBe(query)
})

test('six results reach the model and four the footer, where none can break its link', () => {
  const result = { title: 'A [b]\n', url: 'https://a.example/x (1)', snippet: ' c\n d ' }
  const answer = { provider: 'ddg', query: '', results: Array(9).fill(result) }
  // Nine results go in; each snippet collapses to "c d", so counting those counts the results
  // kept.
  expect(searchContext(answer).match(/\nc d/g)).toHaveLength(6)
  expect(sourceFooter(answer)).toBe(
    `\n\nSources (ddg):${'\n- [A b](https://a.example/x%20%281%29)'.repeat(4)}`,
  )
})
