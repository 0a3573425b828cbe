/*
 * Drives TaskScreen from outside: a fake service answers by path, a fake router sets the
 * parameters and the focus, and the checks read the screen and the requests that were sent. Where
 * an answer is a function, it is worked out per request, so a test moves a run on by changing a
 * variable and then having the queries read again. Runs and sessions share the draft's rules, and
 * several tests go through both.
 */
import { buildTaskThread } from '@corvane/core/agents/tasks/taskThread'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { qkTasks } from '../../agents/taskQueries'
import { queryClient } from '../../data/queryClient'
import { drawOver, list, machine } from '../../testing/fakeMachines'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { TaskScreen } from './TaskScreen'

// The real builder still does the work. The wrapper only makes its calls countable, for the test
// about typing.
jest.mock('@corvane/core/agents/tasks/taskThread', () => {
  const real = jest.requireActual('@corvane/core/agents/tasks/taskThread')
  return { ...real, buildTaskThread: jest.fn(real.buildTaskThread) }
})

const FIELD = 'Request changes or ask a question'
/**
 * The first run of a chain. It has no status, so each test that lists it adds one.
 */
const root = {
  id: 'r1',
  isolation: 'worktree',
  repoId: 'w',
  driver: 'codex-cli',
  scope: { instruction: 'Mend it' },
}
/**
 * One line of agent output as JSON. The text is also the item's id, so different texts make
 * different items.
 */
const answer = (text: string) =>
  JSON.stringify({ type: 'item.completed', item: { id: text, type: 'agent_message', text } })
const press = async (name: string | RegExp) => fireEvent.press(await screen.findByRole('button', { name }))

/**
 * Given parameters are spread last and win over the defaults. Without a kind of "run", the screen
 * opens a session.
 */
function open(params: Record<string, string>) {
  setRoute({ params: { node: 'n', ws: 'w', ...params } })
  drawOver(list(machine('n')), <TaskScreen />)
}

test('when a run ends, the stop question closes and its last words and edits are read', async () => {
  let status = 'running'
  const hasEnded = () => status === 'succeeded'
  fakeService.on('GET /proxy/runs', () => ({ body: [{ ...root, status }] }))
  fakeService.on('/events?since=0', { body: { next: 1, lines: [answer('Looking')] } })
  // The first read ended with next 1, so later reads ask from there. They find nothing until the
  // run has ended, and then its last line.
  fakeService.on('/events?since=1', () => ({
    body: hasEnded() ? { next: 2, lines: [answer('All done')] } : { next: 1, lines: [] },
  }))
  const diff = '--- a/f\n+++ b/f\n@@ -1 +1 @@\n+x'
  fakeService.on('/runs/r1', () => ({ body: { run: root, diff: hasEnded() ? diff : undefined } }))
  open({ kind: 'run', id: 'r1' })
  await screen.findByText('Looking')
  await press('Stop')
  screen.getByText(/^Stop the agent mid-turn/)
  status = 'succeeded'
  // Only the list is read anew here. The last words and the diff must follow because useRunTask
  // notices that r1 is no longer running.
  await act(() => queryClient.invalidateQueries({ queryKey: qkTasks.runs('n') }))
  // As a part of the thread, and for a screen reader.
  await waitFor(() => expect(screen.getAllByText('All done')).toHaveLength(2))
  // The diff holds one added line and no removed one.
  await screen.findByText('Diff +1 -0')
  expect(screen.queryByText(/^Stop the agent mid-turn/)).toBeNull()
  // The question closed because the run ended, not because a stop was sent.
  expect(fakeService.sent('/cancel')).toEqual([])
})

test('a covered task is not asked for, and is read anew when it is seen again', async () => {
  let status = 'running'
  fakeService.on('GET /proxy/runs', () => ({ body: [{ ...root, status }] }))
  fakeService.on('/events', { body: { next: 1, lines: [answer('Looking')] } })
  open({ kind: 'run', id: 'r1' })
  await screen.findByText('Looking')
  act(() => setRoute({ focused: false }))
  // Counted after the focus is lost, so that any later request for the list would show as a
  // difference.
  const asked = fakeService.sent('/proxy/runs').length
  status = 'cancelled'
  await act(() => queryClient.invalidateQueries({ queryKey: qkTasks.machine('n') }))
  expect(fakeService.sent('/proxy/runs')).toHaveLength(asked)
  act(() => setRoute({ focused: true }))
  await screen.findByText('Stopped')
})

