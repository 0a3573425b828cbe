/*
 * Drives the fleet readers and the helpers for left work through fake transports. `fleet` plays
 * the hub and its machines at once: a URL with a proxy path goes to the machine named in it, and
 * any other URL gets the device list. The readers thus run their whole path, from the list through
 * the fan-out to the sorted result. The tests compare that result and, where it matters who was
 * asked, the recorded requests.
 */
import type { Transport } from '../../bridge'
import { fakePeer } from '../../fakePeer'
import { inBatches } from './fanOut'
import { canRetry, machineChoices, retryWorkOn, runOnMachine, taskLine, workBody, workNote } from './leftWork'
import { memoryTight, readFleetLoad } from './load'
import { listTermsAt, readFleetTerms, readTermTail, sortTerms } from './terms'
import { fleetAgentRows, machineWorkLine, readFleetWork } from './work'

const HUB = 'https://hub.example'
const node = (id: string, more = {}) => ({ id, createdAt: 0, online: true, ...more })

/** A hub with these machines; each answers with its entry of `answers`, else with 404. */
function fleet(devices: object[], answers: Record<string, unknown>) {
  const asked: string[] = []
  const transport: Transport = async (url) => {
    // A URL that does not match leaves both `id` and `path` undefined, which marks it as the
    // request for the list.
    const [, id, path] = /nodes\/(.+)\/proxy(.*)/.exec(url) ?? []
    if (!id) return Response.json({ devices })
    // Recorded before the answer is chosen, so a machine that answers 404 counts as asked too.
    asked.push(id + path)
    // The path plays no part in the choice, so one entry can serve the load reader and the work
    // reader alike.
    return answers[id] ? Response.json(answers[id]) : new Response('', { status: 404 })
  }
  return { transport, asked }
}

// Seventeen items leave a shorter last batch. Without a size the default of 8 gives 8, 8 and 1; 0
// is raised to 1, so each item runs alone; 6.7 is cut to 6 and gives 6, 6 and 5.
test.each([
  [undefined, [8, 8, 1]],
  [0, Array(17).fill(1)],
  [6.7, [6, 6, 5]],
])('with the size %p a batch waits for the slowest call of the one before', async (size, expected) => {
  const batches: number[] = []
  let running = 0
  const items = [...Array(17).keys()]
  const run = async (item: number) => {
    // Keeps one count for each batch. A call that starts while nothing runs adds a new entry of 1;
    // a call that starts beside others takes the last entry off and puts it back one higher. A
    // batch that began too early would therefore melt into the count of the one before.
    batches.push((running++ ? (batches.pop() ?? 0) : 0) + 1)
    // Delays of 0, 1 and 2 ms let calls end out of turn, so the equal lists below show that
    // results follow the items and not the finish.
    await new Promise((done) => setTimeout(done, item % 3))
    running -= 1
    return item
  }
  expect(await inBatches(items, run, size)).toEqual(items)
  expect(batches).toEqual(expected)
})

test('work is asked of the approved machines on the air, and silent ones stay in the result', async () => {
  const devices = [
    node('b', { name: 'Beta' }),
    node('a', { name: 'Alpha' }),
    node('old'),
    node('new', { status: 'pending' }),
    node('bed', { online: false, state: 'asleep' }),
    node('own'),
  ]
  const { transport, asked } = fleet(devices, {
    b: {
      workspaces: [
        {
          id: 'w',
          project: { name: 'api' },
          agents: [{ id: '1', status: 'dreaming' }],
          terms: { waiting: 2 },
        },
        ...['web', 'docs', 'site'].map((id) => ({ id })),
      ],
    },
    a: {
      workspaces: [
        { id: 'w', agents: [{ id: '2' }, { id: '3', status: 'busy' }, { id: '4', status: 'asking' }, null] },
      ],
    },
  })
  const work = await readFleetWork(HUB, '', { transport, exclude: ['own'] })
  // "new" and "bed" drop out by their outcome and "own" by the exclusion. "old" is asked, gets a
  // 404 and stays silent.
  expect(asked).toEqual(['b/work', 'a/work', 'old/work'])
  // One agent on "b" and three on "a" make 4, as the null entry is dropped. Two waiting terminals
  // on "b" and one asking agent on "a" make 3.
  expect(work).toMatchObject({ agents: 4, waiting: 3, busyMachines: 2 })
  // The slice leaves out "own", which is in the result as well. Of the four workspaces on "b" the
  // line names three.
  expect(work.machines.slice(0, 5).map(machineWorkLine)).toEqual([
    'api, web, docs · 1 agent · 2 waiting for you',
    'w · 3 agents · 1 waiting for you',
    'no work summary from this machine (older runner, or a closed zone)',
    'waiting for approval',
    'asleep',
  ])
  // The unknown status "dreaming" and the absent one both become idle. Without any activity those
  // two are ordered by machine name, so Alpha's agent 2 precedes Beta's agent 1.
  const rows = fleetAgentRows(work).map(({ id, status }) => `${id} ${status}`)
  expect(rows).toEqual(['4 asking', '3 busy', '2 idle', '1 idle'])
  // A failing list rejects the whole read, unlike a failing machine.
  await expect(readFleetWork(HUB, '', fakePeer({ status: 500 }))).rejects.toThrow('returned 500')
})

