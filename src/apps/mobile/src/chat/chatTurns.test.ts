/*
 * Checks how stream events fold into the elements of an answer, and how turns become text for a
 * model or for speech. Events run through applyEvent from an empty list, so each expected list
 * shows what their order does.
 */
import { type ChatStreamEvent, chatStreamEvent } from '../data/port/chatEvents'
import { applyEvent, type ChatTurn, type TurnElement } from './chatTurns'
import { spokenTurn, threadToMessages } from './turnText'

const fold = (...events: ChatStreamEvent[]) => events.reduce<TurnElement[]>(applyEvent, [])
const text = (delta: string): ChatStreamEvent => ({ type: 'text', delta })
const tool = (phase: 'start' | 'end', summary: string): ChatStreamEvent => ({
  type: 'tool',
  phase,
  name: 'grep',
  summary,
})
const cards = (...ids: string[]) => ids.map((id) => ({ id, name: id }))

test('text grows only at the end, and a tool closes its latest open line', () => {
  // Both tools share a name, so the end takes the second, still open line and replaces its summary
  // 2 with 3. It does so in place: b stays last, and c joins it as bc.
  expect(
    fold(text('a'), tool('start', '1'), tool('start', '2'), text('b'), tool('end', '3'), text('c')),
  ).toEqual([
    { k: 'text', h: 'a' },
    { k: 'tool', name: 'grep', summary: '1', done: false },
    { k: 'tool', name: 'grep', summary: '3', done: true },
    { k: 'text', h: 'bc' },
  ])
})

test.each(['error', undefined])('a tool event of the phase %p closes the line too', (phase) => {
  // Built by the reader, since the tool helper's type admits only start and end.
  const event = chatStreamEvent({ type: 'tool', phase, name: 'grep', summary: 'no' })!
  expect(fold(tool('start', '1'), event)).toEqual([{ k: 'tool', name: 'grep', summary: 'no', done: true }])
})

test('new cards join the latest canvas; an event without news gives the same list', () => {
  const elements = fold({ type: 'suggest', blocks: cards('a') }, text('x'), {
    type: 'suggest',
    blocks: cards('a', 'b'),
  })
  expect(elements[0]).toEqual({ k: 'canvas', blocks: cards('a', 'b') })
  // toBe asks for the very same array: b is already on the canvas, and below no grep line is open
  // to close.
  expect(applyEvent(elements, { type: 'suggest', blocks: cards('b') })).toBe(elements)
  expect(applyEvent(elements, tool('end', ''))).toBe(elements)
})

test('models are told what was said and shown, and only what was said is spoken', () => {
  const answer: ChatTurn = {
    id: '2',
    who: 'mic',
    els: [
      { k: 'thinking', h: 'hm' },
      { k: 'text', h: '# **Use** `ls`\n```sh\nls\n```' },
      { k: 'canvas', blocks: cards('a', 'b') },
      { k: 'chips', items: ['Yes', 'No'].map((label) => ({ id: label, label, prompt: '' })) },
    ],
  }
  const failed: ChatTurn = { id: '3', who: 'mic', els: [{ k: 'error', message: 'no_answer' }] }
  // The failed turn yields no message, and the thinking is left out.
  expect(threadToMessages([{ id: '1', who: 'you', h: '', images: 2 }, answer, failed])).toEqual([
    { role: 'user', content: '[images attached: 2]' },
    { role: 'assistant', content: '# Use ls\n\nls\n\n[показал блоки: a, b]\n[предложил: Yes / No]' },
  ])
  // Excluding every [ keeps the bracketed notes on blocks and choices out of speech.
  expect(spokenTurn(answer)).toMatch(/^Use ls[^[]*$/)
})
