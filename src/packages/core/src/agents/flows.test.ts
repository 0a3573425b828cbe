/*
 * Checks the flow and agent calls against a fake peer, and the run stream against a fake event
 * source. The first table makes each call twice, once for its request and result and once for its
 * failure; the second plays events into a stream and compares the states that come out.
 */
import { fakePeer } from '../fakePeer'
import * as flows from './flows'
import { type FleetSource, fleetSource, RunnerError } from './runs'

// A row holds the request line, the call, the expected body and the expected result. A result left
// out means {}, which is what the peer answers.
test.each<[string, (client: FleetSource) => Promise<unknown>, unknown?, unknown?]>([
  ['GET /flows?ws=w%201', (c) => flows.listFlows(c, 'w 1'), undefined, []],
  ['GET /agents', (c) => flows.listAgents(c), undefined, { agents: [], broken: [] }],
  ['POST /agents/a%2Fb/run?ws=w', (c) => flows.callAgent(c, 'a/b', 'go', 'w'), { task: 'go' }],
  ['GET /flows/file?name=a%26b&ws=w', (c) => flows.readFlow(c, 'a&b', 'w')],
  ['PUT /flows/file?ws=w', (c) => flows.writeFlow(c, { name: 'f' }, 'w'), { name: 'f' }],
  ['POST /flows/runs', (c) => flows.startFlowRun(c, 'f', 'w'), { name: 'f', ws: 'w' }],
  ['GET /flows/runs', (c) => flows.listFlowRuns(c), undefined, []],
  ['GET /flows/runs/r', (c) => flows.readFlowRun(c, 'r')],
  ['POST /flows/runs/r/approve', (c) => flows.approveFlowRun(c, 'r')],
  [
    'POST /flows/runs/r/answer',
    (c) => flows.answerFlowStep(c, 'r', 's', { n: 1 }),
    { step: 's', values: { n: 1 } },
  ],
  ['POST /flows/runs/r/cancel?ws=w', (c) => flows.cancelFlowRun(c, 'r', 'w')],
])('%s', async (...[line, call, body, result = {}]) => {
  // The second answer serves the repeated call below, where a 409 must reject as a RunnerError.
  const peer = fakePeer({ body: {} }, { status: 409, body: { error: 'busy' } })
  const client = fleetSource('', 't', peer.transport)
  expect(await call(client)).toEqual(result)
  expect([peer.sent[0]?.line, peer.sent[0]?.body]).toEqual([line, body])
  await expect(call(client)).rejects.toBeInstanceOf(RunnerError)
})

const RUNNING = 'state {"status":"running"}'

// A state after done is dropped, data that is not JSON gives no state, and the number 3 comes out
// as the text "3".
test.each([
  [
    [RUNNING, 'done "succeeded"', RUNNING],
    ['running', 'succeeded'],
  ],
  [[RUNNING, 'done running'], ['running']],
  [['done failed'], []],
  [['state {', 'state {"status":3}', 'error ', 'done failed'], ['3']],
])('the events %j give the states %j', (events, statuses) => {
  const target = new EventTarget()
  const close = jest.fn()
  class Source {
    constructor(address: string) {
      expect(address).toBe('/flows/runs/r/stream?ws=w&token=t')
    }
    addEventListener = (type: string, listener: (event: object) => void) =>
      target.addEventListener(type, listener)
    close = close
  }
  const states: unknown[] = []
  flows.streamFlowRun(fleetSource('', 't'), 'r', (state) => states.push(state), Source, 'w')
  // Events are cut at spaces and only the first two pieces are used, so the data in the table must
  // hold no space.
  for (const [type = '', data] of events.map((event) => event.split(' '))) {
    target.dispatchEvent(Object.assign(new Event(type), { data }))
  }
  expect(states).toEqual(statuses.map((status) => ({ status, steps: [] })))
  // Each row holds a done event, so the stream has to be closed in all of them.
  expect(close).toHaveBeenCalled()
})
