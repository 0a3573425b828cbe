/*
 * Tests the walk from two sides: prompts and graphs for the units of an import map, and generation
 * from packets of dependent blocks. The generation tests run the real packet, cache and service
 * code over a fake source and model, so errors and cache hits come out of the whole path. Small
 * builders supply units, blocks and a three-block chain.
 */
import type { ImportMapNode } from '../canvas/importMap'
import { CONTEXT_LIMITS, type ContextBlock, contextPacket } from './contextPacket'
import { createRlmContainer, memoryRlmCache, type RlmRequest } from './generation'
import { buildWalkInstruction, indexMap, neighbourhood, nodeContract } from './mapWalk'
import { fmtTokens, levelStats, slugFor } from './walkBudget'
import { assembleGraph, namespaceFlow, unknownFields } from './walkGraphs'

const unit = (id: string, more?: Partial<ImportMapNode>): ImportMapNode => ({
  id,
  level: 'sym',
  path: 'a.js',
  name: id,
  status: 'pure',
  why: 'no doors',
  ...more,
})

test('a contract names eight of each kind, and the prompt says what becomes of the children', () => {
  // Nine doors, one above the cap, show that the ninth is dropped.
  const top = unit('top', { level: 'pkg', name: '', path: 'till', lang: 'js', doors: [...'123456789'] })
  const children = [...'abcdefghijk'].map((id) => unit(id))
  // `unlisted` has an edge but no node, so the contract counts eleven children and says "+3 more",
  // not "+4".
  const edges = [
    ...[...children, unit('unlisted')].map(({ id }) => ({ from: 'top', to: id, kind: 'contains' })),
    { from: 'a', to: 'top', kind: 'calls' },
  ]
  const contract = nodeContract(top, neighbourhood(indexMap({ nodes: [top, ...children], edges }), 'top'))
  expect(contract.split('\n')).toEqual([
    'unit: pkg till (js)',
    'blade: pure — no doors',
    'doors: 1, 2, 3, 4, 5, 6, 7, 8',
    expect.stringMatching(/^contains: a\.js#a \[pure\], .*#h \[pure\], \+3 more \(not sent\)$/),
    'used by: a.js#a [pure]',
  ])
  const lastLine = (childrenCount: number, atDepthCap: boolean) =>
    buildWalkInstruction(top, 'contract', { depth: 0, childrenCount, atDepthCap }).split('\n').at(-1)
  expect(lastLine(0, true)).toBe('contract')
  expect(lastLine(2, true)).toMatch(/^This walk stops .* the 2 contained/)
  expect(lastLine(2, false)).toMatch(/^The 2 contained .* at depth 1 /)
})

test('flows are put under their slug and joined without touching what was given', () => {
  const refs = [
    { kind: 'uses', to: 'b' },
    { kind: 'uses', to: 'other/x' },
  ]
  // The given root names no block, so the first block becomes the root. The ref to `b`, a block of
  // this flow, gets the slug in front, while `other/x` points outside and stays as it is.
  const child = namespaceFlow({ root: 'nowhere', blocks: [{ id: 'a', refs }, { id: 'b' }] }, 'pkg/a')!
  expect(child).toMatchObject({ id: 'pkg/a-rlm', root: 'pkg/a/a' })
  expect(child.blocks[0]!.refs.map(({ to }) => to)).toEqual(['pkg/a/b', 'other/x'])
  expect(namespaceFlow({ blocks: [] }, 's')).toBeNull()

  const whole = { id: 'g', node: unit('top'), slug: 'pkg' }
  expect(assembleGraph(whole)).toBeNull()
  expect(assembleGraph({ ...whole, children: [child] })?.root).toBe('pkg/self')
  const own = namespaceFlow({ root: 'm', blocks: [{ id: 'm' }] }, 'pkg')!
  // The same child is passed twice, yet one `contains` ref is expected. The last check shows that
  // this ref went onto a copy and not into `own`.
  expect(assembleGraph({ ...whole, own, children: [child, child] })?.blocks[0]?.refs).toEqual([
    { kind: 'contains', to: 'pkg/a/a' },
  ])
  expect(own.blocks[0]!.refs).toEqual([])
})

test.each([
  [{ id: 'g', note: 1 }, 'unknown field "note" on the graph'],
  [{ blocks: [7, { id: 'a' }, { colour: 1 }] }, 'unknown field "colour" on block "?"'],
  [{ blocks: [{ id: 'a', hash: '' }] }, null],
])('of the graph %j is said: %s', (graph, said) => expect(unknownFields(graph)).toBe(said))

test('a walk is summed up by level', () => {
  const steps = [
    { depth: 1, tokens: 1000 },
    { depth: 0, tokens: 5 },
    { depth: 1, tokens: 234 },
  ]
  // Levels come out by depth although the steps arrive as 1, 0, 1. Depth 1 adds up to 1000 + 234 =
  // 1234, printed as 1.2k.
  expect(levelStats(steps).map(({ nodes, tokens }) => `${nodes} ${fmtTokens(tokens)}`)).toEqual([
    '1 5',
    '2 1.2k',
  ])
  // The three Cyrillic letters and the space together become one underscore.
  expect(slugFor('docs/чай 1.md#a')).toBe('docs/_1.md#a')
})

const block = (id: string, ...dependencies: string[]) => ({ id, dependencies, decision: 'agreed' })
const sourceOf = (...blocks: ContextBlock[]) => ({ scope: 's', revision: 1, blocks })
const CHAIN = sourceOf(block('a', 'b'), block('b', 'c'), block('c'))

// Dependencies are packed first, so two blocks leave room for c and b but not for the root a. In
// the third row a is visited first and leaves c out at depth 2; then c, as a root at depth 0, is
// taken after all. In the last row c takes 48 characters, or 12 tokens, and adding b makes 100
// characters, or 25, which is over 15.
test.each([
  [['a'], { maxBlocks: 2 }, ['c', 'b'], ['a']],
  [['a'], { maxDepth: 1 }, ['b', 'a'], ['c']],
  [['c', 'a'], { maxDepth: 1 }, ['b', 'a', 'c'], []],
  [['b'], { maxInputTokens: 15 }, ['c'], ['b']],
])('a packet of %j within %j takes %j and omits %j', (roots, limits, taken, omitted) => {
  const packet = contextPacket(CHAIN, roots, { ...CONTEXT_LIMITS, ...limits })
  expect([packet.blocks.map(({ id }) => id), packet.omitted]).toEqual([taken, omitted])
})

function serviceOver(source = CHAIN, text = 'made') {
  const generate = jest.fn(async () => ({ text, inputTokens: 9, outputTokens: 2 }))
  const service = createRlmContainer({
    source: { read: () => source },
    model: { identity: 'm', generate },
    cache: memoryRlmCache(1),
    // The key is the hashed text itself, so requests that differ in any hashed part cannot
    // collide.
    hash: async (all) => all,
    tokens: (all) => all.length / 4,
  }).resolve('rlm')
  const ask = (more?: Partial<RlmRequest>) =>
    service.generate({ scope: 's', instruction: 'Write', promptRevision: '1', roots: ['a'], ...more })
  return { ask, generate }
}

test('a generation is made once, until the cache has to let it go', async () => {
  const { ask, generate } = serviceOver()
  await ask()
  expect(await ask()).toMatchObject({ text: 'made', cacheHit: true, inputTokens: 0, avoidedInputTokens: 9 })
  // The cache holds one result, so revision 2 pushes out revision 1 and the next request has to
  // generate again: three model calls for four requests.
  await ask({ promptRevision: '2' })
  expect((await ask()).cacheHit).toBe(false)
  expect(generate).toHaveBeenCalledTimes(3)
})

// The model answers with a blank text in all rows, but the other rows fail before it is asked.
// With a limit of 50 the three blocks still fit, at 152 characters or 38 tokens, and it is the
// finished prompt that goes over.
test.each([
  ['Cyclic context dependency: a', sourceOf(block('a', 'b'), block('b', 'a')), {}],
  ['Missing context block: b', sourceOf(block('a', 'b')), {}],
  ['Duplicate context block id', sourceOf(block('a'), block('a')), {}],
  ['Agree on block a before generation', sourceOf({ id: 'a' }), {}],
  ['RLM source scope mismatch', CHAIN, { scope: 'other' }],
  ['Context is incomplete', CHAIN, { roots: [] }],
  ['Invalid RLM limits', CHAIN, { limits: { ...CONTEXT_LIMITS, maxDepth: 0.5 } }],
  ['exceeds input budget', CHAIN, { limits: { ...CONTEXT_LIMITS, maxInputTokens: 50 } }],
  ['Invalid RLM model result', CHAIN, {}],
  ['left', CHAIN, { signal: AbortSignal.abort(new Error('left')) }],
])('a generation fails with "%s"', (message, source, request) =>
  expect(serviceOver(source, ' ').ask(request)).rejects.toThrow(message),
)
