/*
 * Runs the core's `streamRun` on an `EventStreamSource` whose HTTP answer is a fixed text, and
 * collects the lines and the outcome in one list.
 */
import { streamRun } from '@corvane/core/agents/runs'
import { EventStreamSource } from './eventStreamSource'

/**
 * Jest lifts `jest.mock` above the imports and lets its factory use only outer variables whose
 * names begin with "mock".
 */
let mockBody = ''
jest.mock('../http', () => ({ http: async () => new Response(mockBody) }))

const follow = (body: string) =>
  new Promise<unknown[]>((end) => {
    mockBody = body
    const heard: unknown[] = []
    const handlers = {
      onLine: (line: string) => heard.push(line),
      onDone: (status: string) => end([...heard, status]),
      onError: () => end([...heard, 'lost']),
    }
    streamRun('https://app.example/runs/1/stream', handlers, EventStreamSource)
  })

test.each([
  ['to its end', 'event: done\ndata: succeeded\n\n', 'succeeded'],
  ['until it is lost', '', 'lost'],
])('a client that takes an event source follows the stream %s', async (_, rest, end) => {
  // With nothing after the two lines, the stream closes without a `done` event, and the source's
  // "error" becomes `lost`.
  expect(await follow(`event: line\ndata: "one"\n\nevent: line\ndata: two\n\n${rest}`)).toEqual([
    'one',
    'two',
    end,
  ])
})
