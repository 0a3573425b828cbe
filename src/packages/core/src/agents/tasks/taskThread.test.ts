/*
 * Checks the task view from single tool calls up to whole threads and grouped lists. Small
 * builders make transcript entries, which `buildTaskThread` joins, counts and titles, so most of
 * the reading and editing code is tested through its output. Summaries, failure signs and grouping
 * are also tested directly.
 */
import type { TranscriptItem } from '../threads'
import { groupTasks, taskRowOf } from './taskGroups'
import { buildTaskThread } from './taskThread'
import { resultFailed, toolLine } from './toolCalls'

/**
 * A string goes in unchanged, which lets a case give a plain text or JSON that was cut short.
 */
const call = (tool: string, input: object | string) => ({
  kind: 'tool',
  tool,
  text: typeof input === 'string' ? input : JSON.stringify(input),
})
const result = (tool: string | undefined, text: string) => ({ kind: 'tool_result', tool, text })
/**
 * The position becomes `seq`, and so the item keys expected below are positions in this list.
 */
const numbered = (...items: { kind: string; text: string }[]): TranscriptItem[] =>
  items.map((item, seq) => ({ ...item, seq }))
const PATCH = '*** Begin Patch\n*** Delete File: /shop/a\n*** Add File: b\n+x\n*** End Patch'

test.each<[string, object | string, string]>([
  ['Read', { file_path: '/shop/src/a.ts' }, 'Read src/a.ts'],
  ['Read', { file_path: '/shopping/a.ts' }, 'Read /shopping/a.ts'],
  ['shell', { command: ['/usr/bin/zsh', '-c', '\nls -l\npwd'] }, 'Ran ls -l'],
  ['shell', { cmd: ['fish', '-c', 'ls'] }, 'Ran fish -c ls'],
  ['Bash', '{"command": "echo \\"hi\\"", "descr', 'Ran echo "hi"'],
  ['Bash', {}, 'Ran a command'],
  ['Task', { prompt: '\n Look around\nwell' }, 'Agent: Look around'],
  ['apply_patch', { input: PATCH }, 'Edited a, b'],
  ['', 'plain\nwords', 'tool: plain'],
  ['Grep', { pattern: 'x'.repeat(84) }, `Searched for ${'x'.repeat(82)}…`],
])('%s with %j', (tool, input, line) => {
  // The root's closing slash is ignored, and "/shopping" does not count as inside "/shop". In the
  // Grep case "Searched for " has 13 characters, so 84 more make 97; the limit of 96 leaves room
  // for 82 and the ellipsis.
  expect(toolLine(tool, call(tool, input).text, '/shop/')).toBe(line)
})

test.each([
  ['  Error: no', true],
  ['This Bash command contains multiple operations. The following part requires approval: rm', true],
  ['{"exit_code": 2}', true],
  ['{"exit_code": 0}', false],
  [`${'x'.repeat(2048)}"exit_code": 2`, false],
])('failure of result %#', (text, failed) => expect(resultFailed(text)).toBe(failed))

// Two Bash calls wait. The Read result matches neither and becomes an item of its own, the first
// Bash result goes to call a, and the nameless one to call b, which is all that still waits. The
// early thread shares its entries with the later one, so the last check proves that results do not
// leak through the cache.
test('results find their calls, also when the thread is built again', () => {
  const items = numbered(
    call('Bash', { command: 'a' }),
    call('Bash', { command: 'b' }),
    result('Read', 'stray'),
    result('Bash', 'Error: a'),
    result(undefined, 'b'),
  )
  const early = buildTaskThread({ items: items.slice(0, 2) })
  expect(buildTaskThread({ items }).items).toMatchObject([
    { summary: 'Ran a', result: 'Error: a', failed: true },
    { summary: 'Ran b', result: 'b', failed: false },
    { summary: 'Read result: stray', detail: '' },
  ])
  expect(early.items[0]).not.toHaveProperty('result')
})

test('files add up the edits that did not fail', () => {
  const { header, items, files } = buildTaskThread({
    entry: { project: '/shop', agent: 'shell' },
    page: { agent: 'codex', live: true },
    items: numbered(
      { kind: 'user', text: '\n Mend it\nplease' },
      call('apply_patch', PATCH),
      call('Write', { file_path: '/shop/a', content: '1\n2\n' }),
      call('Edit', { file_path: 'b', old_string: 'x', new_string: 'y' }),
      call('MultiEdit', { file_path: 'c', edits: [{ new_string: 'z' }] }),
      result('MultiEdit', '<tool_use_error>no'),
      call('Write', '{"file_path":"d","content":"cut'),
      { kind: 'system', text: ' conversation compacted ' },
    ),
  })
  // Entry 5 is a result that was joined to call 4, so it has no key here.
  expect(items.map(({ key }) => key)).toEqual(['0', '1:0', '1:1', '2', '3', '4', '6', '7'])
  expect(items.slice(-2)).toMatchObject([{ partial: true }, { tone: 'info' }])
  // File a is deleted and then written with two lines, so it ends as created. File b gains one
  // line from the patch and one from the edit, which also removes one. The edit of c failed and is
  // left out, and d was cut short, so it counts no lines.
  expect(files.map((file) => [file.path, file.change, file.edits, file.added])).toEqual([
    ['a', 'created', 2, 2],
    ['b', 'created', 2, 2],
    ['d', 'modified', 1, 0],
  ])
  expect(header).toMatchObject({
    title: 'Mend it',
    projectName: 'shop',
    agent: 'codex',
    status: 'waiting',
    added: 4,
    removed: 1,
  })
})

test('conversations are grouped by project, the newest first', () => {
  const row = (id: string, day: number, project?: string) =>
    taskRowOf(
      { id, kind: 'agent', agent: 'claude', preview: `Talk ${id}`, project, lastActivity: `2026-01-0${day}` },
      'mac',
    )!
  const rows = [row('x', 1, 'C:\\shop'), row('y', 2), row('z', 3, 'C:\\shop')]
  const told = (query: string) =>
    groupTasks(rows, { query }).map((group) => [group.projectName, ...group.tasks.map(({ id }) => id)])
  expect(told('')).toEqual([
    ['shop', 'z', 'x'],
    ['No project', 'y'],
  ])
  // The word "shop" leaves out y, which has no project, and "x" leaves out z.
  expect(told(' SHOP  x')).toEqual([['shop', 'x']])
})
