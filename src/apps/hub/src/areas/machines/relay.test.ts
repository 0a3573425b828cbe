import { WebSocket } from 'ws'
import type { HubControl } from '../../controlClient'
import { asCookie, echoRunner, startTestHub, type TestHub } from '../../testHub'

let hub: TestHub
let control: HubControl
let headers: Record<string, string>
beforeAll(async () => {
  const runner = echoRunner()
  hub = await startTestHub({
    startRunner: () => ({
      ...runner,
      handle: async (request) => {
        if (request.path === '/slow-stream') return new Response(endless(request.signal))
        return runner.handle(request)
      },
    }),
  })
  control = hub.control('relay@corvane.example')
  headers = asCookie(await control.signIn())
})
afterAll(() => hub.close())

let streamEnded: Promise<void>
/** Says one word and then nothing, until its reader leaves. */
function endless(signal: AbortSignal): ReadableStream {
  streamEnded = new Promise((resolve) => signal.addEventListener('abort', () => resolve()))
  return new ReadableStream({ start: (controller) => controller.enqueue(new TextEncoder().encode('first')) })
}

const idOf = async (name: string, space?: string) =>
  (await control.machines()).find((one) => one.name === name && (one.space?.name ?? undefined) === space)!.id
const here = async () => (await control.machines())[0]!.id

test('passes a request on without the credentials, and an answer back without its cookies', async () => {
  const answer = await hub.ask(`/api/nodes/${await here()}/proxy/files/a%2Fb?x=1`, {
    headers: { ...headers, 'x-other': 'kept' },
    body: { word: 'hello' },
  })
  const seen = JSON.parse(answer.text)
  expect(seen).toMatchObject({ method: 'POST', path: '/files/a%2Fb?x=1', body: '{"word":"hello"}' })
  expect(seen.headers['x-other']).toBe('kept')
  expect(seen.headers.cookie).toBeUndefined()
  expect(answer.headers['set-cookie']).toBeUndefined()
  expect(answer.headers['content-security-policy']).toContain('sandbox')
})

test('hands each piece on as it comes, and tells the machine when the reader leaves', async () => {
  const leave = new AbortController()
  const answer = await fetch(`${hub.url}/api/nodes/${await here()}/proxy/slow-stream`, {
    headers,
    signal: leave.signal,
  })
  const { value } = await answer.body!.getReader().read()
  expect(new TextDecoder().decode(value)).toBe('first')
  leave.abort()
  await streamEnded
})

test.each([
  ['pending', 'kitchen-nuc', undefined, 403, 'device_pending'],
  ['revoked', 'old-thinkpad', undefined, 403, 'device_revoked'],
  ['asleep', 'atelier-mini', undefined, 503, 'node_offline'],
  ['of another workspace', 'render-01', 'Northlight Studio', 404, 'device_not_found'],
])(
  'refuses a machine that is %s, for requests and terminals alike',
  async (_name, machine, space, status, code) => {
    const path = `/api/nodes/${await idOf(machine, space)}/proxy`
    const answer = await hub.ask(`${path}/healthz`, { headers })
    expect({ status: answer.status, code: JSON.parse(answer.text).error }).toEqual({ status, code })

    const socket = new WebSocket(`${hub.url.replace('http', 'ws')}${path}/ws?closed=1`, { headers })
    const frames: string[] = []
    socket.on('message', (data) => frames.push(String(data)))
    const closeCode = await new Promise((resolve) => socket.on('close', resolve))
    expect(frames.map((one) => JSON.parse(one))).toEqual([{ type: 'closed', code, status }])
    expect(closeCode).toBe(status === 503 ? 1013 : 4000 + status)
  },
)

test('refuses the machines of other people', async () => {
  const stranger = asCookie(await hub.control('other@corvane.example').signIn())
  expect((await hub.ask(`/api/nodes/${await here()}/proxy/healthz`, { headers: stranger })).status).toBe(404)
})

test('opens a terminal to a token in the address, keeps it from the machine, and closes it with the access', async () => {
  const id = await here()
  const token = await control.token('device')
  const address = `${hub.url.replace('http', 'ws')}/api/nodes/${id}/proxy/workspaces/main/term?cmd=shell&token=${token}`
  const socket = new WebSocket(`${address}&closed=1`)
  const seen = await new Promise((resolve) => socket.on('message', (data) => resolve(String(data))))
  expect(seen).toBe('/workspaces/main/term?cmd=shell&closed=1')
  const closed = new Promise((resolve) => socket.on('close', resolve))
  await hub.ask(`/api/nodes/${id}/revoke`, { method: 'POST', headers })
  expect(await closed).toBe(1008)
  await hub.ask(`/api/nodes/${id}/approve`, { method: 'POST', headers })
})
