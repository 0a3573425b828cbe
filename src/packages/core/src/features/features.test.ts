/*
 * Follows features from the runner's answers to the canvas: the requests and fallbacks of the two
 * clients, the sorting into domains, and the frames that small features share. The clients talk to
 * a fake peer, which gives its answers in turn; the grouping tests build their trees by hand and
 * need no peer.
 */
import { fakePeer } from '../fakePeer'
import { regroupByDomain } from './domains'
import { featureTreeToCanvas } from './featureCanvas'
import { featureSource } from './featureSource'
import type { Feature } from './featureTree'
import { projectMapSource } from './inventory'

const feature = (id: string, members: string[] = [], more?: Partial<Feature>): Feature => ({
  id,
  name: id,
  members,
  source: 'inferred',
  ...more,
})
const treeOf = (...features: Feature[]) => ({ version: 1, features })
const IDLE = { phase: 'idle', parts: 0, named: 0 }

// Each row holds the request without its workspace prefix, the call, the result for an empty
// answer, and the body sent, if there is one.
test.each<[string, (source: ReturnType<typeof featureSource>) => Promise<unknown>, object, object?]>([
  ['GET /features', (s) => s.features('w'), treeOf()],
  ['POST /features', (s) => s.buildFeatures('w'), treeOf()],
  ['POST /features?name=0', (s) => s.surveyFeatures('w'), treeOf()],
  ['POST /features/index', (s) => s.startIndex('w'), IDLE],
  ['GET /features/index', (s) => s.indexStatus('w'), IDLE],
  ['GET /features/drift', (s) => s.featureDrift('w'), []],
  ['POST /features/declare', (s) => s.declareFeature('w', { name: 'n' }), treeOf(), { name: 'n' }],
  ['DELETE /features/declare', (s) => s.undeclareFeature('w', 'f'), treeOf(), { id: 'f' }],
])('%s', async (...[line, call, result, body]) => {
  // The first call gets an empty object, and the second a 404 without a message.
  const peer = fakePeer({ body: {} }, { status: 404 })
  const source = featureSource('', '', peer.transport)
  expect(await call(source)).toEqual(result)
  expect([peer.sent[0]?.line.replace('/workspaces/w', ''), peer.sent[0]?.body]).toEqual([line, body])
  // The index rows hold the very object `IDLE`, so identity tells them apart: their calls swallow
  // the 404, and the others reject with it.
  expect(await call(source).catch(({ message }) => message)).toEqual(
    result === IDLE ? IDLE : 'runner 404 Not Found',
  )
})

test('features get their members at every depth', async () => {
  const { transport } = fakePeer({ body: { features: [{ id: 'a', children: [{ id: 'b' }] }] } })
  expect((await featureSource('', '', transport).features('w')).features).toMatchObject([
    { members: [], children: [{ members: [] }] },
  ])
})

test('an inventory is completed, and one that counts no files is empty', async () => {
  // The second answer has a root but no file count, so the whole answer is dropped and its root
  // reads as empty.
  const peer = fakePeer({ body: { files: 2, root: 'r' } }, { body: { root: 'r' } })
  const { inventory } = projectMapSource('', '', peer.transport)
  expect(await inventory('w', { drift: true, fresh: true })).toMatchObject({
    files: 2,
    root: 'r',
    langs: [],
    parts: { top: 0 },
  })
  expect(await inventory('w')).toMatchObject({ files: 0, root: '' })
  expect(peer.sent[0]?.line).toBe('GET /workspaces/w/map/inventory?fresh=1&drift=1')
})

test('a feature falls in the first domain with a whole keyword', () => {
  const outward = ['net']
  // "agentsmith" has no border after "agent" and stays unsorted. "Term view" also matches "canvas"
  // by its file, but the terminal domain stands before the table domain in the list. The
  // underscore in "agent_tools" counts as a border.
  const tree = treeOf(
    feature('agentsmith'),
    feature('Term view', ['src/canvas/a']),
    feature('agent_tools', [], { outward }),
    feature('x', ['llm/a'], { outward }),
  )
  // Both features in the brain domain reach "net", which is listed once.
  expect(regroupByDomain(tree).features).toMatchObject([
    { id: 'd-brain', members: ['llm/a'], outward, children: [{ id: 'agent_tools' }, { id: 'x' }] },
    { id: 'd-terminal' },
    { id: 'd-other' },
  ])
})

test('small features share the frame of their folder, and a declared one keeps its group', () => {
  const tree = {
    ...treeOf(
      feature('x', ['app/a/x'], { outward: ['net'] }),
      feature('y', ['app/a/y']),
      feature('z', ['app/b/z']),
      feature('d', [], { source: 'declared', children: [feature('e')] }),
    ),
    links: [
      { from: 'x', to: 'd', kind: 'uses' },
      { from: 'x', to: 'gone', kind: 'uses' },
    ],
  }
  // At depth 2, x and y both lie in "app/a" and make a frame of two cards; z is alone in "app/b",
  // and one card makes no frame.
  const { blocks, edges, groups } = featureTreeToCanvas(tree)
  expect(blocks.slice(0, 2)).toMatchObject([
    { type: 'integration', weight: 1 },
    { id: 'x/app/a/x', title: 'x', parent: 'x' },
  ])
  // The link to "d" stays although "d" is a group and not a card; nothing is drawn for "gone".
  expect(edges).toEqual([tree.links[0]])
  expect(groups).toEqual([
    { id: 'd', title: 'd', color: 'green', members: ['e'] },
    { id: 'area:app/a', title: 'app/a', color: 'violet', members: ['x', 'y'] },
  ])
  expect(featureTreeToCanvas(tree, { foldSmall: false }).groups).toHaveLength(4)
})

// Each letter is the folder of one feature, so the length of the string is the number of cards in
// "s/t". 14 cards fit in one frame. 15 are split by subfolder if at least two of those hold two
// cards or more: 7 and 8 split, 14 and 1 do not. In the second row, the single cards of c and d go
// back to "s/t" and make a frame of 2.
test.each([
  ['aaaaaaabbbbbbbb', ['s/t/b 8', 's/t/a 7']],
  ['aaaaaaabbbbbbbcd', ['s/t/a 7', 's/t/b 7', 's/t 2']],
  ['aaaaaaabbbbbbb', ['s/t 14']],
  ['aaaaaaaaaaaaaab', ['s/t 15']],
])('a crowded area is split only into real frames: %s', (folders, frames) => {
  const tree = treeOf(...[...folders].map((folder, n) => feature(`f${n}`, [`s/t/${folder}/${n}`])))
  expect(featureTreeToCanvas(tree).groups.map(({ title, members }) => `${title} ${members.length}`)).toEqual(
    frames,
  )
})
