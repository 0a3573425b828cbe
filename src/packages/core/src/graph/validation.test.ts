/*
 * Pins the wording and the order of the issues that block and graph validation report. Most cases
 * lay one change over a sound pure block, so each message comes from that change. The lists are
 * compared whole, which makes the order of the checks part of their contract.
 */
import { cloudflareBlocks } from './cloudflareBlocks'
import { blockOf, graphOf } from './sampleBlocks'
import { issueText, validateDef, validateGraph } from './validation'

/**
 * Switches off the laws of the pure side, whose messages would otherwise mix with those under
 * test. In the case about tests it is itself the cause of the first message.
 */
const EFFECT = { side: 'effect' }

test('the ready blocks are sound', () => {
  expect(validateGraph(graphOf(blockOf('a'), ...cloudflareBlocks))).toEqual([])
})

// Issues of the graph's own fields come first, then those of each block in turn, and the root's
// membership last. The second block "a" is reported as a duplicate before its own unknown kind.
test('the issues of a graph come in a fixed order', () => {
  expect(validateGraph(null).map(issueText)).toEqual([
    'graph: id is required',
    'graph: root is required',
    'graph: at least one block is required',
  ])
  expect(
    validateGraph({ id: 'g', root: 'x', blocks: [blockOf('a'), blockOf('a', { kind: 'odd' })] }).map(
      issueText,
    ),
  ).toEqual([
    'graph: duplicate block id "a"',
    'block a: unknown kind "odd"',
    'graph: root "x" is not among the blocks',
  ])
})

// Each row holds a change and fragments of the messages expected, in order; an empty list means
// that the block stays sound. The null capability shows that a broken entry keeps its index: "[1]"
// precedes "[0]" because all effects are checked for presence first.
test.each<[object, string[]]>([
  [{ id: null, side: 3 }, ['id is required', 'side must be "pure" or "effect", got "3"']],
  [
    { kind: 'data', category: 'x' },
    [
      'belongs to category "resource", not "x"',
      'unknown category "x"',
      'requires kind "deterministic", got "data"',
    ],
  ],
  [
    { capabilities: [{ effect: 'llm.infer', scope: 'class:' }, null] },
    [
      'declares no capabilities',
      '[1]: effect must be',
      '[0]: "llm.infer" is a non-deterministic effect',
      'a llm.* scope names',
    ],
  ],
  [{ ...EFFECT, kind: 'non-deterministic' }, ['must declare the capability']],
  [
    { ...EFFECT, kind: 'non-deterministic', capabilities: [{ effect: 'llm.infer', scope: 'class:fast' }] },
    [],
  ],
  [{ cost: { model: 'fixed' } }, ['free by law, got cost model "fixed"', 'requires the fixed surface']],
  [{ ...EFFECT, cost: { model: 'metered' } }, ['requires the metered surface']],
  [{ ...EFFECT, cost: { model: 'metered', metered: { unit: ' ' } } }, ['requires a unit']],
  [{ ...EFFECT, cost: { model: { toString: 1 } } }, ['unknown cost model']],
  [
    { inputs: [{ name: 'a', type: 't' }, { name: 'a' }, { type: 't' }] },
    [
      'inputs: duplicate port name "a"',
      'inputs "a": port type is required',
      'inputs[2]: port name is required',
    ],
  ],
  [
    {
      outputs: [
        {
          name: 'r',
          type: 't',
          fields: [{ name: 'f' }, { name: 'f', type: 't', fields: [{}] }, { type: 't' }],
        },
      ],
    },
    [
      'outputs "r".f: field type is required',
      'duplicate field name "f"',
      'outputs "r".f: flat records',
      'field name is required',
    ],
  ],
  [
    {
      ...EFFECT,
      tests: [
        { name: 't', in: {} },
        { name: 't', expect: {} },
        { in: {}, expect: {} },
      ],
    },
    ['only pure blocks', 'tests[0]: expect', 'duplicate test name "t"', 'tests[1]: in', 'tests[2]: name'],
  ],
  [
    { refs: ['uses', 'contains', 'uses', 'odd'].map((kind) => ({ kind, to: 'b' })) },
    ['duplicate uses ref to "b"', 'ref to "b" has unknown kind "odd"'],
  ],
])('a block with %j', (change, messages) => {
  // Comparing arrays also fails on an extra, missing or moved message, not only on a different
  // text.
  expect(validateDef({ ...blockOf('a'), ...change }).map(({ msg }) => msg)).toEqual(
    messages.map((words) => expect.stringContaining(words)),
  )
})
