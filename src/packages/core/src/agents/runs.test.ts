/*
 * Tests the runner client against a fake peer that answers with prepared responses and records
 * what was sent, and the event stream against a fake source. The first part covers refusals,
 * addresses and tokens, the second the checks around a run that is bound to an account, and the
 * last the order in which stream events reach the handlers.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { fleetSource, RunnerError, type RunRequest, streamRun } from './runs'

const BASE = 'https://hub.example/api/nodes/n/proxy'

// The message comes from `message`, then from `error`, then from the status line; issues become
// strings, and a body that is no JSON counts as empty.
test.each<[FakeAnswer, Partial<RunnerError>]>([
  [
    { status: 409, body: { error: 'busy', issues: [3, 'x'] } },
    { message: 'busy', code: 'busy', issues: ['3', 'x'], status: 409 },
  ],
  [
    { status: 400, body: { message: 'No.', error: 'bad' } },
    { message: 'No.', code: 'bad', issues: [] },
  ],
  [
    { status: 404, body: '<p>' },
    { message: 'runner 404 Not Found', code: '', body: {} },
  ],
])('a refusal %p', async (answer, expected) => {
  // The rejection is turned into a value, so a call that wrongly succeeds fails at the class check
  // below.
  const failure = await fleetSource(BASE, '', fakePeer(answer).transport)
    .listRuns()
    .catch((error) => error)
  expect(failure).toBeInstanceOf(RunnerError)
  expect(failure).toMatchObject(expected)
})

test('an answer without content gives nothing, and run ids stay one segment', async () => {
  // The base ends in a slash here, and the address must still have a single one before `runs`.
  const peer = fakePeer({ status: 204 })
  await expect(fleetSource(`${BASE}/`, 't', peer.transport).cancelRun('a/b')).resolves.toBeUndefined()
  expect(peer.sent).toEqual([
    { line: `POST ${BASE}/runs/a%2Fb/cancel`, headers: { authorization: 'Bearer t' } },
  ])
})

test('streams carry the token in their address', () => {
  // The token is encoded, `a&b` to `a%26b`, and joins an existing query with `&`; without a token
  // no query is added.
  expect(fleetSource(BASE, 'a&b').streamUrlFor('/x?since=1')).toBe(`${BASE}/x?since=1&token=a%26b`)
  expect(fleetSource(BASE, 'a&b').streamUrl('r')).toBe(`${BASE}/runs/r/stream?token=a%26b`)
  expect(fleetSource(BASE).streamUrl('r')).toBe(`${BASE}/runs/r/stream`)
})

describe('a run bound to an AI account', () => {
  const request: RunRequest = {
    repoId: 'w',
    scope: { instruction: 'do' },
    isolation: 'worktree',
    driver: 'claude-cli',
    node: { depth: 0 },
  }
  const bound = { ...request, accountId: 'a', machineId: 'm' }
  const health = {
    body: { runAccounts: { version: 1, machineId: 'm', providers: ['claude', 'x', 'claude'] } },
  }
  // Gives the run, or the failure as status and message, together with the requests made, so a
  // case can check the outcome and that nothing more was sent.
  const start = async (sent: RunRequest, ...answers: FakeAnswer[]) => {
    const peer = fakePeer(...answers)
    const result = await fleetSource(BASE, '', peer.transport)
      .createRun(sent)
      .catch((error: RunnerError) => `${error.status} ${error.message}`)
    return { result, doors: peer.sent.map((one) => one.line.replace(BASE, '')) }
  }

  test('an unbound run starts at once', async () => {
    expect(await start(request, { body: { id: 'r' } })).toMatchObject({
      result: { id: 'r' },
      doors: ['POST /runs'],
    })
  })

  test('starts where the account is, and only there', async () => {
    const run = { id: 'r', accountId: 'a', machineId: 'm' }
    const doors = ['GET /healthz', 'POST /runs/account-bound']
    expect(await start(bound, health, { body: run })).toMatchObject({ result: run, doors })
    // The health answer names no `runAccounts`, so the run is refused before it is posted.
    expect(await start(bound, { body: { ok: true } })).toEqual({
      result: '409 This computer cannot use the selected account. Refresh its connections.',
      doors: ['GET /healthz'],
    })
    // Here the run was posted, but it came back with account `b` instead of `a`, and that must not
    // pass as success.
    expect((await start(bound, health, { body: { ...run, accountId: 'b' } })).result).toMatch(
      /^409 The run did not/,
    )
  })

  test('needs both the account and its computer before anything is sent', async () => {
    // An answer stands ready, so the empty list of doors shows that the check comes before the
    // first request.
    expect(await start({ ...request, accountId: 'a' }, {})).toEqual({
      result: '400 Choose an account and its computer.',
      doors: [],
    })
  })
})

describe('the event stream of a run', () => {
  const open = () => {
    const listeners = new Map<string, (event: { data?: unknown }) => void>()
    const heard: unknown[] = []
    class Source {
      addEventListener(type: string, listener: (event: { data?: unknown }) => void) {
        // One listener is held for each type; a second one for the same type would replace the
        // first.
        listeners.set(type, listener)
      }
      close() {
        heard.push('closed')
      }
    }
    const close = streamRun(
      'https://a.example',
      {
        onLine: (line) => heard.push(line),
        onDone: (...end) => heard.push(end),
        onError: () => heard.push('error'),
      },
      Source,
    )
    return { heard, close, say: (type: string, data?: string) => listeners.get(type)?.({ data }) }
  }

  test('gives lines as the tool wrote them, then the end with its failure', () => {
    const { heard, say } = open()
    for (const line of ['"quoted"', '{"a":1}', 'plain']) say('line', line)
    // The failure is not reported by itself but held until `done`, where it becomes the second
    // argument.
    say('failure', 'out of quota')
    say('done', '"failed"')
    say('line', 'late')
    // A line that is a JSON string loses its quotes, while an object stays as raw text. The source
    // is closed before the end is told, and the late line is dropped.
    expect(heard).toEqual(['quoted', '{"a":1}', 'plain', 'closed', ['failed', 'out of quota']])
  })

  test('breaks once, and says nothing after it was closed', () => {
    const broken = open()
    broken.say('error')
    broken.say('error')
    // The second error neither closes the source again nor reaches the handler.
    expect(broken.heard).toEqual(['closed', 'error'])
    const closed = open()
    closed.close()
    closed.say('done', 'succeeded')
    expect(closed.heard).toEqual(['closed'])
  })
})
