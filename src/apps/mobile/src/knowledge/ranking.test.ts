/*
 * Checks the search by words, the search by vectors and the joining of their rankings. Results
 * name entries by position.
 */
import { bm25Doc, bm25Search, buildBm25, fuse, tokenize, vectorSearch } from './ranking'

test.each([
  ["The hedgehog's 7 nests, a café", ['hedge', '7', 'nests', 'café']],
  ['ЁЖИКИ ещё в книге ежиками', ['ежики', 'ежика']],
])('the terms of "%s"', (text, terms) => expect(tokenize(text)).toEqual(terms))

test('rare words and short passages rank first, and equals keep their order', () => {
  const index = buildBm25(['tea cups pots', 'tea', 'tea dragon', 'tea', 'coffee'].map(bm25Doc))
  const found = bm25Search(index, 'dragons and tea tea', 3)
  expect(found.map(({ i }) => i)).toEqual([2, 1, 3])
  // Of five passages one has "dragon" and four have "tea", which gives the weights log 4 and log
  // 4/3. The repeated "tea" counts once.
  expect(found[0]?.score).toBeCloseTo(((Math.log(4) + Math.log(4 / 3)) * 2.2) / 2.425)
  expect(bm25Search(index, 'what is the book')).toEqual([])
})

test('meaning skips missing, empty and distant vectors', () => {
  expect(vectorSearch([null, [0, 0], [1, 1], [0, 1], [2, 0, 9]], [1, 0]).map(({ i }) => i)).toEqual([4, 2])
})

// Entry 9 is third in both lists and still beats both leaders.
test('an entry of both lists outranks the top of one', () => {
  const ranked = (...order: number[]) => order.map((i) => ({ i, score: 1 }))
  expect(fuse([ranked(5, 6, 9), ranked(1, 2, 9)], 3).map(({ i }) => i)).toEqual([9, 1, 5])
})
