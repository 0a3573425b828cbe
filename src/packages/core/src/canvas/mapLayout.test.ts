/*
 * Checks how an import map turns into placed cards, drawn edges and coloured groups, and how
 * package groups are formed by a lens and changed by hand. Small builders supply nodes, groups and
 * edges, and the cases compare exact corners, so a changed card size, gap or growth factor shifts
 * the expected numbers.
 */
import { cardSize, GUTTER, intersects } from './geometry'
import type { ImportMapEdge, ImportMapNode } from './importMap'
import { applyGroupEdits, lensGroups } from './lenses'
import { importMapToCanvas } from './mapLayout'

const pkg = (id: string, more: Partial<ImportMapNode> = {}): ImportMapNode => ({
  id,
  level: 'pkg',
  path: id,
  status: 'pure',
  why: 'so',
  ...more,
})
const packages = (count: number) => Array.from({ length: count }, (_, n) => pkg(`p${n}`))
const group = (name: string, ...paths: string[]) => ({ name, does: '', packages: paths })
const edge = (from: string, to: string, kind: ImportMapEdge['kind'] = 'uses') => ({ from, to, kind })

// A package card is 268 by 320 with a gutter of 24, so the first ring has radius 344: the card
// above lies at y 90 and the middle one at 434. Neighbouring clusters start 268 + 120 = 388 apart,
// and a second row starts at 90 + 320 + 150 = 560.
test.each([
  ['one card lies at the origin', packages(1), [], '60,90'],
  ['the first of three is in the middle', packages(3), [], '60,434 60,90 60,778'],
  ['ties go by code units', [pkg('a'), pkg('B')], [], '60,90 60,434'],
  ['two groups stand side by side', packages(2), [group('A', 'p0'), group('B', 'p1')], '60,90 448,90'],
  ['a single cluster is placed in rings', packages(2), [group('A', 'p0', 'p1')], '60,434 60,90'],
  ['a full row breaks', packages(3), [group('A', 'p0'), group('B', 'p1')], '60,90 448,90 60,560'],
])('%s', (_, nodes, groups, corners) => {
  const { blocks } = importMapToCanvas({ nodes }, groups)
  expect(blocks.map(({ x, y }) => `${x},${y}`).join(' ')).toBe(corners)
})

// The seven cards around the middle one fill the first ring, and they clear each other after the
// cell has grown three times, from 344 to 510.
test('rings widen just until no cards touch', () => {
  const [middle, above] = importMapToCanvas({ nodes: packages(8) }).blocks
  expect(middle!.y - above!.y).toBe(Math.round(344 * 1.14 ** 3))
  const rects = importMapToCanvas({ nodes: packages(150) }).blocks.map((one) => ({
    ...one,
    ...cardSize(one.type),
  }))
  // Corners are rounded to whole numbers, which can shave a gap by up to one unit, hence GUTTER -
  // 1.
  expect(rects.filter((a) => rects.some((b) => a !== b && intersects(a, b, GUTTER - 1)))).toEqual([])
})

test('groups keep their position in the id, share no member, and grey ones use up no colour', () => {
  // The first group has no known package and vanishes, yet the ids of the others still count from
  // its position.
  const given = [group('Gone', 'nowhere'), group('Shared', 'p0'), group('Till', 'p0', 'p1')]
  expect(importMapToCanvas({ nodes: packages(2) }, given).groups).toEqual([
    { id: 'grp-import-1', title: 'Shared', color: 'slate', members: ['p0'] },
    { id: 'grp-import-2', title: 'Till', color: 'green', members: ['p1'] },
  ])
})

test.each<[Partial<ImportMapNode>, object]>([
  [{ path: '.' }, { type: 'canvas', title: 'b', unexpanded: true }],
  [{ path: '' }, { title: 'a/b' }],
  [
    { level: 'sym', status: 'effect', nonDet: true, name: 'roll', lang: 'go' },
    { type: 'ai', title: 'roll', def: 'roll', sig: 'roll · go', file: 'a/b' },
  ],
  [
    { level: 'sym', status: 'unmapped' },
    { type: 'block', title: 'a/b', sig: '' },
  ],
  [{ doors: ['fs', 'net'], proposeGaps: 2 }, { doc: 'so\ndoors: fs, net\n⚠ propose: 2 gaps' }],
])('the node %j becomes the card %j', (node, card) => {
  expect(importMapToCanvas({ nodes: [pkg('a/b', node)] }).blocks).toMatchObject([card])
})

test('only uses on one plane are drawn and weighed, and the last container holds', () => {
  const uses = [edge('p0', 'p3'), edge('p1', 'p3'), edge('p2', 'p3'), edge('p0', 'p1')]
  // The use from p4 crosses planes, the target gone has no card, and p4 has two containers, of
  // which p2 comes last.
  const edges = [
    ...uses,
    edge('p4', 'p1'),
    edge('p1', 'gone'),
    edge('p0', 'p4', 'contains'),
    edge('p2', 'p4', 'contains'),
  ]
  const layout = importMapToCanvas({ nodes: packages(5), edges })
  // With three users p3 is the most used and weighs 1, so p1 with one user gets 1 / 3, rounded to
  // 0.33.
  expect(layout.blocks.map(({ weight }) => weight)).toEqual([undefined, 0.33, undefined, 1, undefined])
  expect(layout.blocks[4]).toMatchObject({ parent: 'p2', x: 60, y: 90 })
  expect(layout.edges).toEqual(uses.map(({ from, to }) => ({ from, to })))
})

test.each([
  ['package', [{ name: 'src', does: '2 packages under src/', packages: ['src/a', 'src/b'] }]],
  [
    'blade',
    [
      { name: 'Pure', packages: ['src/b', 'lib/c', '/x', '/y'] },
      { name: 'Effect', packages: ['src/a'] },
    ],
  ],
  ['feature', []],
])('the lens %s groups the packages', (lens, groups) => {
  const nodes = [
    pkg('src/a', { status: 'effect' }),
    ...['src/b', 'lib/c', '/x', '/y'].map((id) => pkg(id)),
    pkg('lib/c.ts', { level: 'sym' }),
  ]
  expect(lensGroups({ nodes }, lens)).toMatchObject(groups)
})

test('packages placed by hand leave their groups, which go when empty', () => {
  // The name constructor is also an inherited property of a plain object, so an edit must count
  // only when it is the object's own key.
  const groups = [group('A', 'p1', 'p2', 'p3'), group('B', 'constructor')]
  expect(applyGroupEdits(groups, {})).toBe(groups)
  expect(applyGroupEdits(groups, { p2: 'N', p1: 'N', p3: null, p4: 'B' })).toEqual([
    group('B', 'constructor', 'p4'),
    { name: 'N', does: 'placed by hand', packages: ['p1', 'p2'] },
  ])
})
