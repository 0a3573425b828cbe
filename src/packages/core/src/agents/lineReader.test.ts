/*
 * Checks the line reader on sequences of lines, because what a line gives depends on the lines
 * before it, and then checks which proposal is picked from an agent's reply.
 */
import { agentLineReader } from './lineReader'
import { parseProposeReply } from './unitPrompts'

const token = (text: string) => ({
  type: 'stream_event',
  event: { type: 'content_block_delta', delta: { type: 'text_delta', text } },
})
const message = (...content: object[]) => ({ type: 'assistant', message: { content } })
const item = (type: string, id: string, text: string) => ({ item: { type, id, text } })

// A row holds a title, a dialect, the lines and the piece expected for each line; an empty object
// means that the line adds nothing.
test.each<[string, string, unknown[], object[]]>([
  [
    'a streamed message is not repeated whole',
    'claude',
    [token('Hi'), message({ type: 'text', text: 'Hi' }), 'noise', { type: 'result', result: '' }],
    [{ delta: 'Hi', token: true }, {}, {}, { result: '' }],
  ],
  [
    'items grow, and stand apart',
    'codex',
    [
      item('agent_message', '1', 'Hel'),
      item('agent_message', '1', 'Hello'),
      item('agent_message', '2', 'Bye'),
    ],
    [{ delta: 'Hel' }, { delta: 'lo' }, { delta: '\n\nBye' }],
  ],
  [
    'plain lines are text',
    'any',
    [' one ', '', 'null', 'two'],
    [{ delta: 'one' }, {}, {}, { delta: '\ntwo' }],
  ],
  [
    'streamed thinking silences whole thinking',
    'any',
    [
      item('reasoning', '1', 'a'),
      item('reasoning', '2', 'b'),
      { type: 'thought', data: 'c' },
      item('reasoning', '3', 'd'),
    ],
    [{ thinking: 'a' }, { thinking: '\n\nb' }, { thinking: 'c' }, {}],
  ],
  [
    'tools are named with their argument',
    'opencode',
    [
      message({ type: 'tool_use', name: 'Read', input: { path: ' ', file_path: ' a.ts ' } }),
      { type: 'tool_use', part: { type: 'tool' } },
    ],
    [{ action: { name: 'Read', detail: 'a.ts' } }, { action: { name: 'tool' } }],
  ],
])('%s', (_, dialect, lines, pieces) => {
  // One reader takes the whole row, as its memory is what is tested. Strings go in raw, so `null`
  // is read as JSON without fields, while `noise` is no JSON at all.
  const read = agentLineReader(dialect)
  expect(lines.map((line) => read(typeof line === 'string' ? line : JSON.stringify(line)))).toEqual(pieces)
})

// A proposal in the result wins over one in the text. Within the text the last object with a
// `flow` counts, even between stray braces, and an unclosed one gives null.
test.each([
  ['{"flow":1}', '{"flow":2}', { flow: 1 }],
  ['Done', '} {"flow":2} and {"flow":{"id":3}} then {"other":4} {', { flow: { id: 3 } }],
  [null, '{"flow": {', null],
])('the proposal of %j and %j', (result, text, found) =>
  expect(parseProposeReply(result, text)).toEqual(found),
)
