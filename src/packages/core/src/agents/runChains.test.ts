/*
 * Covers the way from run records to a readable task: chaining runs, choosing a base branch,
 * reading agent output into a transcript, and remembering models by thread. The helpers build run
 * records and output lines in the form that the readers expect.
 */
import { baseChoices, followUpInstruction, runChains } from './runChains'
import { chainReader, readableAnswer, runLinesToItems } from './runLog'
import { runRecord } from './runs'
import { parseThreadModels, rememberThreadModel } from './threadModels'

const run = (id: string, day: number, more = {}) => runRecord({ id, createdAt: `2026-01-0${day}`, ...more })!
const lines = (...events: object[]) => events.map((event) => JSON.stringify(event))
const part = (type: string, content: object) => ({ type, message: { content: [content] } })

test('runs are chained by what they continue, and a circle ends', () => {
  const chains = runChains([
    run('c', 5, { node: { parentRunId: 'b' } }),
    run('a', 1),
    run('b', 2, { continues: 'a' }),
    run('x', 3, { continues: 'y' }),
    run('y', 4, { continues: 'x' }),
  ])
  // `c` names its parent through `node` and `b` through `continues`, yet both land under `a`,
  // oldest first. `x` and `y` name each other, so each walk ends at the other one and they form
  // two chains, the later one first.
  expect(chains.map(({ runs }) => runs.map(({ id }) => id).join(''))).toEqual(['abc', 'y', 'x'])
})

test('a remote branch is a base only without a local namesake', () => {
  // `origin` has no branch part, `origin/HEAD` is left out by its name, and `origin/main` has a
  // local namesake.
  const remotes = ['origin', 'origin/main', 'origin/HEAD', 'origin/feature']
  expect(baseChoices({ current: 'main', branches: ['main', 'dev'], remotes })).toEqual([
    'dev',
    'origin/feature',
  ])
})

test('a growing chain is read on, and anew when its output starts over', () => {
  const read = chainReader()
  const output = lines(
    part('assistant', { type: 'tool_use', id: 't', name: 'Bash' }),
    part('user', { type: 'tool_result', tool_use_id: 't', content: [{ text: 'no' }], is_error: true }),
  )
  const chain = (first: string[]) =>
    read([
      { instruction: 'Do it', lines: first },
      {
        instruction: followUpInstruction('Do it', ' Again '),
        lines: lines(part('assistant', { type: 'text', text: 'Ok' })),
      },
    ])
  // Two asks, one tool call and one answer make four items. With the result line added, the second
  // ask moves from 2 to 3, so that run has to be numbered anew.
  expect(chain(output.slice(0, 1))).toHaveLength(4)
  expect(chain(output)).toEqual([
    { seq: 0, kind: 'user', text: 'Do it' },
    { seq: 1, kind: 'tool', tool: 'Bash', text: '{}' },
    { seq: 2, kind: 'tool_result', tool: 'Bash', text: 'no', failed: true },
    { seq: 3, kind: 'user', text: 'Again' },
    { seq: 4, kind: 'assistant', text: 'Ok' },
  ])
  // Without the line of the call, the fresh reader cannot know the tool, so the result carries no
  // name.
  expect(chain(output.slice(1))[1]).toEqual({ seq: 1, kind: 'tool_result', text: 'no', failed: true })
})

test('a codex command counts once, whichever of its events come', () => {
  const done = {
    type: 'item.completed',
    item: { id: '1', type: 'command_execution', command: 'ls', aggregated_output: 'a' },
  }
  // No start event comes here: the update gives nothing, the first completion gives both command
  // and output, and the repeated one gives nothing.
  const items = runLinesToItems(lines({ ...done, type: 'item.updated' }, done, done), 'codex')
  expect(items.map(({ text }) => text)).toEqual(['{"command":"ls"}', 'a'])
})

test.each([
  ['{"summary":"Done","files_changed":["a","b"]}', 'Done\n\nFiles: a, b'],
  ['{"tests_pass":true,"more":{},"status":"ok"}', 'tests pass: yes'],
  ['{"status":"ok","committed":true}', '{"status":"ok","committed":true}'],
])('the answer %s', (answer, read) => expect(readableAnswer(answer)).toBe(read))

test('the models of the newest threads are kept', () => {
  const stored = parseThreadModels('{"a":"x","b":"y","":"z","c":3}')
  expect([...rememberThreadModel(rememberThreadModel(stored, 'a', 'z'), 'd', 'w', 2).keys()]).toEqual([
    'a',
    'd',
  ])
  // An empty model forgets the thread. That `b` alone is left also shows that the empty name and
  // the number were not taken from the stored text.
  expect([...rememberThreadModel(stored, 'a', '').keys()]).toEqual(['b'])
})
