/*
 * Exercises the graph modules side by side: reading and writing files, ordering and describing
 * blocks, matching inputs to outputs, the open ports of a graph, composing, and the directives for
 * a changed view. Small graphs are built from sample blocks, and results are mostly compared
 * whole. Short helpers turn strings into frames and directives to keep the table rows brief.
 */
import type { BlockPort } from './blockGraph'
import { blockSpec, metaOf, orderBlocks, parseGraphFiles as parsePositions, sigOf } from './blocks'
import { cloudflareBlocks } from './cloudflareBlocks'
import { composeGraph } from './compose'
import { emptyGraph, GRAPH_FILE, parseGraphFiles, serializeGraph, VIEW_FILE } from './graphFiles'
import { perimeter } from './perimeter'
import { blockOf, graphOf, uses } from './sampleBlocks'
import { resolveGraph } from './seams'
import { diffGraph, type GraphFrame, gapDirectives } from './viewDirectives'

/**
 * What an absent or unusable view must give: each part empty, but present.
 */
const NO_VIEW = { pos: {}, scopes: [], groups: [], hidden: [] }
const num = (name: string, more?: Partial<BlockPort>): BlockPort => ({ name, type: 'number', ...more })

// The view text null is valid JSON but no record, so each part falls back to empty. The empty root
// stays, because there is no first block to replace it.
test('an empty graph is written and read back', () => {
  const written = serializeGraph(emptyGraph('x'))
  expect(written).toBe('{\n  "id": "x",\n  "root": "",\n  "blocks": []\n}\n')
  expect(parseGraphFiles({ [GRAPH_FILE]: written, [VIEW_FILE]: 'null' })).toEqual({
    graph: emptyGraph('x'),
    ...NO_VIEW,
  })
})

// The root gone names no block and gives way to a. In the view, pos is a list where a record is
// due and becomes empty, hidden is kept all the same, and the unknown x is dropped.
test('a lost root is repaired, and each part of the view stands alone', () => {
  const graph = graphOf(blockOf('a'))
  const files = {
    [GRAPH_FILE]: serializeGraph({ ...graph, root: 'gone' }),
    [VIEW_FILE]: '{"pos":[],"hidden":["a"],"x":1}',
  }
  expect(parseGraphFiles(files)).toEqual({ graph, ...NO_VIEW, hidden: ['a'] })
  expect(parsePositions(files)).toEqual({ graph, pos: {} })
})

// In turn: no text, broken JSON, blocks that are no list, and a block without refs. One malformed
// block is enough to refuse the whole graph.
test.each([
  null,
  '{',
  '{"root":"","blocks":{}}',
  '{"root":"","blocks":[{"id":"a","inputs":[],"outputs":[]}]}',
])('%j is no graph', (text) => {
  expect(parseGraphFiles({ [GRAPH_FILE]: text })).toBeNull()
})

// The missing block holds nothing back. The contains reference from B to C must not count either,
// or A, B and C would form a cycle.
test('blocks come after those they use, and a cycle names all that wait', () => {
  const ordered = orderBlocks(
    graphOf(
      blockOf('A', uses('B', 'gone')),
      blockOf('B', { refs: [{ kind: 'contains', to: 'C' }] }),
      blockOf('C', uses('A')),
    ),
  )
  expect(ordered.map(({ id }) => id)).toEqual(['B', 'A', 'C'])
  // B waits for itself and A waits for B, so both are named. The anchored pattern fails if the
  // free block C is named too.
  expect(() => orderBlocks(graphOf(blockOf('A', uses('B')), blockOf('B', uses('B')), blockOf('C')))).toThrow(
    /^dependency cycle between: A, B$/,
  )
})

test('a block is described for screens and runners', () => {
  // Missing inputs show as a dash while there are outputs; a block without ports gives an empty
  // text.
  expect([cloudflareBlocks[1]!, blockOf('a', { outputs: [num('n')] }), blockOf('a')].map(sigOf)).toEqual([
    'key · value → boolean',
    '— → number',
    '',
  ])
  // Plain objects inherit toString, so a bare lookup by kind would find a function instead of
  // falling back to generic.
  expect(metaOf({ kind: 'toString' })).toMatchObject({ cat: 'generic', label: 'toString' })
  expect(Object.keys(blockSpec(blockOf('a', { language: '', entrypoint: 'main' })))).not.toContain('language')
})