test('the freest machine is a personal one that is not excluded, with memory to spare before an idle processor', async () => {
  const load = (load1: number, more = {}) => ({ machine: { cpus: 8, load1, ...more }, shells: [{}] })
  // Each machine but "free" loses for one reason: a client's privacy, the exclusion, 10% of free
  // memory, or a load of 6/8 against 4/8.
  const { transport } = fleet(
    [node('client', { privacy: 'client:acme' }), node('own'), node('tight'), node('busy'), node('free')],
    { client: load(0), own: load(0), tight: load(0, { memFreePct: 10 }), busy: load(6), free: load(4) },
  )
  const { machines, freest } = await readFleetLoad(HUB, '', { transport, exclude: ['own'] })
  // The excluded machine is asked for its load too; it is only kept from being the freest.
  expect(machines.every(({ outcome }) => outcome === 'load')).toBe(true)
  expect(freest).toMatchObject({ id: 'free', load: { busy: 0.5, shells: 1, runs: 0, rssKb: 0 } })
  // The total is 8 GiB in KB, so the limit of one eighth is 1024 MB: 900 stays below it and 1200
  // is above. A free share of 0 leaves the decision to the swap.
  const swapping = (mb: number) =>
    memoryTight({ memFreePct: 0, swapUsedKb: mb * 1024, memTotalKb: 8 * 2 ** 20 })
  expect([swapping(900), swapping(1200)]).toEqual([false, true])
})

test('terminals of all machines come in one list, those that wait first', async () => {
  const { transport, asked } = fleet([node('a', { name: 'Alpha' }), node('b')], {
    a: {
      terminals: [
        { sid: '1', state: 'working', cpu: 5 },
        { sid: '2', state: 'waiting', quietMs: 3000 },
        { state: 'waiting' },
      ],
    },
    b: {
      terminals: [
        { sid: '3', state: 'working', cpu: 40 },
        { sid: '4', state: 'waiting', quietMs: 100 },
      ],
    },
  })
  const all = await readFleetTerms(HUB, '', { transport, closed: true, scope: 'a b' })
  expect(asked[0]).toBe('a/terms?closed=1&scope=a+b')
  // Waiting terminals go by the shortest quiet time, 100 before 3000, and working ones by the
  // highest cpu, 40 before 5. The entry without a `sid` is dropped, and "b" has no name, so its id
  // stands in.
  expect(all.terminals.map(({ sid, machine }) => `${sid} ${machine}`)).toEqual([
    '4 b',
    '2 Alpha',
    '3 b',
    '1 Alpha',
  ])
  expect(all.waiting).toBe(2)
  expect(all.machines[0]?.summary).toEqual({ waiting: 1, working: 1, quiet: 0, ended: 0 })

  const ended = (sid: string, day: string) => ({ sid, state: 'ended', ended: day })
  // Ended terminals come latest first, and those without a state come last. "Z" precedes "a"
  // because the tie is settled by code units and not by alphabet.
  const rest = sortTerms([{ sid: 'a' }, { sid: 'Z' }, ended('old', '2026-01-01'), ended('new', '2026-02-01')])
  expect(rest.map(({ sid }) => sid)).toEqual(['new', 'old', 'Z', 'a'])
  expect(await listTermsAt(' / ', '', { transport })).toBeNull()
  expect(await readTermTail(HUB, '', 'a', 's', 5, fakePeer({ body: 'not json' }).transport)).toBeNull()
})

test('work is left as a dispatch, and retried on another machine', async () => {
  const work = { project: 'my app', kind: 'agent', command: ' fix it ' }
  const hub = fakePeer({ body: { delivered: false } })
  await runOnMachine(HUB, 't', 'n', work, hub.transport)
  await retryWorkOn(HUB, 't', 'n', 'a/b', 'm', hub.transport)
  // The command is trimmed in the note but reaches the body untouched, and the absent `agent` and
  // `cwd` leave no keys in it.
  expect(hub.sent[0]?.body).toEqual({
    method: 'POST',
    path: '/workspaces/my%20app/dispatch',
    kind: 'agent',
    note: 'claude: fix it',
    body: '{"kind":"agent","command":" fix it "}',
  })
  expect(JSON.parse(workBody(work))).toEqual(hub.sent[0]?.body)
  expect(hub.sent[1]).toMatchObject({
    line: `POST ${HUB}/api/nodes/n/tasks/a%2Fb/retry`,
    body: { deviceId: 'm' },
  })
  // The mark of the cut counts towards the limit: 119 letters and the ellipsis make 120.
  expect(workNote({ ...work, note: 'x'.repeat(200) })).toBe(`${'x'.repeat(119)}…`)
})

test('machines are offered by readiness, with what they do', async () => {
  const nodes = [
    node('p', { name: 'New', status: 'pending' }),
    node('o', { online: false }),
    node('s', { name: 'Bed', online: false, state: 'asleep' }),
    node('h', { name: 'Desk' }),
  ]
  // Only "h" is online and approved, so the other three labels rest on the node records alone.
  const { transport } = fleet(nodes, {
    h: { machine: { cpus: 8, load1: 1 }, workspaces: [{ agents: [{}, {}] }] },
  })
  const loads = await readFleetLoad(HUB, '', { transport })
  const works = await readFleetWork(HUB, '', { transport })
  // 1/8 is 12.5%, which rounds to 13. The two agents have no id and still count.
  expect(machineChoices(nodes, loads.machines, works.machines, 'h').map(({ label }) => label)).toEqual([
    'Desk · 13% busy · 2 agents',
    'Bed · asleep',
    'unnamed machine · offline',
    'New · waiting for approval',
  ])
})

test.each([
  ['queued', undefined, 'waiting for this machine', false],
  ['lost', undefined, 'the machine went quiet', true],
  ['failed', undefined, 'failed', true],
  ['failed', 'no disk', 'failed: no disk', true],
])('a task that is %s with the error %p', (status, error, words, retry) => {
  const task = { note: '', kind: 'build', status, error }
  expect([taskLine(task), canRetry(task)]).toEqual([`build — ${words}`, retry])
})
