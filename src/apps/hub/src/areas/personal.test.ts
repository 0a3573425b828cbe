import { asCookie, echoRunner, startTestHub, type TestHub } from '../testHub'

let hub: TestHub
let runners = 0
beforeAll(async () => {
  const startRunner = () => {
    runners += 1
    const id = runners
    return { ...echoRunner(), handle: async () => Response.json({ id }) }
  }
  hub = await startTestHub({ startRunner })
})
afterAll(() => hub.close())

/** The account's person and a teammate, each with a way to ask the hub. */
async function twoPeople(workspace?: string) {
  const control = hub.control('team@corvane.example')
  const [, mate] = await control.people()
  const as = async (email?: string) => {
    const headers = asCookie(await control.signIn({ email, workspace }))
    return async (path: string, body?: unknown, method?: string) =>
      JSON.parse((await hub.ask(path, { headers, body, method })).text || 'null')
  }
  return [await as(), await as(mate!.email)] as const
}

const MARK = 'only mine'
const event = { id: 'e', ref: 'e', source: 'manual', kind: 'meeting', title: MARK, tz: 'UTC' }

test.each([
  ['notes', '/api/notes/catalog', 'PUT /api/notes', { project: 'personal', node: 'n', text: MARK }],
  ['saved links', '/api/saved-links', 'POST /api/saved-links', { url: 'https://a.example', excerpt: MARK }],
  ['talks with the team', '/api/support/threads/mine', 'POST /api/support/threads', { message: MARK }],
  ['calendar', '/api/time/events', 'POST /api/time/event', { ...event, startsAt: 1, endsAt: 2 }],
  ['surfaces', '/api/surfaces', 'POST /api/surfaces/install', { code: 'team-2345', name: MARK }],
])('the %s of a person are not those of a teammate', async (_name, list, write, body) => {
  const [mine, theirs] = await twoPeople()
  const [method, path] = write.split(' ')
  await mine(path!, body, method)
  expect(JSON.stringify(await mine(list))).toContain(MARK)
  expect(JSON.stringify(await theirs(list))).not.toContain(MARK)
})

test('what runs on a machine in the personal space is not found through a workspace', async () => {
  const runnerBehind = async (ask: Awaited<ReturnType<typeof twoPeople>>[number]) => {
    const { devices } = await ask('/api/nodes')
    return (await ask(`/api/nodes/${devices[0].id}/proxy/sessions`)).id
  }
  const [own] = await twoPeople()
  const [together, mate] = await twoPeople('Northlight Studio')
  const shared = await runnerBehind(together)
  expect(await runnerBehind(mate)).toBe(shared)
  expect(await runnerBehind(own)).not.toBe(shared)
})
