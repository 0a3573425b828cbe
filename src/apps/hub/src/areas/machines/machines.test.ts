/*
 * Drives the machine routes of one running test hub over HTTP and a web socket, as an app would,
 * while `control` plays what happens outside the app. The hub is started once and shared, so what
 * a test changes is still there for the next one. Event tests open their socket before they act
 * and then wait for the events by kind and machine.
 */
import { once } from 'node:events'
import { WebSocket } from 'ws'
import type { HubControl } from '../../controlClient'
import { asCookie, startTestHub, type TestHub } from '../../testHub'

let hub: TestHub
let control: HubControl
let headers: Record<string, string>
beforeAll(async () => {
  hub = await startTestHub()
  control = hub.control('fleet@corvane.example')
  headers = asCookie(await control.signIn())
})
afterAll(() => hub.close())

const get = async (path: string) => JSON.parse((await hub.ask(path, { headers })).text)
/**
 * The `!` is a promise to the type checker alone: an unknown name gives undefined, and the test
 * fails where it reads a field of it.
 */
const byName = async (name: string) => (await control.machines()).find((one) => one.name === name)!

/** Listens to the machine events of the account; `until` waits for one of a kind. */
async function watch() {
  const socket = new WebSocket(`${hub.url.replace('http', 'ws')}/api/nodes/watch`, { headers })
  const seen: { kind: string; deviceId: string }[] = []
  // Attached before the wait for `open`, so a message that comes right after the connection is not
  // lost.
  socket.on('message', (data) => seen.push(JSON.parse(String(data))))
  await once(socket, 'open')
  return {
    socket,
    // Looks through what has already come before it waits, so an event that arrived during an
    // earlier request counts too. Without a match it waits on until the test times out.
    until: async (kind: string, deviceId: string) => {
      while (!seen.some((one) => one.kind === kind && one.deviceId === deviceId))
        await once(socket, 'message')
    },
  }
}

test('work that was left for a sleeping machine is done when it wakes', async () => {
  const { id } = await byName('atelier-mini')
  // Must come before the wake call, as events sent earlier would not reach this socket.
  const { socket, until } = await watch()
  const task = { method: 'POST', path: '/runs', body: '{"prompt":"test"}', note: 'Run the tests' }
  const queued = await hub.ask(`/api/nodes/${id}/tasks`, { headers, body: task })
  expect(JSON.parse(queued.text)).toMatchObject({
    delivered: false,
    task: { status: 'queued', note: 'Run the tests' },
  })

  const woken = await hub.ask(`/api/nodes/${id}/wake`, { method: 'POST', headers })
  expect(JSON.parse(woken.text).status).toBe('magic_packet_sent')
  // The answer to the wake call only says that waking has begun. These two waits hold the test
  // until the machine is up and its queue is worked off.
  await until('device.online', id)
  await until('task.done', id)
  expect((await get(`/api/nodes/${id}/tasks`)).tasks).toMatchObject([{ status: 'done' }])
  socket.close()
})

test('a machine that nobody can reach is not woken', async () => {
  const wake = async (id: string) => {
    const answer = await hub.ask(`/api/nodes/${id}/wake`, { method: 'POST', headers })
    return JSON.parse(answer.text).error
  }
  const sleeper = await byName('atelier-mini')
  const here = (await control.machines())[0]!
  // The earlier test may have left this machine awake, and waking it would then answer
  // `already_online` instead of an error.
  await control.patchMachine(sleeper.id, { presence: 'asleep' })
  await control.patchMachine(here.id, { presence: 'offline' })
  expect(await wake(sleeper.id)).toBe('wake_no_peer')
  // This one fails a step earlier: the route asks whether a machine is wakeable before it looks
  // for a neighbour.
  expect(await wake(here.id)).toBe('wake_no_mac')
  // The hub is shared, so the machine is put back on the air for the tests that follow.
  await control.patchMachine(here.id, { presence: 'online' })
})

test('a new machine joins with its code once, and waits for a yes', async () => {
  const offer = JSON.parse((await hub.ask('/api/nodes/pair', { method: 'POST', headers })).text)
  const machine = { name: 'attic-box', os: 'Linux', arch: 'x86_64' }
  const { id } = await control.dialIn(offer.pairCode, machine)
  // The first use deleted the code, so the same call now meets the 404 of an unknown one.
  await expect(control.dialIn(offer.pairCode, machine)).rejects.toThrow('404')
  const listed = async () => (await get('/api/nodes')).devices.find((one: { id: string }) => one.id === id)
  expect(await listed()).toMatchObject({ name: 'attic-box', status: 'pending', online: true })
  await hub.ask(`/api/nodes/${id}/approve`, { method: 'POST', headers })
  expect((await hub.ask(`/api/nodes/${id}/proxy/healthz`, { headers })).status).toBe(200)
  expect(await listed()).toMatchObject({ status: 'approved' })
})

test('the preferred machine must be one of the space', async () => {
  const { id } = await byName('atelier-mini')
  const prefer = (preferredNodeId: string) =>
    hub.ask('/api/nodes/settings', { method: 'PUT', headers, body: { preferredNodeId } })
  expect((await prefer(id)).status).toBe(200)
  // The refused id must leave the earlier choice alone, which the next line checks.
  expect(JSON.parse((await prefer('node_none')).text).error).toBe('unknown_device')
  expect(await get('/api/nodes/settings')).toEqual({ presenceHistory: true, preferredNodeId: id })
})
