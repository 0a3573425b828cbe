/*
 * Runs the proposal screen against a fake service, from the loaded map to the verdict. The setup
 * before each test answers the map and the run so that they succeed, and a test replaces just the
 * replies it is about. What was sent is checked as well as what is shown, since stopping a run
 * leaves its trace only in the requests.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { ProposeScreen } from './ProposeScreen'
import { parseSseTranscript } from './transcript'

const CREATE = 'POST /proxy/runs'
const run = (status: string, error?: string) => ({ body: { run: { id: 'r', status, error } } })
/**
 * The line is encoded twice: the agent's message is JSON, and the event carries that JSON as a
 * string. The last event has no empty line after it, so the reader must also accept an end without
 * one.
 */
const transcript = (text: string) => () => {
  const line = JSON.stringify({ type: 'assistant', message: { content: [{ type: 'text', text }] } })
  return new Response(`event: line\ndata: ${JSON.stringify(line)}\n\nevent: done\ndata: succeeded`)
}

beforeEach(() => {
  signInAs()
  setRoute({ params: { node: 'm', ws: 'tea', target: 'bill' } })
  fakeService.on('/map', {
    body: { nodes: [{ id: 'bill', level: 'sym', path: 'till/bill.js', name: 'addUp' }] },
  })
  fakeService.on(CREATE, { body: { id: 'r' } })
  fakeService.on('/runs/r', run('succeeded'))
})
// The timeout test switches to fake timers, which would otherwise stay on for the tests after it.
afterEach(() => jest.useRealTimers())

// Covers both kinds of line end, two data lines joined into one text, an event that is passed
// over, and a status in quotes after an event name with a trailing blank.
test('a transcript is read by events, the last one also without its empty line', () => {
  expect(
    parseSseTranscript(
      'event: line\r\ndata: a\r\ndata: b\r\n\r\nevent: ping\n\nevent: done \ndata: "failed"',
    ),
  ).toEqual({ lines: ['a\nb'], status: 'failed' })
})

test('the flow of the reply is judged by the machine, and the verdict shown', async () => {
  fakeService.on('/stream', transcript('Here: {"flow":{"id":"f"},"rationale":"Because."}'))
  const steps = [{ block: 'print', blade: 'effect', decision: 'ask', gated: true }]
  fakeService.on('/flows/validate', { body: { ok: true, plan: { steps } } })
  draw(<ProposeScreen />)
  await screen.findByText('effect · gate · ask')
  // One tick for each working phase.
  expect(screen.getAllByText('✓')).toHaveLength(4)
  expect(screen.getByText('Because.')).toBeTruthy()
  // Only the graph goes to the runner; the rationale stays behind.
  expect(fakeService.sent('/flows/validate')[0]?.body).toEqual({ id: 'f' })
  expect(fakeService.sent(CREATE).map(({ body }) => body)).toMatchObject([
    { readOnly: true, scope: { blockIds: ['bill'] } },
  ])
})

test.each([
  ['/stream', transcript('No idea.'), /carries no graph/],
  ['/stream', { status: 502 }, 'transcript fetch failed: runner 502'],
  ['/runs/r', run('failed', 'out of tokens'), 'out of tokens'],
  [CREATE, { status: 503, body: { error: 'node_offline', message: 'Away.' } }, /The machine is offline/],
  ['/map', { body: { nodes: [] } }, 'This node is no longer on the map.'],
])('a failure at %s is told (case %#)', async (door, reply, told) => {
  fakeService.on(door, reply)
  draw(<ProposeScreen />)
  await screen.findByText(told)
})

test('an address without a unit says so and waits for nothing', () => {
  setRoute({ params: {} })
  draw(<ProposeScreen />)
  screen.getByText('This node is no longer on the map.')
  screen.getByRole('button', { name: 'Close' })
})

// The reply to the create request is held back, so the cancel comes while the run has no id yet.
// Once the id arrives, the run must be cancelled and never polled.
test('a cancel while the run is being created stops that run too', async () => {
  const create = fakeService.hold(CREATE)
  draw(<ProposeScreen />)
  await waitFor(() => expect(fakeService.sent(CREATE)).toHaveLength(1))
  fireEvent.press(screen.getByText('Cancel'))
  await screen.findByText('Cancelled.')
  create({ body: { id: 'r' } })
  await waitFor(() => expect(fakeService.sent('/runs/r/cancel')).toHaveLength(1))
  expect(fakeService.sent('/runs/r')).toEqual([])
})

test('a run that does not finish in five minutes is stopped', async () => {
  jest.useFakeTimers()
  fakeService.on('/runs/r', run('running'))
  draw(<ProposeScreen />)
  await screen.findByText('The agent is thinking…')
  // The limit is 300,000 ms and is checked after each poll. With a poll every 3,000 ms it is first
  // exceeded at about 303,000, so 310,000 leaves some room.
  await act(() => jest.advanceTimersByTimeAsync(310_000))
  expect(screen.getByText(/did not finish in 5 minutes/)).toBeTruthy()
  expect(fakeService.sent('/runs/r/cancel')).toHaveLength(1)
})