test('a follow-up continues the latest run, and words typed meanwhile stay', async () => {
  // A depth of 2 on the latest run must lead to 3 in the request below.
  fakeService.on('GET /proxy/runs', { body: [{ ...root, status: 'failed', node: { depth: 2 } }] })
  const started = fakeService.hold('POST /proxy/runs')
  open({ kind: 'run', id: 'r1' })
  await screen.findByText('Failed')
  fireEvent.changeText(screen.getByLabelText(FIELD), 'Again ')
  await press('Send')
  // "Again " went out trimmed as "Again". Taking that off the front of this longer draft leaves
  // "and the tests".
  fireEvent.changeText(screen.getByLabelText(FIELD), 'Again and the tests')
  await act(async () => started({ body: { id: 'r2' } }))
  expect(await screen.findByTestId('task-pending')).toHaveTextContent('Again')
  expect(screen.getByLabelText(FIELD)).toHaveDisplayValue('and the tests')
  // The answer names no run that it continues, which brings this notice.
  screen.getByText(/older runner/)
  expect(fakeService.sent('POST /proxy/runs')[0]?.body).toMatchObject({
    continue: 'r1',
    driver: 'codex-cli',
    node: { depth: 3, parentRunId: 'r1' },
  })
})

// The second case has neither kind nor id, so it opens a session by its sid.
test.each<[Record<string, string>]>([[{ kind: 'run', id: 'r1' }], [{ sid: 'one' }]])(
  'words to an agent wait for their writer: %j',
  async (task) => {
    const say = (words: string) => fireEvent.changeText(screen.getByLabelText(FIELD), words)
    signInAs({ email: 'anna@corvane.example' })
    open(task)
    say('And the tests')
    act(signOutNow)
    screen.getByText(/^The machine does not know this sign in/)
    // The draft belongs to the person who wrote it: another one finds the field empty, and the
    // first finds the words again after signing in.
    act(() => signInAs({ email: 'boris@corvane.example' }))
    expect(screen.getByLabelText(FIELD)).toHaveDisplayValue('')
    act(() => signInAs({ email: 'anna@corvane.example' }))
    expect(await screen.findByDisplayValue('And the tests')).toBeTruthy()
  },
)

describe.each([
  ['run', 'POST /proxy/runs', /^Could not start it/],
  ['session', '/turn', /^Could not send/],
])('words to a %s', (kind, door, failed) => {
  const params = { kind, id: 'r1' }
  const says = async (words: string) => {
    fireEvent.changeText(screen.getByLabelText(FIELD), words)
    await press('Send')
  }
  // Lists one finished run per ask, each continuing the one before, and gives the same asks as a
  // session's transcript. Two asks make r1 and r2, where r2 continues r1.
  const shows = (...asks: string[]) => {
    const run = (ask: string, at: number) => ({
      ...root,
      id: `r${at + 1}`,
      status: 'succeeded',
      continues: at ? `r${at}` : undefined,
      scope: { instruction: ask },
    })
    fakeService.on('GET /proxy/runs', { body: asks.map(run) })
    const items = asks.map((text, seq) => ({ seq, kind: 'user', text }))
    fakeService.on('/r1/transcript', { body: { items, next: asks.length } })
  }

  test('whose answer was lost leave the field once the task shows them', async () => {
    shows('Mend it')
    open(params)
    await screen.findByText('Done')
    // With the reads offline as well, nothing can tell whether the words arrived, so they have to
    // stay in the field.
    for (const path of [door, 'GET /proxy/runs', '/r1/transcript']) fakeService.on(path, 'offline')
    await says('Go on')
    await screen.findByText(failed)

    // The record of the sent words must outlive the screen, as it is the new one that finds them
    // in the task.
    screen.unmount()
    shows('Mend it', 'Go on')
    open(params)
    await waitFor(() => expect(screen.getByLabelText(FIELD)).toHaveDisplayValue(''))
    // The same words may be sent again on purpose. The older "Go on" must not hold them back, so a
    // second request is expected.
    await says('Go on')
    await waitFor(() => expect(fakeService.sent(door)).toHaveLength(2))
  })

  test('leave the field once, though the task shows them before their answer comes', async () => {
    shows('Mend it')
    open(params)
    await screen.findByText('Done')
    const answer = fakeService.hold(door)
    await says('Go on')
    fireEvent.changeText(screen.getByLabelText(FIELD), 'Go on with care')
    shows('Mend it', 'Go on')
    // Losing and regaining the focus makes the task read anew while the send is still unanswered.
    for (const focused of [false, true]) act(() => setRoute({ focused }))
    await screen.findByDisplayValue('with care')
    // The draft starts with the sent words once more. Had the late answer cut it a second time,
    // only "and on" would be left.
    fireEvent.changeText(screen.getByLabelText(FIELD), 'Go on and on')
    await act(async () => answer({ body: { id: 'r2' } }))
    expect(screen.getByLabelText(FIELD)).toHaveDisplayValue('Go on and on')
  })
})

