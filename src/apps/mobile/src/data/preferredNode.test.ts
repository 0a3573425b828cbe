/*
 * Checks how the hub's preferred machine and the person's own choice settle which machine is
 * selected, above all when requests, choices and a change of person overlap. start() loads the
 * modules afresh and gives them a hub whose value the tests can read and change. The device's
 * storage is a map that outlives start(), so a test can fill it beforehand as if by an earlier
 * run. Tests hold a read or a request open to place a choice right in the middle of it.
 */
import type { NodeRecord, NodeSettings } from '@corvane/core/machines/nodes'
import type { DataPort } from './port/dataPort'

/**
 * Jest lifts jest.mock above the other code and lets its factory use outside variables only if
 * their names begin with "mock".
 */
const mockStored = new Map<string, string>()
/**
 * Each read waits for this promise, so a test can replace it with an open one to delay the
 * storage.
 */
let mockRead: Promise<void> = Promise.resolve()
jest.mock('../platform/storage/secureStore', () => ({
  secureStore: {
    read: async (key: string) => {
      await mockRead
      return mockStored.get(key) ?? null
    },
    write: async (key: string, value: string) => void mockStored.set(key, value),
  },
}))
jest.mock('../platform/deviceHttp', () => ({}))

const SEEN_KEY = 'corvane.nodes.preferredSeen'
const node = (id: string, fields: Partial<NodeRecord> = {}): NodeRecord => ({
  id,
  createdAt: 0,
  online: false,
  ...fields,
})
const nodes = [node('a'), node('b')]
/**
 * A timer fires only after the promise callbacks that are ready have run, so steps started without
 * await get done first.
 */
const settle = () => new Promise((done) => setTimeout(done, 0))

/** The modules as they are after a start of the app, with a hub that keeps its settings. */
function start(preferredNodeId = '') {
  // Selection, port and owner live in module variables. The modules must be required after this
  // reset, so that they share one fresh set; a plain import at the top would hold another store.
  jest.resetModules()
  const { useNodeStore } = require('./nodeStore') as typeof import('./nodeStore')
  const { changeOwner } = require('../session/ownerScope') as typeof import('../session/ownerScope')
  const { getDataPort, setDataPort } = require('./port/currentPort') as typeof import('./port/currentPort')
  const hub = {
    value: preferredNodeId,
    settings: jest.fn(async (): Promise<Partial<NodeSettings>> => ({ preferredNodeId: hub.value })),
    setSettings: jest.fn(async (changes: Partial<NodeSettings>) => {
      // A change that names no machine leaves the value as it is.
      hub.value = changes.preferredNodeId ?? hub.value
      return changes
    }),
  }
  const port: DataPort = { ...getDataPort(), nodes: { ...getDataPort().nodes, ...hub } }
  setDataPort(port)
  return {
    ...(require('./preferredNode') as typeof import('./preferredNode')),
    hub,
    nextPerson: () => changeOwner({ email: 'boris@example.com', orgId: null }),
    select: useNodeStore.getState().select,
    selected: () => useNodeStore.getState().selectedNodeId,
  }
}

beforeEach(() => {
  mockStored.clear()
  mockRead = Promise.resolve()
})

// With 'a' seen and 'b' on the hub, 'b' is new: it is selected and remembered as seen.
test('follows the hub once each time its preference changes', async () => {
  mockStored.set(SEEN_KEY, 'a')
  const app = start('b')
  expect(await app.adoptHubPreference(nodes)).toBe('b')
  expect(app.selected()).toBe('b')
  expect(mockStored.get(SEEN_KEY)).toBe('b')

  // The hub still says 'b', which has been seen, so the person's 'a' stays.
  app.select('a')
  expect(await app.adoptHubPreference(nodes)).toBeNull()
  // The hub goes to 'a' and back. The step over 'a' has to be remembered, or the second 'b' would
  // look like old news.
  app.hub.value = 'a'
  await app.adoptHubPreference(nodes)
  app.hub.value = 'b'
  await app.adoptHubPreference(nodes)
  expect(app.selected()).toBe('b')
})

// A machine that still waits is marked as seen without being adopted, whereas blanks count as no
// preference and leave 'a' as the seen one.
test.each([
  ['a machine that waits for approval', 'b', [node('a'), node('b', { status: 'pending' })], 'b'],
  ['nothing but blanks', '  ', nodes, 'a'],
])('adopts nothing when the hub names %s', (_, hub, list, seen) => {
  expect(start().decidePreferred(hub, 'a', list)).toEqual({ seen, adopt: null })
})

