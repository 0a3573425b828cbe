/*
 * Pins the canonical text of a block, the addresses derived from it and the cache verdicts. Exact
 * strings are compared because any change in the text changes the addresses. The later tests cover
 * references, failures and how a non-deterministic block affects those above it.
 */
import type { GraphBlock } from './blockGraph'
import { canonicalize, hashGraph } from './hashing'
import { blockOf, graphOf, uses } from './sampleBlocks'
import { cacheGraph, proven } from './verdicts'

/**
 * The digest hands its text back, so an address is the scheme followed by the whole canonical
 * text, and a failed comparison shows where two blocks differ.
 */
const addresses = (...blocks: GraphBlock[]) => hashGraph(graphOf(...blocks), (text) => text)

// Name, version, hash and metadata are set here and must stay out, as must the id. Absent fields
// appear with their defaults, so omitting one and writing its default hash alike.
test('the canonical text holds the contract alone', () => {
  expect(canonicalize(blockOf('a', { name: 'A', version: '1', hash: 'h', metadata: { n: 1 } }))).toBe(
    '{"capabilities":[],"category":"logic","cost":{"currency":"","model":"free"},"deps":[],"entrypoint":"","inputs":[],"kind":"deterministic","language":"","outputs":[],"side":"pure","tests":[]}',
  )
})

// By code units the hyphen precedes digits, 10 precedes 9 and B precedes b, whereas an object
// would list 9 before 10. NaN is written as null and -0 as 0.
test('keys sort by code units at every depth, number-like ones too', () => {
  const tests = [{ name: 't', in: { 9: -0, 10: [{ b: 1e21, B: 'é\n' }], '-': Number.NaN }, expect: {} }]
  expect(canonicalize(blockOf('a', { tests }))).toContain(
    '"in":{"-":null,"10":[{"B":"é\\n","b":1e+21}],"9":0}',
  )
})

// Capabilities sort by effect and then scope, a missing scope counting as empty, so reversing them
// changes nothing.
test('the order of ports counts, and that of capabilities does not', () => {
  const capabilities = [{ effect: 'b' }, { effect: 'a', scope: 'z' }, { effect: 'a' }]
  const inputs = [
    { name: 'a', type: 't' },
    { name: 'b', type: 't' },
  ]
  const text = (change: Partial<GraphBlock>) =>
    canonicalize(blockOf('a', { capabilities, inputs, ...change }))
  expect(text({ capabilities: [...capabilities].reverse() })).toBe(text({}))
  expect(text({ inputs: [...inputs].reverse() })).not.toBe(text({}))
})

// The second graph renames b to z and c to b. References carry addresses instead of ids and are
// sorted by them, so a keeps its address. Taking the language from c changes the address of c and
// thereby that of a.
test('an address follows the content below a block, and not its ids', () => {
  const before = addresses(blockOf('a', uses('b', 'c')), blockOf('b'), blockOf('c', { language: 'go' }))
  expect([...before.keys()]).toEqual(['b', 'c', 'a'])
  expect(
    addresses(blockOf('a', uses('b', 'z')), blockOf('z'), blockOf('b', { language: 'go' })).get('a'),
  ).toBe(before.get('a'))
  expect(addresses(blockOf('a', uses('b', 'c')), blockOf('b'), blockOf('c')).get('a')).not.toBe(
    before.get('a'),
  )
})

test('what cannot be hashed or judged fails whole', () => {
  expect(() => addresses(blockOf('a', uses('a')))).toThrow('cas: dependency cycle through "a"')
  expect(() => addresses(blockOf('a', uses('x')))).toThrow('cas: block references unknown block "x"')
  expect(() => addresses(blockOf('a', { cost: undefined }))).toThrow('no cost record')
  expect(() => cacheGraph(graphOf(blockOf('a', uses('a'))))).toThrow('cache: dependency cycle through "a"')
})

// B is the only source, and C lists it once although it reaches B both directly and through A. A
// missing reference, as in D, adds no source.
test('a non-deterministic block unsettles all above it', () => {
  const verdicts = cacheGraph(
    graphOf(
      blockOf('A', uses('B')),
      blockOf('B', { kind: 'non-deterministic' }),
      blockOf('C', { side: 'effect', ...uses('A', 'B') }),
      blockOf('D', uses('gone')),
    ),
  )
  expect(verdicts.map((one) => [one.verdict, one.sources, proven(one)])).toEqual([
    ['memo', ['B'], false],
    ['record', ['B'], false],
    ['attempt', ['B'], false],
    ['memo', [], true],
  ])
  expect(verdicts[0]?.reason).toMatch(/that record, never a settled fact \(non-deterministic: B\)$/)
})
