/*
 * Checks the event-stream parser by the values that reach its callback. The `read` helper keeps
 * those delivered during `push` apart from those that only `end` releases, so the cases also fix
 * the moment of delivery.
 */
import { processorMs } from '../processorMs'
import { createEventParser, encodeEvent } from './eventStream'

const read = (chunks: string[]) => {
  const values: unknown[] = []
  const parser = createEventParser((value) => values.push(value))
  for (const chunk of chunks) parser.push(chunk)
  const pushed = values.length
  parser.end()
  // The second `end` must deliver nothing; a remainder that was not cleared would show up twice in
  // `ended`.
  parser.end()
  return { pushed: values.slice(0, pushed), ended: values.slice(pushed) }
}

test('a frame split anywhere arrives once, when its closing pair is there', () => {
  const text = encodeEvent({ type: 'text', delta: 'a\nb' })
  // The cuts include both ends, which gives an empty piece, and the place between the two closing
  // line feeds.
  for (let cut = 0; cut <= text.length; cut += 1) {
    expect(read([text.slice(0, cut), text.slice(cut)])).toEqual({
      pushed: [{ type: 'text', delta: 'a\nb' }],
      ended: [],
    })
  }
})

test.each<[string, string, unknown[], unknown[]]>([
  ['several frames in one piece', 'data: 1\n\ndata:2\n\ndata:  "x"\n\n', [1, 2, 'x'], []],
  ['one value over several data lines', 'data: {"a":\ndata: 1}\n\n', [{ a: 1 }], []],
  ['line ends with a carriage return inside a frame', 'event: x\r\ndata: 1\r\n\n', [1], []],
  ['a boundary of carriage returns only ends with the stream', 'data: 1\r\n\r\n', [], [1]],
  ['three line feeds in a row', 'data: 1\n\n\ndata: 2\n\n', [1, 2], []],
  ['comments and other fields only', ': hi\n\nevent: x\nid: 4\n\ndata\n\n', [], []],
  ['a frame without its closing pair', 'data: 1\n\ndata: 2', [1], [2]],
  ['values that are no objects', 'data: null\n\ndata: 42\n\n', [null, 42], []],
  ['broken frames between good ones', 'data: 1\n\ndata: {\n\ndata:\n\ndata: 2\n\n', [1, 2], []],
])('%s', (_, text, pushed, ended) => {
  expect(read([text])).toEqual({ pushed, ended })
})

test('a failure of the callback comes out of push, and the frames behind it are still delivered', () => {
  const values: unknown[] = []
  const parser = createEventParser((value) => {
    if (value === 1) throw new Error('full')
    values.push(value)
  })
  expect(() => parser.push('data: 1\n\ndata: 2\n\n')).toThrow('full')
  // The throw ended the first `push` before frame 2 had its turn. An empty piece is enough to
  // deliver it, and frame 1 does not come again.
  parser.push('')
  expect(values).toEqual([2])
})

test('a long frame in small pieces is searched once', () => {
  const parser = createEventParser(() => {})
  const started = processorMs()
  // No piece holds a line feed, so the frame grows to 1.35 million characters; searching it anew
  // each time would take quadratic time.
  for (let piece = 0; piece < 50_000; piece += 1) parser.push('data: "a long line of text"')
  expect(processorMs() - started).toBeLessThan(1000)
})
