/*
 * Checks the pults from the plain functions of the model up to both screens, drawn over a fake
 * router, service and machines. The tables pin the layout and the targets of presses, and the
 * drawn tests answer requests and look at what the person sees. Each test starts signed in,
 * because the account's pults are fetched only then.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { claimPrompt } from '../controls/frame/promptHandoff'
import { drawOver, list } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { removeScreen, setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { PultScreen } from './PultScreen'
import { PultsScreen } from './PultsScreen'
import { actionTarget, PHONE_PULT, tileRows, toolTarget } from './pultModel'

/**
 * Built on the sound built-in document with an id of its own, since a second `phone` would be
 * filtered out. The source of its only tile is the name of an object member, and must still count
 * as unknown.
 */
const SHOP = {
  ...PHONE_PULT,
  id: 'shop',
  name: 'Shop',
  targets: 'both',
  mobile: { tiles: [{ id: 'f', kind: 'status', source: 'constructor' }] },
}
const DESKTOP = { kind: 'desktop' }

beforeEach(() => signInAs())

test.each([
  ['sss', [2, 1]],
  ['sms', [1, 1, 1]],
  ['lss', [1, 2]],
  ['', []],
])('tiles of the sizes "%s" stand in rows of %j', (sizes, counts) => {
  // Every letter becomes a tile with that letter as its id, so ids repeat; the layout looks only
  // at the size.
  const tiles = [...sizes].map((size) => ({ id: size, kind: 'machine' as const, size: size as 's' }))
  expect(tileRows(tiles).map((row) => row.length)).toEqual(counts)
})

// `constructor` would find something in a plain object, and the worker brings a web address that
// only a link may open.
test.each([
  ['builtin', 'door:code', undefined, { kind: 'route', href: '/files' }],
  ['builtin', 'constructor', undefined, DESKTOP],
  ['worker', 'board', 'https://a.example', DESKTOP],
  ['link', 'a', 'https://a.example', { kind: 'url', url: 'https://a.example' }],
  ['link', 'a', 'HTTPS://a.example', DESKTOP],
] as const)('a %s tool %s %s', (kind, id, url, target) => {
  expect(toolTarget({ kind, id, url, name: 'Tool', group: null, pinned: false })).toEqual(target)
})

test.each([
  [
    { tool: 'shell', command: 'todo' },
    { kind: 'route', href: '/runs' },
  ],
  [{ tool: 'gone', command: 'todo' }, DESKTOP],
  [{ command: 'todo' }, { kind: 'route', href: '/todo' }],
  [{ command: 'toString' }, DESKTOP],
])('an action tile with %j', (fields, target) => {
  expect(actionTarget(PHONE_PULT, { id: 't', kind: 'action', ...fields })).toEqual(target)
})

test('the list holds the built-in pult once, and only those shells that are sound and meant for the phone', async () => {
  // Of the four shells only the last adds a card: the first repeats the built-in id, `desk` is
  // meant for the desktop, and `Bad` differs from the shop in nothing but its refused id.
  fakeService.on('/api/shells', {
    body: { shells: [PHONE_PULT, { ...SHOP, id: 'desk', targets: 'desktop' }, { ...SHOP, id: 'Bad' }, SHOP] },
  })
  drawOver(list(), <PultsScreen />)
  // The built-in card is there from the start, so the test waits for the shop's line before it
  // counts the cards.
  await screen.findByText('1 tiles · computer and phone')
  expect(screen.getAllByTestId(/^pult-/).map(({ props }) => props.testID)).toEqual([
    'pult-phone',
    'pult-shop',
  ])
  expect(screen.queryByText(/^Build your own/)).toBeNull()
})

test.each([
  [{ body: { shells: [SHOP] } }, 'not on this phone yet'],
  [{ status: 500 }, 'No machine'],
])('a link to a pult of the account waits for the list', async (reply, shown) => {
  // The held answer keeps the list loading, and the built-in pult must not show in the meantime.
  // Afterwards the shop appears, or, since a 500 reads as an empty list, the built-in pult with
  // its machine tile.
  const answer = fakeService.hold('/api/shells')
  setRoute({ params: { id: 'shop' } })
  drawOver(list(), <PultScreen />)
  expect(screen.queryByTestId('tile-ask')).toBeNull()
  answer(reply)
  await screen.findByText(shown)
})

test('a question that is not asked yet waits, and goes when the person goes back', async () => {
  const question = () => screen.findByTestId('tile-ask')
  drawOver(list(), <PultScreen />)
  fireEvent.changeText(await question(), 'What now?')
  // An unmount alone must keep the draft; only the `GO_BACK` below clears it.
  screen.unmount()
  drawOver(list(), <PultScreen />)
  expect(await question()).toHaveDisplayValue('What now?')
  act(() => removeScreen('GO_BACK'))
  expect(await question()).toHaveDisplayValue('')
})

test('a question goes to the home chat, and blanks go nowhere', async () => {
  fakeService.on('/api/notifications', {
    body: {
      notifications: [
        { id: 'a', title: 'A' },
        { id: 'b', title: 'B', readAt: 1 },
      ],
    },
  })
  drawOver(list(), <PultScreen />)
  // One of the two notices has been read and no ask is waiting, so the tile shows 1.
  await screen.findByText('1')
  for (const typed of ['  ', ' tea & milk ']) {
    fireEvent.changeText(screen.getByTestId('tile-ask'), typed)
    fireEvent.press(screen.getByLabelText('Send'))
  }
  // The complete list of calls is compared, which also proves that the blank text caused no
  // navigation.
  expect(jest.mocked(router.navigate).mock.calls).toEqual([['/?q=tea%20%26%20milk']])
  expect(claimPrompt('typed', 'tea & milk')).toBe(true)
  expect(screen.getByTestId('tile-ask')).toHaveDisplayValue('')
})