test('words that could not be sent stay, though the session that is read later holds the same from before', async () => {
  // The transcript is unread when the words are sent, so the "Go on" that turns up later may be
  // from before and must not count as their arrival.
  fakeService.on('/one/transcript', 'offline')
  fakeService.on('/turn', 'offline')
  open({ sid: 'one' })
  fireEvent.changeText(screen.getByLabelText(FIELD), 'Go on')
  await press('Send')
  await screen.findByText(/^Could not send/)
  fakeService.on('/one/transcript', { body: { items: [{ seq: 0, kind: 'user', text: 'Go on' }], next: 1 } })
  for (const focused of [false, true]) act(() => setRoute({ focused }))
  await screen.findByText('Done')
  expect(screen.getByLabelText(FIELD)).toHaveDisplayValue('Go on')
})

test('a finished run whose output cannot be read says so, and is asked again', async () => {
  fakeService.on('GET /proxy/runs', { body: [{ ...root, status: 'succeeded' }] })
  // The answers are used in turn: both failures come before the good one, which is left for "Try
  // again".
  fakeService.on(
    '/events?since=0',
    { status: 502 },
    { status: 502 },
    { body: { next: 1, lines: [answer('All done')] } },
  )
  open({ kind: 'run', id: 'r1' })
  await screen.findByText('The machine did not answer.')
  await press('Try again')
  await screen.findByText('All done')
  expect(screen.queryByText('The machine did not answer.')).toBeNull()
})

test('a follow-up and Stop go to the latest run of a chain', async () => {
  // Worked out per request: the run counts as cancelled from the first read after a cancel was
  // sent.
  const followUp = () => ({
    ...root,
    id: 'r2',
    status: fakeService.sent(/cancel/).length > 0 ? 'cancelled' : 'running',
    continues: 'r1',
    node: { depth: 1, parentRunId: 'r1' },
    scope: { instruction: 'And then' },
  })
  fakeService.on('GET /proxy/runs', () => ({ body: [{ ...root, status: 'succeeded' }, followUp()] }))
  open({ kind: 'run', id: 'r1' })
  // Stopping takes two presses: the first opens the question, the second confirms it.
  await press('Stop')
  await press('Stop agent')
  await screen.findByText('Stopped')
  expect(fakeService.sent(/cancel/).map(({ line }) => line)).toEqual([
    expect.stringMatching(/runs\/r2\/cancel$/),
  ])
  fireEvent.changeText(screen.getByLabelText(FIELD), 'Again')
  await press('Send')
  // No answer is set up for the start, so the send fails. The request is still recorded, and its
  // body shows which run it would continue.
  await screen.findByText(/^Could not start it/)
  expect(fakeService.sent('POST /proxy/runs').at(-1)?.body).toMatchObject({ continue: 'r2' })
})

test('typing does not build the thread again', async () => {
  fakeService.on('GET /proxy/runs', { body: [{ ...root, status: 'succeeded' }] })
  fakeService.on('/events?since=0', { body: { next: 1, lines: [answer('All done')] } })
  open({ kind: 'run', id: 'r1' })
  await screen.findByText('All done')
  // Forgets the calls that drew the thread at first, so that only those caused by typing count.
  jest.mocked(buildTaskThread).mockClear()
  fireEvent.changeText(screen.getByLabelText(FIELD), 'More')
  expect(buildTaskThread).not.toHaveBeenCalled()
})

// An empty list means the run is gone, while a failed read says nothing about the run and must not
// be shown as such.
test.each([
  [{ body: [] }, /no longer on the machine/],
  [{ status: 502 }, 'The machine did not answer.'],
])('a run that is not listed: %j', async (runs, text) => {
  fakeService.on('GET /proxy/runs', runs)
  open({ kind: 'run', id: 'r1' })
  await screen.findByText(text)
})

test('steps fold into work, and another session starts afresh', async () => {
  // Two tool calls make two steps. The result between them is no step of its own but marks the
  // first as failed.
  const items = [
    { seq: 0, kind: 'tool', tool: 'Bash', text: '{"command":"ls"}' },
    { seq: 1, kind: 'tool_result', text: 'Error: no' },
    { seq: 2, kind: 'tool', tool: 'Write', text: '{"file_path":"a.txt","content":"tea"}' },
  ]
  fakeService.on('/one/transcript', { body: { items, next: 3 } })
  fakeService.on('/two/transcript', { body: {} })
  open({ sid: 'one' })
  await press('Worked · 2 steps · 1 failed')
  await press(/Edited a.txt/)
  await screen.findByText('tea')
  // Another id gives the screen a new key, so nothing of the first session may remain in view.
  act(() => setRoute({ params: { node: 'n', ws: 'w', id: 'two' } }))
  await screen.findByText('Nothing said here yet.')
})
