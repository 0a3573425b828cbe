/*
 * Checks how needs follow from capabilities, how a lane is selected for a need, how blocks are
 * judged by where their work goes, and how a lane table is fetched. Two sample lanes serve
 * throughout, one that sends work away and one that does not. The fetch tests answer through a
 * fake peer.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { fetchLaneTable } from './laneTable'
import { type LaneNeed, type LanePreference, needs, privacyMap, select } from './placement'
import { blockOf, graphOf } from './sampleBlocks'

/**
 * The lane cloud comes first and alone has the class deep, so a choice by order, by class or by
 * privacy can be told apart.
 */
const lanes = [
  { id: 'cloud', effects: ['llm.infer'], classes: ['deep'], egress: true, where: 'far' },
  { id: 'local', effects: ['llm.infer'] },
]
const infer = { effect: 'llm.infer' }
const deep = { effect: 'llm.infer', scope: 'class:deep' }

// An empty class counts as none, so the third capability falls together with the first.
test('a block needs each effect and class once', () => {
  expect(needs({ capabilities: [infer, deep, { ...infer, scope: 'class:' }] })).toEqual([
    infer,
    { ...infer, class: 'deep' },
  ])
})

// Without a preference local wins although cloud is listed first; prefer order takes the first
// lane that covers the need. Only cloud covers deep, so denying egress leaves no lane at all.
test.each<[LaneNeed, Partial<LanePreference> | null, string | undefined, string, string]>([
  [infer, null, 'local', 'nothing leaves', 'covers this need, not selected'],
  [infer, { prefer: 'order' }, 'cloud', 'the work leaves', 'selected'],
  [{ ...infer, class: 'deep' }, null, 'cloud', 'the work leaves', 'selected'],
  [
    { ...infer, class: 'deep' },
    { denyEgress: true },
    undefined,
    'only lanes off',
    'leaves the machine and egress is denied',
  ],
  [{ effect: 'kv.read' }, null, undefined, 'no lane covers', 'does not cover this need'],
])('%j with %j goes to %s', (need, preference, lane, reason, ofCloud) => {
  const { placement, candidates } = select(need, lanes, preference)
  expect([placement.lane, placement.reason, candidates[0]?.reason]).toEqual([
    lane,
    expect.stringContaining(reason),
    ofCloud,
  ])
})

// In the first block deep has to go to cloud, which decides the status although kv.read has no
// lane. In the second infer could stay local, so the unserved need leaves it undecided. The third
// needs nothing and is local.
test('work that leaves outweighs work that has no lane', () => {
  const unserved = { effect: 'kv.read' }
  const blocks = [[deep, unserved], [infer, unserved], []].map((capabilities) =>
    blockOf('a', { capabilities }),
  )
  expect(privacyMap(graphOf(...blocks), lanes)).toMatchObject([
    { status: 'leaves', where: ['far'] },
    { status: 'undecided', where: [] },
    { status: 'local' },
  ])
})

const tableAt = (answer: FakeAnswer) =>
  fetchLaneTable({ runner: { url: 'http://m' }, fetchImpl: fakePeer(answer).transport })

// The runner calls itself x, which must not show. Without options there is no runner to ask, and
// the call is refused as such.
test('a lane table comes under the name of this runner', async () => {
  expect(await tableAt({ body: { name: 'x', prefer: 'order', lanes } })).toEqual({
    name: 'this runner',
    prefer: 'order',
    lanes,
  })
  await expect(fetchLaneTable()).rejects.toMatchObject({ absence: 'no_runner' })
})

// A body without lanes is no table, while an empty list means unconfigured. A bare 503 gets the
// standard text, and the 400 keeps its own message.
test.each<[FakeAnswer, string, string]>([
  ['offline', 'unreachable', 'Network request failed'],
  [{ body: {} }, 'unreachable', 'the runner answered something that is not a lane table'],
  [{ body: { lanes: [] } }, 'unconfigured', 'this runner has no lanes configured'],
  [{ status: 503 }, 'unconfigured', 'this runner has no lanes configured'],
  [{ status: 400, body: { error: 'lanes_unconfigured', message: 'none' } }, 'unconfigured', 'none'],
  [{ status: 404 }, 'unreachable', '404 Not Found'],
])('%j is %s', async (answer, absence, message) => {
  await expect(tableAt(answer)).rejects.toMatchObject({ name: 'LanesUnavailable', absence, message })
})
