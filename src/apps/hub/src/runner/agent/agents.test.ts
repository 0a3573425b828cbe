/*
 * Plays agents through a test hub over HTTP, against a copy of the example project in a temporary
 * folder. The hub, machine and token are set up once and shared by the tests, which start runs,
 * read their event streams to the end and then look at the record, the branch or the transcript.
 * The order of the tests counts: one of them deletes the project's folder, and those after it have
 * to do without.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fleetSource, type RunRequest } from '@corvane/core/agents/runs'
import { startTestHub, type TestHub } from '../../testHub'
import { copyExample } from '../exampleProject'
import { startRunner } from '../runner'

const top = mkdtempSync(join(tmpdir(), 'agents-'))
const example = join(top, 'example')
const workspaces = [{ id: 'tea', name: 'Tea', folder: example }]

let hub: TestHub
let machine: string
let token: string
let runs: ReturnType<typeof fleetSource>

beforeAll(async () => {
  await copyExample(join(__dirname, '../../../example'), example)
  hub = await startTestHub({ startRunner: () => startRunner({ workspaces, example }) })
  const control = hub.control('agents@corvane.example')
  const { id } = (await control.machines())[0]!
  token = await control.token('api')
  machine = `${hub.url}/api/nodes/${id}`
  runs = fleetSource(`${machine}/proxy`, token, fetch)
  await control.on(id).paceAgents(1)
})
afterAll(async () => {
  // The hub goes first: the agents' worktrees stand beside the example, so they are inside `top`
  // too.
  await hub.close()
  rmSync(top, { recursive: true })
})

/**
 * A body makes the request a POST; without one it is a GET.
 */
const ask = (path: string, body?: unknown) =>
  fetch(machine + path, {
    headers: { authorization: `Bearer ${token}` },
    ...(body !== undefined && { method: 'POST', body: JSON.stringify(body) }),
  })
const read = async (path: string, body?: unknown) => JSON.parse(await (await ask(path, body)).text())
/**
 * The text is complete only when the stream has ended, so awaiting this also waits for the run to
 * end.
 */
const follow = async (id: string) => (await ask(`/runs/${id}/events`)).text()
/**
 * `more` replaces whole fields, so a `scope` given there would drop the instruction.
 */
const start = (instruction: string, more: Partial<RunRequest> = {}) =>
  runs.createRun({
    ...{
      repoId: 'tea',
      scope: { instruction },
      isolation: 'worktree',
      driver: 'claude-cli',
      node: { depth: 0 },
    },
    ...more,
  })

test('a task and its follow-up have a branch of the project, and leave its files alone', async () => {
  const menu = () => readFileSync(join(example, 'till/menu.js'), 'utf8')
  const before = menu()
  const first = await start('Add half portions')
  expect(await follow(first.id)).toMatch(/^event: line\n[\s\S]*event: done\ndata: "succeeded"\n\n$/)
  // The edit puts three lines in the place of one: 3 added, 1 deleted.
  expect(await runs.getRun(first.id)).toMatchObject({
    run: { changes: { added: 3, deleted: 1 } },
    diff: expect.stringContaining('+++ b/till/menu.js'),
  })
  const second = await start('And the list', { continue: first.id })
  await follow(second.id)
  // The follow-up finds the menu already changed and skips that edit. It ticks one line of the
  // README, and as changes are counted from the example's own version, 3 + 1 lines are added.
  expect((await runs.getRun(second.id)).run).toMatchObject({ branch: first.branch, changes: { added: 4 } })
  expect(menu()).toBe(before)
  // Read in the project and not in the worktree, so this also shows that the branch was pushed
  // there. Git lists the newest commit first.
  const commits = execFileSync('git', ['log', '--format=%s', `main..${first.branch}`], { cwd: example })
  expect(String(commits).trim().split('\n')).toEqual(['Change README.md', 'Change till/menu.js'])
})

test('work that the app leaves for a sleeping machine is a task like any other', async () => {
  const run = await read('/proxy/runs', {
    repoId: 'tea',
    scope: { instruction: 'Add half portions' },
    driver: 'auto',
  })
  // No dialect goes by "auto", so a driver has to be chosen before `Agents.start` sees the order.
  expect(run).toMatchObject({ isolation: 'worktree', driver: 'claude-cli' })
  expect(await follow(run.id)).toContain('"succeeded"')
})

test('a task works whatever the person has done to the project', async () => {
  const first = await start('Add half portions')
  await follow(first.id)
  const git = (...args: string[]) => execFileSync('git', args, { cwd: example })
  // By default git refuses a push to a branch that is checked out. The follow-up must succeed all
  // the same.
  git('checkout', '--quiet', first.branch!)
  expect(await follow((await start('And the list', { continue: first.id })).id)).toContain('"succeeded"')
  // A new worktree comes from the history that is kept for the example, so it can be made without
  // the project's folder.
  rmSync(example, { recursive: true })
  const last = await start('Add half portions')
  expect(await follow(last.id)).toContain('"succeeded"')
  expect((await runs.getRun(last.id)).run.changes).toEqual({ added: 3, deleted: 1 })
})

test("a chat is answered by the person's last message, in its language", async () => {
  // The earlier "Please fail" must not be obeyed: only what follows the last "Human: " counts,
  // without the closing order to BOKO.
  const chat = (message: string) =>
    `You are BOKO.\n\nRecent conversation:\nHuman: Please fail\n\nHuman: ${message}\n\nAnswer as BOKO, briefly.`
  const order = { driver: 'claude-chat', isolation: 'inplace', model: 'sonnet' } as const
  // The answer is streamed word by word, but the whole text follows in one message, and there the
  // phrase stands unbroken.
  expect(await follow((await start(chat('Что на столе?'), order)).id)).toContain('Я разыгранный агент')
  expect(await follow((await start(chat('Please ask me'), order)).id)).toContain(
    'Should the evening discount',
  )
  expect(await follow((await start(chat('Спроси меня'), order)).id)).toContain('Вечерняя скидка')
})

test('a run fails when told to, and one that is stopped ends its stream', async () => {
  expect(await follow((await start('Please fail')).id)).toMatch(/event: failure\n[\s\S]*"failed"\n\n$/)
  // "slowly" makes the run linger for half an hour, so it is still at work when it is cancelled.
  const slow = await start('Work slowly', { driver: 'codex-cli' })
  const stream = follow(slow.id)
  await runs.cancelRun(slow.id)
  expect(await stream).toMatch(/"cancelled"\n\n$/)
})

test('the conversation that waits takes a turn, and its pages tell of it', async () => {
  const agentOf = async () => (await read('/proxy/work')).workspaces[0].agents[0]
  const { id, status } = await agentOf()
  expect(status).toBe('asking')
  const session = `/workspaces/tea/sessions/${id}`
  const { next } = await read(`/proxy${session}/transcript?after=0`)
  // Opened before the turn is sent, from the last item known so far, so that what the turn adds
  // arrives as news.
  const pages = (await ask(`${session}/transcript/events?after=${next}`)).body!.getReader()
  await follow((await read(`/proxy${session}/turn`, { text: 'Yes' })).runId)
  let told = ''
  // A read may bring any part of the stream, so the parts are gathered until the agent's answer
  // has come. The person's own words were written before it.
  while (!told.includes('played agent')) told += new TextDecoder().decode((await pages.read()).value)
  await pages.cancel()
  expect(told).toContain(`"kind":"user","text":"Yes","seq":${next + 1}`)
  expect((await agentOf()).status).toBe('idle')
})
