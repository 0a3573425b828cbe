/*
 * Checks the stem that names share and the search by beginnings of words.
 */
import { matchesEvidence, sharedNamePrefix } from './mediaEvidence'

test.each([
  [['clip-001', 'clip-002'], 'clip-'],
  [['a-b-c', 'a-b-d', 'a-b'], 'a-'],
  [['alpha', 'alpine'], ''],
  [['clip-001'], ''],
])('the stem of %j is %j', (names, stem) => {
  expect(sharedNamePrefix(names)).toBe(stem)
})

test.each([
  ['?!', true],
  ['REP отчё q3', true],
  ['rep q4', false],
  ['port', false],
  ['clip', false],
])('the query %j matches by the beginnings of words, without the stem: %j', (query, matches) => {
  // 'port' fails because it only occurs inside 'report', and '?!' matches because it holds no
  // words.
  expect(matchesEvidence({ name: 'clip-report-q3', text: [{ text: 'Отчёт' }] }, query, 'clip-')).toBe(matches)
})
