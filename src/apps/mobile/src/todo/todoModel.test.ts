import { type BoardCard, readCard } from '@corvane/core/board/cards'
import { addTodoFromMessage, type TodoSkill } from './addTodoFromMessage'
import { doneTodayTodos, groupTodos, makeTodo, mergePull, openTodos, patchTodo } from './todoModel'

/**
 * Goes through `readCard`, as cards read from the device do.
 */
const todo = (id: string, more: Partial<BoardCard> = {}) =>
  readCard({ id, kind: 'todo', title: id, ...more }) as BoardCard
const ids = (cards: BoardCard[]) => cards.map(({ id }) => id).join('')

test('a new item stands on top, and loses nothing of a long text', () => {
  const title = 'x'.repeat(600)
  // The archived card has the lowest `ord`, yet the new item goes just above the live one: -2
  // gives -3.
  const cards = [todo('a', { ord: -2 }), todo('b', { ord: -10, archivedAt: 1 })]
  expect(makeTodo({ title }, cards)).toMatchObject({ ord: -3, title: title.slice(0, 500), body: title })
  expect(makeTodo({ title: ' ' }, cards)).toBeNull()
})

test('a patch removes with null, and never empties the title', () => {
  // The strict comparison also fails on a key left as undefined, so the area has to be deleted,
  // not blanked.
  const patched = patchTodo(todo('a', { area: 'home', doneAt: 1 }), { title: ' ', area: null }, 9)
  expect(patched).toStrictEqual(todo('a', { doneAt: 1, updatedAt: 9 }))
})

test('the spill shows only under its own filter, and "done today" slides', () => {
  const cards = [
    todo('a', { whenBucket: 'later' }),
    todo('s', { area: 'spill' }),
    todo('d', { area: 'spill', doneAt: 0 }),
  ]
  expect([ids(openTodos(cards, 'all')), ids(openTodos(cards, 'spill'))]).toEqual(['a', 's'])
  expect(groupTodos(openTodos(cards, 'all')).map(({ bucket }) => bucket)).toEqual([
    'today',
    'later',
    'someday',
  ])
  // The item was done at 0. One millisecond short of a day it still shows; at the full day it is
  // gone.
  expect([86_399_999, 86_400_000].map((now) => ids(doneTodayTodos(cards, now)))).toEqual(['d', ''])
})

test('a pull keeps only those local changes that still wait', () => {
  const local = [todo('a', { title: 'mine' }), todo('gone')]
  // Only "a" survives, in its local form, because its put waits. The waiting archive removes "b",
  // "gone" has no put and is not at the service, and "c" and "t" are archived or of another kind.
  const remote = [todo('a'), todo('b'), todo('c', { archivedAt: 1 }), todo('t', { kind: 'ticket' })]
  expect(
    mergePull(local, remote, [
      { op: 'put', cardId: 'a', at: 0 },
      { op: 'archive', cardId: 'b', at: 0 },
    ]),
  ).toEqual([local[0]])
})

/**
 * Just long enough to count as a message; the second case cuts one character and stays with the
 * plain add.
 */
const MESSAGE = 'm'.repeat(80)
const task = async () => ({ title: 'Task', body: 'By noon', checklist: ['one'], tags: [] })

test.each<[string, string, 'todo' | 'decision', TodoSkill['skill'], Partial<BoardCard>]>([
  ['a message', MESSAGE, 'todo', task, { title: 'Task', body: `By noon\n\n${MESSAGE}` }],
  ['a short text', MESSAGE.slice(1), 'todo', task, { title: MESSAGE.slice(1) }],
  ['a decision', MESSAGE, 'decision', task, { title: MESSAGE, kind: 'decision' }],
  ['no task in it', MESSAGE, 'todo', async () => 'none', { title: MESSAGE }],
  ['a failing model', MESSAGE, 'todo', () => Promise.reject(new Error('no')), { title: MESSAGE }],
])('the task skill with %s', async (_name, text, kind, skill, card) => {
  const add: TodoSkill['add'] = (title, options) => makeTodo({ title, ...options }, [])
  const added = await addTodoFromMessage(text, { kind }, { ready: () => true, skill, add })
  expect(added).toMatchObject({ card, bySkill: card.title === 'Task' })
})