// Columns are the outputs of a, the outputs of b, the input of c, and the matched path or the
// reason for a gap. A match by name and type beats one by type alone, and a field inside a json
// output can match too. Two equal candidates leave a gap, and an optional input without a producer
// yields neither.
test.each<[BlockPort[], BlockPort[], BlockPort, string | string[] | undefined]>([
  [[num('other')], [num('total')], num('total'), ['total']],
  [[{ name: 'r', type: 'json', fields: [num('n')] }], [], num('total'), ['r', 'n']],
  [
    [num('total')],
    [num('total')],
    num('total'),
    'ambiguous seam: 2 outputs named total of type number (a.total, b.total)',
  ],
  [
    [num('x')],
    [num('y')],
    num('total'),
    'ambiguous seam: 2 outputs of type number (a.x, b.y) — rename one for an exact name+type match',
  ],
  [[], [], num('total', { required: true }), 'no producer output exposes type number'],
  [[], [], num('total'), undefined],
])('seam %#', (a, b, input, outcome) => {
  // Block c comes first, so the first seam is its own. It refers to a twice, yet a.total may be
  // listed only once in the ambiguity.
  const [seams] = resolveGraph(
    graphOf(
      blockOf('c', { inputs: [input], ...uses('a', 'a', 'b', 'gone') }),
      blockOf('a', { outputs: a }),
      blockOf('b', { outputs: b }),
    ),
  )
  expect(seams?.matches[0]?.path ?? seams?.gaps[0]?.reason).toEqual(outcome)
})

// Input n of b is fed by the field n inside output r of a, so both vanish from the outside and key
// stays open. The capability that both blocks declare is listed once, and an empty scope is left
// out.
test('the perimeter holds what no block of the graph feeds or consumes', () => {
  const read = { effect: 'kv.read', scope: 'kv:*' }
  const a = blockOf('a', { outputs: [{ name: 'r', type: 'json', fields: [num('n')] }], capabilities: [read] })
  const key = { name: 'key', type: 'string', required: true }
  const b = blockOf('b', {
    side: 'effect',
    inputs: [num('n'), key],
    outputs: [num('n')],
    capabilities: [read, { effect: 'a.b', scope: '' }],
    ...uses('a'),
  })
  const { cost: _, ...seen } = perimeter(graphOf(a, b))
  expect(seen).toEqual({
    side: 'effect',
    blocks: 2,
    inputs: [{ block: 'b', port: 'key', type: 'string', required: true }],
    outputs: [{ block: 'b', port: 'n', type: 'number' }],
    capabilities: [{ effect: 'a.b' }, read],
    effects: ['b'],
  })
})

// The first two rows each break two rules, which shows the order of the checks: repeated ids, then
// the root, then references.
test.each([
  ['x', [blockOf('a'), blockOf('a')], 'duplicate block id "a"'],
  ['x', [blockOf('a', uses('b'))], 'root "x" is not among the blocks'],
  ['a', [blockOf('a', uses('b'))], 'block "a" references missing block "b"'],
])('composing fails at the first breach %#', (root, blocks, message) => {
  expect(() => composeGraph('g', root, blocks)).toThrow(message)
})

/**
 * Each character is an id: edge ab runs from a to b, and group 1ab has id 1 and holds a and b.
 */
const frame = (ids: string, edges: string[] = [], groups: string[] = []): GraphFrame => ({
  graph: {
    blocks: [...ids].map((id) => ({ id })),
    edges: edges.map(([from = '', to = '']) => ({ from, to })),
  },
  view: { groups: groups.map(([id = '', ...blockIds]) => ({ id, blockIds })) },
})
const marks = (type: string, ids: string) => ({ type, blockIds: [...ids] })

// Without a previous frame, edges and groups bring no directives of their own. Removed blocks and
// edges bring none either, nor does a new order of groups or members. In the third row fit names
// the new block b first and then a, to which it is joined.
test.each([
  [null, frame('ab', ['ab'], ['1a']), [marks('appear', 'ab'), marks('fit', 'ab')]],
  [frame('abc', ['ab'], ['1ab', '2']), frame('ab', [], ['2', '1ba']), []],
  [
    frame('a'),
    frame('ab', ['ab']),
    [marks('appear', 'b'), { type: 'rewire', edges: [{ from: 'a', to: 'b' }] }, marks('fit', 'ba')],
  ],
  [
    frame('a', [], ['1a']),
    frame('a', [], ['2a']),
    [{ type: 'regroup', groups: [{ id: '2', blockIds: ['a'] }] }],
  ],
])('change of view %#', (previous, next, directives) => {
  expect(diffGraph(previous, next)).toEqual(directives)
})

// Blocks keep the order of their first mention, and a gap without a block id adds nothing. When no
// id is left, there is no directive at all.
test('each block with gaps is marked once', () => {
  expect(gapDirectives({ gaps: [{ blockId: 'b' }, { blockId: 'a' }, { blockId: 'b' }, {}] })).toEqual([
    marks('gap', 'ba'),
  ])
  expect(gapDirectives({ gaps: [{}] })).toEqual([])
})