test('does not ask the hub about an empty list', async () => {
  const app = start('b')
  expect(await app.adoptHubPreference([])).toBeNull()
  expect(app.hub.settings).not.toHaveBeenCalled()
})

// The preferred id is 'c' throughout. A preferred machine that is let in wins even while asleep;
// next comes another that is let in, then one on the air, then the first of the list.
test.each([
  ['the preferred one', [node('a', { online: true }), node('c')], 'c'],
  [
    'one that sleeps, and not one that waits to be let in or was revoked',
    [node('b', { online: true, status: 'pending' }), node('c', { status: 'revoked' }), node('a')],
    'a',
  ],
  [
    'one that is let in, and not one that waits for it',
    [node('a', { online: true, status: 'pending' }), node('b', { online: true })],
    'b',
  ],
  [
    'one on the air when none is let in',
    [node('a', { status: 'revoked' }), node('b', { online: true, status: 'pending' })],
    'b',
  ],
  ['the first one when none is on the air', nodes, 'a'],
  ['none of none', [], undefined],
])('falls back to %s', (_, list, id) => {
  expect(start().fallbackNode(list, 'c')?.id).toBe(id)
})

test('a choice made while the stored one is still being read wins', async () => {
  mockStored.set(SEEN_KEY, 'a')
  let finish = () => {}
  mockRead = new Promise((done) => {
    finish = done
  })
  const app = start()
  const loaded = app.loadSeenPreference()
  // The read is still open here and will bring 'a'. That late value must replace neither the
  // choice in memory nor the one written to storage.
  app.chooseNode('b')
  finish()
  expect(await loaded).toBe('b')
  await settle()
  expect(mockStored.get(SEEN_KEY)).toBe('b')
  expect(app.hub.value).toBe('b')
})

test('choosing none only clears the selection', async () => {
  const app = start('a')
  app.select('a')
  app.chooseNode(null)
  await settle()
  expect(app.selected()).toBeNull()
  expect(app.hub.setSettings).not.toHaveBeenCalled()
})

test('the answer from before a choice does not undo it', async () => {
  const app = start('a')
  const asked = app.adoptHubPreference(nodes)
  await app.loadSeenPreference()
  // The adoption began while the hub's 'a' was new, and the choice falls in before it ends, so its
  // result is out of date.
  app.chooseNode('b')
  await asked
  expect(app.selected()).toBe('b')
  await settle()
  await app.adoptHubPreference(nodes)
  expect(app.selected()).toBe('b')
})

test('a choice that the hub never heard of stands until the hub changes its mind', async () => {
  const app = start('a')
  await app.adoptHubPreference(nodes)
  // Refused before the hub stores anything, so its value remains 'a'. Hearing that same 'a' again
  // is no change of mind and must not take 'b' away.
  app.hub.setSettings.mockRejectedValueOnce(new TypeError('Network request failed'))
  app.chooseNode('b')
  await settle()
  await app.adoptHubPreference(nodes)
  expect(app.selected()).toBe('b')
})

test('of two quick choices the later one reaches the hub last', async () => {
  const app = start()
  app.chooseNode('a')
  app.chooseNode('b')
  await settle()
  // Were the two sent side by side, 'a' could arrive last and become the preference.
  expect(app.hub.value).toBe('b')
})

test('the machines of one person do not use up the preference of the next', async () => {
  const app = start('b')
  // 'b' is not among these machines, so it cannot be selected. If it were still marked as seen
  // after the change of person, the next one would get null below.
  const asked = app.adoptHubPreference([node('other')])
  app.nextPerson()
  await asked
  expect(await app.adoptHubPreference(nodes)).toBe('b')
})

test('the old value that the hub gives while it is being told of a choice is not adopted', async () => {
  const app = start('a')
  let arrive = () => {}
  // The request stays open and the hub's value stays 'a', as in the moment before a new choice
  // arrives.
  app.hub.setSettings.mockReturnValueOnce(new Promise((done) => (arrive = () => done({}))))
  app.chooseNode('b')
  await settle()
  expect(await app.adoptHubPreference(nodes)).toBeNull()
  expect(app.selected()).toBe('b')
  // Lets the open request end, so that nothing is left waiting after the test.
  arrive()
})

test('a choice that still waits is not sent for the next person', async () => {
  const app = start()
  app.chooseNode('a')
  // The person changes before the choice has been sent. Sent later, it would land in the settings
  // of somebody who never made it.
  app.nextPerson()
  await settle()
  expect(app.hub.setSettings).not.toHaveBeenCalled()
})
