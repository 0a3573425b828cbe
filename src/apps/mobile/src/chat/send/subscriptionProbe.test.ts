/*
 * Exercises the probe for a subscription chat, and the runs it leads to, against a faked computer
 * and service. Options go through `probeSubscription` to a talk or a reason for refusal; the
 * helper `run` goes on through `subscriptionTalk` and gathers the streamed text. The last yes is
 * kept in module state, so the setup clears it before each test, and request counts show whether
 * it was reused.
 */
import { changeOwner } from '../../session/ownerScope'
import {
  computerIs,
  type FakeComputer,
  installServicePort,
  openStream,
  READY_TOOL,
  runDone,
  runLine,
  settled,
} from '../../testing/fakeChat'
import { fakeService } from '../../testing/fakeService'
import {
  forgetSubscriptionProbe,
  type ProbeOptions,
  probeSubscription,
  subscriptionTalk,
} from './subscriptionProbe'

const CREATE = 'POST /proxy/runs'
/**
 * An uncached probe lists the workspaces once and a remembered yes lists none, so this counts the
 * real probes.
 */
const probes = () => fakeService.sent('/proxy/workspaces').length

async function run(options?: ProbeOptions, signal = new AbortController().signal) {
  let text = ''
  await (await subscriptionTalk('m1', options))!.run('Hi', (delta) => (text += delta), signal)
  return text
}

beforeEach(() => {
  installServicePort()
  forgetSubscriptionProbe()
  computerIs()
})

// The last column holds either a label or a reason. A ready local agent wins over a ready tool,
// but only when no provider is asked for: with `claude` named and not ready, the same agent gives
// "no_cli".
test.each<[FakeComputer, ProbeOptions, string]>([
  [{ workspaces: null }, {}, 'offline'],
  [{ node: { id: 'other' } }, {}, 'offline'],
  [{ node: { privacy: 'work' } }, {}, 'work_machine'],
  [{ workspaces: [] }, {}, 'no_workspace'],
  [{ workspaces: ['w1', 'w2'] }, {}, 'ambiguous_workspace'],
  [{}, { workspaceId: 'gone' }, 'ambiguous_workspace'],
  [{ companion: { localAgent: {} } }, { provider: 'claude' }, 'no_cli'],
  [
    { companion: { localAgent: {}, agents: { claude: READY_TOOL } } },
    {},
    'OpenCode + Ollama · this Mac · no cloud quota',
  ],
  [
    {
      companion: { agents: { claude: { installed: true }, codex: { ...READY_TOOL, authMethod: 'API_key' } } },
    },
    {},
    'Codex · API key',
  ],
  [
    { workspaces: ['w1', 'w2'] },
    { workspaceId: 'w2', model: 'sonnet' },
    'Claude Code · sonnet · subscription',
  ],
])('%j asked with %j: %s', async (computer, options, outcome) => {
  computerIs(computer)
  const probe = await probeSubscription('m1', options)
  expect(probe.reason === 'ok' ? probe.talk.label : probe.reason).toBe(outcome)
})

test('a machine that is slow to name its tools is not answering, and does not lack them', async () => {
  jest.useFakeTimers()
  fakeService.hold('/m1/proxy/companion/status')
  const probe = probeSubscription('m1')
  // Takes the held status request past its deadline, which makes the tools "late" and the outcome
  // "offline".
  await jest.advanceTimersByTimeAsync(8000)
  jest.useRealTimers()
  expect(await probe).toMatchObject({ reason: 'offline', nodeId: 'm1' })
})

test('a yes holds for a minute, unless a run fails or the person changes', async () => {
  await run()
  await run()
  expect(probes()).toBe(1)
  // At exactly 60,000 ms the age is no longer below the limit, so the next run probes a second
  // time.
  const later = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000)
  computerIs({ run: [runDone('cancelled')] })
  await expect(run()).rejects.toThrow('the run on your machine cancelled')
  later.mockRestore()
  // The second yes was stamped a minute ahead and would still count as fresh here; only the failed
  // run has cleared it. This is probe three, and the change of owner forces the fourth.
  await probeSubscription('m1')
  changeOwner(null)
  await probeSubscription('m1')
  expect(probes()).toBe(4)
})

test('an older runner gets its own driver name and carries the lines itself', async () => {
  fakeService.on(
    CREATE,
    { status: 400, body: { message: 'Unknown driver claude-chat' } },
    { body: { id: 'r1' } },
  )
  fakeService.on('/runs/r1/events', { status: 404 })
  fakeService.on(
    '/proxy/runs/r1/stream',
    openStream(runLine({ type: 'text', text: 'Hello' }), runDone('succeeded')).response,
  )
  expect(await run({ model: 'opus' })).toBe('Hello')
  const request = {
    repoId: 'w1',
    scope: { instruction: 'Hi' },
    isolation: 'inplace',
    readOnly: true,
    model: 'opus',
    node: { depth: 0 },
  }
  expect(fakeService.sent(CREATE).map(({ body }) => body)).toEqual([
    { ...request, driver: 'claude-chat' },
    { ...request, driver: 'claude-cli' },
  ])
})

test('another refusal is not tried again', async () => {
  fakeService.on(CREATE, { status: 409, body: { message: 'busy' } })
  await expect(run()).rejects.toThrow('busy')
  expect(fakeService.sent(CREATE)).toHaveLength(1)
})

test('a run that is aborted while it is created is cancelled once its id is known', async () => {
  const create = fakeService.hold(CREATE)
  const abort = new AbortController()
  const running = run({}, abort.signal)
  // The create request must be out before the abort: a signal aborted earlier rejects at once and
  // creates nothing.
  await settled(20)
  abort.abort()
  await expect(running).rejects.toMatchObject({ name: 'AbortError' })
  create({ body: { id: 'r1' } })
  await settled(20)
  // The pattern takes in every request that names the run, so this also shows that no stream was
  // opened for it.
  expect(fakeService.sent(/r1/).map(({ line }) => line)).toEqual(['POST /api/nodes/m1/proxy/runs/r1/cancel'])
})
