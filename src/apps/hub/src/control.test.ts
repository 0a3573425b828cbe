/*
 * Checks over real HTTP and WebSocket connections that the control commands change what one
 * account meets and leave the others alone. One hub serves most tests, and they stay apart by
 * signing in under different account names, each with its own world of rules, notes and recorded
 * requests. Tests that need another setup, such as no key or a runner, start a hub of their own
 * and close it again.
 */
import { WebSocket } from 'ws'
import { CONTROL_PATH } from './controlNames'
import { startRunner } from './runner/runner'
import { asCookie, CONTROL_KEY, startTestHub, type TestHub } from './testHub'

let hub: TestHub
beforeAll(async () => {
  hub = await startTestHub()
})
afterAll(() => hub.close())

/**
 * The method matters: the rules below catch the writing of notes, while `notes()` reads the same
 * path with GET and passes.
 */
const NOTES = { method: 'POST', path: '/api/admin/notes' }

/**
 * Signs the account in and returns its control beside two shortcuts, which send the session cookie
 * as the app would.
 */
async function account(name: string) {
  const control = hub.control(`${name}@corvane.example`)
  const headers = asCookie(await control.signIn())
  return {
    control,
    headers,
    write: (request: string) => hub.ask('/api/admin/notes', { headers, body: { request } }),
    notes: async () => JSON.parse((await hub.ask('/api/admin/notes?status=all', { headers })).text).notes,
  }
}

test('no command runs without the key, or when the hub has none', async () => {
  const knock = (at: TestHub, key?: string) =>
    at.ask(`${CONTROL_PATH}/machines`, {
      headers: key === undefined ? {} : { authorization: `Bearer ${key}` },
      body: { account: 'a@corvane.example' },
    })
  expect((await knock(hub, CONTROL_KEY)).status).toBe(200)
  expect((await knock(hub)).status).toBe(404)
  expect((await knock(hub, 'other')).status).toBe(404)
  const plain = await startTestHub({ controlKey: undefined })
  // An unset key must not turn into one that can be guessed, such as the empty text or the word
  // "undefined".
  for (const key of [undefined, '', 'undefined', CONTROL_KEY])
    expect((await knock(plain, key)).status).toBe(404)
  await plain.close()
})

test('a held answer waits for its release; other accounts do not', async () => {
  const [ada, ben] = [await account('ada'), await account('ben')]
  const held = await ada.control.hold(NOTES)
  let answered = false
  const answer = ada.write('hello').then((result) => {
    answered = true
    return result
  })
  // Returns once the hub has recorded the request. Without this wait, `answered` could be false
  // just because the request had not arrived yet.
  await ada.control.waitForRequests(NOTES)
  expect((await ben.write('hi')).status).toBe(200)
  expect(answered).toBe(false)
  // A held request is still carried out, so its note exists before the answer is let go.
  expect(await ada.notes()).toHaveLength(1)
  await held.release()
  expect((await answer).status).toBe(200)
})

test('a refusal is counted, and carries nothing out', async () => {
  const { control, write, notes } = await account('refused')
  await control.refuse(NOTES, { status: 429, body: { error: 'rate_limited' } }, { times: 1 })
  expect(await write('one')).toMatchObject({ status: 429, text: '{"error":"rate_limited"}' })
  expect((await write('two')).status).toBe(200)
  expect(await notes()).toMatchObject([{ request: 'two' }])
  const seen = await control.requests(NOTES)
  // The refused request is recorded as well, with the status that the rule gave it.
  expect(seen.map(({ body, status }) => [body, status])).toEqual([
    ['{"request":"one"}', 429],
    ['{"request":"two"}', 200],
  ])
})

test('an answer can get lost after the hub did the work', async () => {
  const { control, write, notes } = await account('lost')
  // `carryOut` makes the hub run the handler before it breaks the connection, so the client sees a
  // failure although the note was stored.
  await control.cut(NOTES, { carryOut: true, times: 1 })
  await expect(write('sent')).rejects.toThrow()
  expect(await notes()).toMatchObject([{ request: 'sent' }])
})

test('what a signed-out browser does counts for the account in its cookie', async () => {
  const control = hub.control('visitor@corvane.example')
  await control.refuse({ path: '/api/auth/providers' }, { status: 503 })
  const visit = async (headers = {}) => (await hub.ask('/api/auth/providers', { headers })).status
  // `cookies()` runs a command first, which makes the world known to the hub. The next visit has
  // no cookie, so the rule does not touch it.
  expect(await visit(asCookie(await control.cookies()))).toBe(503)
  expect(await visit()).toBe(200)
})

test('sockets drop as when the network goes', async () => {
  const { control, headers } = await account('sockets')
  const socket = new WebSocket(`${hub.url.replace('http', 'ws')}/api/nodes/watch`, { headers })
  await new Promise((resolve) => socket.on('open', resolve))
  // Listens before the drop, so that the close event cannot be missed.
  const closed = new Promise((resolve) => socket.on('close', resolve))
  expect(await control.dropSockets('/api/nodes/*')).toBe(1)
  // 1006 is what a WebSocket client reports when the connection ends without a close frame.
  expect(await closed).toBe(1006)
})

test('a reset account starts afresh', async () => {
  const { control, write, headers } = await account('reset')
  await write('old')
  await control.reset()
  // The old cookie no longer counts, and signing in again under the same name finds no notes.
  expect((await hub.ask('/api/nodes', { headers })).status).toBe(401)
  expect(await (await account('reset')).notes()).toEqual([])
})

test("a command of a runner's area reaches that one machine", async () => {
  const real = await startTestHub({ startRunner: () => startRunner({ workspaces: [] }) })
  try {
    const control = real.control('gates@corvane.example')
    const headers = asCookie(await control.signIn())
    const { id } = (await control.machines())[0]!
    const gate = await control.on(id).raiseGate({ id: 'deploy', subject: 'Deploy the shop' })
    const { text } = await real.ask(`/api/nodes/${id}/proxy/approvals`, { headers })
    expect(JSON.parse(text)).toContainEqual(gate)
    // An unknown machine gives a 404, and the client puts that status into the message of the
    // error it throws.
    await expect(control.on('node_none').raiseGate(gate)).rejects.toThrow('404')
  } finally {
    await real.close()
  }
})
