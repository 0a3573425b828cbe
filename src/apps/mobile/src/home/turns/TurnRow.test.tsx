/*
 * Draws one TurnRow at a time and checks what a reader sees and can press. The part comes from the
 * real turnDivider, so the elements pass through the same division as in the app, while saving a
 * note and opening a link are mocked. The table covers which line shows for which elements; the
 * tests after it cover state that changes between presses: the streaming flag of the chat store,
 * and a save that outlives its row.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useChatStore } from '../../chat/chatStore'
import type { TurnElement } from '../../chat/chatTurns'
import { RowMemory } from '../../controls/frame/scrolling/rowMemory'
import { longTexts } from '../../controls/markdown/longTexts'
import { addNote } from '../../knowledge/adding'
import { openOutside } from '../../platform/links'
import { draw } from '../../testing/draw'
import { TurnRow } from './TurnRow'
import { turnDivider } from './turnParts'

// Jest lifts these mocks above the imports, so TurnRow already gets the fakes when it loads.
jest.mock('../../knowledge/adding', () => ({ addNote: jest.fn() }))
jest.mock('../../platform/links', () => ({ openOutside: jest.fn(async () => {}) }))

/**
 * Takes the first part only, which is enough for answers as short as these. Each call makes its
 * own divider, so nothing is carried over from an earlier draw.
 */
const answer = (els: TurnElement[], streaming = false, onChoice = () => {}) => {
  const [part] = turnDivider(longTexts())({ id: 'a', who: 'mic', els }).parts
  return <TurnRow part={part!} index={0} still streaming={streaming} onChoice={onChoice} />
}
const text = (length: number): TurnElement => ({ k: 'text', h: 'a'.repeat(length) })
const WORKING = 'BOKO is working…'
const SAVE = '＋ save to my knowledge'

// Columns: the line looked for, the elements, whether the answer is streaming, whether the line
// shows. The texts of 40 and 39 characters pin the limit from which saving is offered.
// 'constructor' is a name that every plain object inherits, so it must still end in the general
// error text. A size of 0 must print as '0 B'. Of four tasks three are named, and the fourth
// counts as the effect.
test.each<[string, TurnElement[], boolean, boolean]>([
  [
    WORKING,
    [
      { k: 'via', label: 'x' },
      { k: 'route', message: 'y' },
    ],
    true,
    true,
  ],
  [WORKING, [{ k: 'thinking', h: 'x' }], true, false],
  [SAVE, [text(40)], false, true],
  [SAVE, [text(39)], false, false],
  [SAVE, [text(40)], true, false],
  [SAVE, [{ k: 'tool', name: 'save_note', summary: '', done: true }, text(40)], false, false],
  ['BOKO did not answer. Try again.', [{ k: 'error', message: 'constructor' }], false, true],
  ['Wake machine', [{ k: 'route', message: 'auto_machine_asleep', wake: 'm' }], false, true],
  [
    'text/plain · 0 B',
    [{ k: 'artifact', artifact: { title: 't', media: 'text/plain', size: 0 } }],
    false,
    true,
  ],
  [
    'a · b · c · 1 effect → gate',
    [{ k: 'run', tasks: [...'abcd'].map((blockId) => ({ blockId, side: blockId === 'd' ? 'effect' : '' })) }],
    false,
    true,
  ],
])('%j with %j while streaming is %j: %j', (line, els, streaming, shown) => {
  // The query gives null where getByText would throw, so one line serves both outcomes.
  draw(answer(els, streaming))
  expect(screen.queryByText(line) !== null).toBe(shown)
})

test('the replies that an answer offers look and are disabled while BOKO writes', () => {
  const onChoice = jest.fn()
  draw(
    answer(
      [{ k: 'chips', items: [{ id: 's', label: 'Shorter', prompt: 'Make it shorter' }] }],
      false,
      onChoice,
    ),
  )
  // The row's own streaming prop stays false throughout: the chip has to follow the store by
  // itself.
  act(() => useChatStore.setState({ streaming: true }))
  fireEvent.press(screen.getByRole('button', { name: 'Shorter', disabled: true }))
  expect(onChoice).not.toHaveBeenCalled()
  // The store is shared by the whole module, so this also leaves it as the next test expects it.
  act(() => useChatStore.setState({ streaming: false }))
  fireEvent.press(screen.getByRole('button', { name: 'Shorter', disabled: false }))
  expect(onChoice).toHaveBeenCalled()
})

test('an answer is saved once, also after a failure, two quick presses and a scroll away', async () => {
  let finish = (_: string) => {}
  // The first call fails and later ones get one promise that stays pending until finish is called.
  // The promise runs its callback at once, so finish is already the real resolver before the first
  // press.
  jest
    .mocked(addNote)
    .mockRejectedValueOnce(new Error('full'))
    .mockReturnValue(new Promise((resolve) => (finish = resolve)))
  // Both draws use this one element and so the same Map, through which the second finds what the
  // first left.
  const row = <RowMemory value={new Map()}>{answer([text(40)])}</RowMemory>
  const { unmount } = draw(row)
  // Awaited so that the failure has settled before the next press; otherwise that press would meet
  // a save still running.
  await act(async () => fireEvent.press(screen.getByText(SAVE)))
  fireEvent.press(screen.getByText(SAVE))
  fireEvent.press(screen.getByText(SAVE))
  unmount()
  draw(row)
  fireEvent.press(screen.getByText(SAVE))
  // Four presses, two calls: the one that failed and the one still pending.
  expect(addNote).toHaveBeenCalledTimes(2)
  await act(async () => finish('doc'))
  expect(screen.getByText('✓ saved to my knowledge')).toBeTruthy()
})

test('only web and mail links lead out of the app, and a source opens its passage', () => {
  const h = '3. [web](https://a.example) [path](/profile) ![cat](/c.png)'
  draw(
    answer([
      { k: 'text', h },
      { k: 'sources', items: [{ docId: 'a b', ord: 0, title: 'Tea', label: 'p. 2' }] },
    ]),
  )
  // The list is numbered from 1, although its source begins with 3.
  expect(screen.getByText('1.')).toBeTruthy()
  expect(screen.getByText('web path [cat]')).toBeTruthy()
  // getByRole throws on more than one match, so this also shows that the path and the picture did
  // not become links.
  fireEvent.press(screen.getByRole('link'))
  expect(openOutside).toHaveBeenCalledWith('https://a.example')
  fireEvent.press(screen.getByText('[1] Tea · p. 2'))
  // The space in the id is encoded, and passage 0 stays in the address although it is falsy.
  expect(router.push).toHaveBeenCalledWith('/knowledge?doc=a%20b&ord=0')
})
