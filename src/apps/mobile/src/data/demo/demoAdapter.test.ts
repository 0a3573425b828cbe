/*
 * Checks the demo adapter as a screen would use it, through its port. What matters is how long
 * changes last: machines, settings and reviews belong to one adapter, while queued tasks are kept
 * by the module and are seen by the next adapter too. Refusals are compared by code and status,
 * since those are what callers can act on.
 */
import { createFixtureAdapter } from './demoAdapter'

/**
 * The empty method makes queueTask fall back to POST, which the first task below relies on.
 */
const task = { method: '', path: '/runs', body: '{}', note: '' }

test('a forgotten demo machine is gone until the next demo adapter', async () => {
  const { nodes } = createFixtureAdapter()
  expect((await nodes.list()).devices).toMatchObject([{ id: 'demo-node', online: true }])
  await nodes.forget('demo-node')
  expect((await nodes.list()).devices).toEqual([])

  const message = 'demo machine is not paired'
  await expect(nodes.health('demo-node')).rejects.toMatchObject({
    code: 'node_offline',
    status: 503,
    message,
  })
  await expect(nodes.lanes('demo-node')).rejects.toMatchObject({ code: 'node_offline', status: 503 })
  await expect(nodes.presence('demo-node')).rejects.toMatchObject({ code: 'device_not_found', status: 404 })
  await expect(nodes.wake('demo-node')).rejects.toMatchObject({ code: 'wake_no_peer', status: 409 })

  expect((await createFixtureAdapter().nodes.list()).devices).toHaveLength(1)
})

test('only a listed machine, or none, can be the preferred one', async () => {
  const { nodes } = createFixtureAdapter()
  await nodes.setSettings({ preferredNodeId: 'demo-node' })
  await expect(nodes.setSettings({ preferredNodeId: 'other' })).rejects.toThrow(
    'HTTP 400 for /api/nodes/settings: {"error":"unknown_device"}',
  )
  expect(await nodes.settings()).toEqual({ presenceHistory: false, preferredNodeId: 'demo-node' })
  // The empty string means no preferred machine, so it is not looked up in the list.
  expect(await nodes.setSettings({ preferredNodeId: '' })).toMatchObject({ preferredNodeId: '' })
})

// The ids count on from the tasks already in the module, so 'task-1' holds as long as no earlier
// test in here queues one.
test('tasks outlive the adapter, and a dropped one is told as a new record', async () => {
  const first = createFixtureAdapter().nodes
  await first.queueTask('demo-node', task)
  await first.queueTask('demo-node', { ...task, method: 'DELETE' })
  const before = await first.tasks('demo-node')
  const { nodes } = createFixtureAdapter()
  await nodes.dropTask('demo-node', 'task-1')
  expect(await nodes.tasks('any')).toMatchObject([
    { id: 'task-1', method: 'POST', status: 'cancelled' },
    { id: 'task-2', method: 'DELETE', status: 'queued' },
  ])
  // `before` was read ahead of the drop; it still says queued because the drop replaces the record
  // and does not change it.
  expect(before[0]?.status).toBe('queued')
})

test('a verdict takes the review off the list and can be given again', async () => {
  const { reviews } = createFixtureAdapter()
  expect(await reviews.list()).toHaveLength(1)
  await reviews.approve('1282', 'ada')
  expect(await reviews.list()).toEqual([])
  // The review left the list with the first verdict. The second one works because the answer is
  // built from the arguments alone.
  expect(await reviews.reject('1282', 'too dear')).toMatchObject({
    id: 'rev-1282',
    decision: 'rejected',
    reason: 'too dear',
  })
})

test('the reply comes word by word', async () => {
  const events = []
  for await (const event of createFixtureAdapter().chat.stream({ messages: [] })) events.push(event)
  // Nineteen words and the closing event.
  expect(events).toHaveLength(20)
  expect(events[0]).toEqual({ type: 'text', delta: 'Done, ' })
  expect(events.at(-1)).toEqual({ type: 'done' })
})

test('the pairing offer is an install line for its code', async () => {
  const { pairCode, installCommand } = await createFixtureAdapter().nodes.pair()
  expect(pairCode).toMatch(/^[0-9a-f]{64}\./)
  // The \1 demands that the address of the script and the one after --control are the same.
  expect(installCommand).toMatch(
    /^curl -fsSL '(https:\S+)\/install\/node' \| sh -s -- --control '\1' --pair '\S+'$/,
  )
  expect(installCommand).toContain(`--pair '${pairCode}'`)
})
