/*
 * Checks the dock on its own: which slots it has, which are lit, what its badges say, how BOKO
 * looks and where a press leads. The hooks behind it are replaced by functions that read
 * mockWindow and mockSignals, so a test sets those values first and draws afterwards. Navigation
 * is a pair of spies, and the clock is fake because a press navigates only after timers have run.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { setRoute } from '../../testing/fakeRouter'
import { themeOf } from '../../theme/buildTheme'
import { ThemeContext } from '../../theme/useTheme'
import { BuddyTabBar } from './BuddyTabBar'

/**
 * Jest lifts its mock calls above the other code and lets their factories refer to outer variables
 * only if the name starts with `mock`. The values are read at render time, so assigning a new size
 * before drawing is enough.
 */
let mockWindow = { width: 390, height: 844 }
const mockSignals = {
  waiting: 0,
  unread: 0,
  ringing: false,
  runs: undefined as { status: string }[] | undefined,
}

jest.mock('react-native/Libraries/Utilities/useWindowDimensions', () => ({
  __esModule: true,
  default: () => mockWindow,
}))
jest.mock('./dockSignals', () => ({
  useApprovalsWaiting: () => mockSignals.waiting,
  useUnreadMessages: () => mockSignals.unread,
  useIsRinging: () => mockSignals.ringing,
}))
jest.mock('../../session/sessionStore', () => ({ useSession: () => ({ isSignedIn: true }) }))
jest.mock('../../data/useAutoSelectNode', () => ({ useAutoSelectNode: () => ({ node: { id: 'mac' } }) }))
jest.mock('../../data/runQueries', () => ({ useFleetRuns: () => ({ data: mockSignals.runs }) }))
jest.mock('../../mascot/BuddyTab', () => {
  const { Text } = jest.requireActual('react-native')
  return { BuddyTab: ({ state }: { state: string }) => <Text>{`BOKO is ${state}`}</Text> }
})

beforeEach(() => {
  jest.useFakeTimers()
  mockWindow = { width: 390, height: 844 }
  Object.assign(mockSignals, { waiting: 0, unread: 0, ringing: false, runs: undefined })
})

afterEach(() => jest.useRealTimers())

const TABS = ['index', 'space', 'machines', 'runs', 'tasks', 'buddy', 'zavivedod', 'board']

/**
 * Builds just the state and navigation that the bar is given by the tabs. Route keys are the name
 * with -1, which is the target a press has to announce. With defaultPrevented set, the emitted
 * event comes back as if a listener had stopped it.
 */
function draw(focused = 'index', defaultPrevented = false) {
  const navigation = { emit: jest.fn(() => ({ defaultPrevented })), navigate: jest.fn() }
  const state = { index: TABS.indexOf(focused), routes: TABS.map((name) => ({ name, key: `${name}-1` })) }
  render(
    <ThemeContext value={themeOf('zen', 'dark')}>
      <BuddyTabBar state={state as never} navigation={navigation as never} />
    </ThemeContext>,
  )
  return navigation
}

const names = () => screen.getAllByRole('button').map((slot) => slot.props.accessibilityLabel)
const selected = () =>
  screen.queryAllByRole('button', { selected: true }).map((slot) => slot.props.accessibilityLabel)

// Width alone does not decide: the phone on its side is 844 wide and gets no Desktop slot, while
// the tablet with 820 does.
test.each([
  ['a phone', { width: 390, height: 844 }, []],
  ['a phone on its side', { width: 844, height: 390 }, []],
  ['a tablet', { width: 820, height: 1180 }, ['Desktop']],
])('%s has the five slots', (_, size, more) => {
  mockWindow = size
  draw()
  expect(names()).toEqual(['Chat', 'Machines', 'Corvane', 'BokoNet', 'Other', ...more])
})

// The focus follows the tab and the path together. A tab without a slot of its own lights Other,
// except buddy, which lights none; a conversation at /talk/42 lights BokoNet while the tab beneath
// stays lit too.
test.each([
  ['index', '/', ['Chat']],
  ['machines', '/machines', ['Machines']],
  ['buddy', '/buddy', []],
  ['runs', '/runs', ['Other']],
  ['board', '/board', ['Other']],
  ['index', '/talk/42', ['Chat', 'BokoNet']],
])('with the tab "%s" on the path %s the focus is on %j', (tab, path, focused) => {
  setRoute({ pathname: path })
  draw(tab)
  expect(selected()).toEqual(focused)
})

// A badge stops at 9+, yet the spoken value keeps the full number, so 12 unread shows 9+ and is
// read as 12. Zero gives neither a badge nor a spoken value.
test.each([
  [0, 0, [], undefined],
  [9, 0, ['9'], '9 unread'],
  [12, 1, ['9+', '1'], '12 unread'],
])('%i unread messages and %i waiting approvals show as %j', (unread, waiting, badges, spoken) => {
  Object.assign(mockSignals, { unread, waiting })
  draw()
  expect(screen.queryAllByText(/^\d/).map((badge) => [badge.props.children].join(''))).toEqual(badges)
  expect(screen.getByRole('button', { name: 'BokoNet' }).props.accessibilityValue?.text).toBe(spoken)
})

// The rows give the order of precedence: ringing beats a waiting approval, which beats a run under
// way. A queued run counts as running, a finished one does not.
test.each([
  [{}, 'idle'],
  [{ runs: [{ status: 'succeeded' }, { status: 'queued' }] }, 'running'],
  [{ runs: [{ status: 'running' }], waiting: 1 }, 'awaiting'],
  [{ ringing: true, waiting: 1 }, 'listening'],
])('with %j BOKO is %s', (signals, state) => {
  Object.assign(mockSignals, signals)
  draw()
  expect(screen.getByText(`BOKO is ${state}`)).toBeTruthy()
})

test('a press says so to the tab, and goes there unless it is already shown or has other plans', () => {
  const shown = draw('index')
  fireEvent.press(screen.getByRole('button', { name: 'Chat' }))
  expect(shown.emit).toHaveBeenCalledWith({ type: 'tabPress', target: 'index-1', canPreventDefault: true })
  expect(shown.navigate).not.toHaveBeenCalled()
  fireEvent.press(screen.getByRole('button', { name: 'Machines' }))
  // The slot lights up at once, before any navigation has happened.
  expect(selected()).toEqual(['Machines'])
  // Each round runs only the timers that are already pending, so the second one catches a timer
  // set during the first.
  act(() => jest.runOnlyPendingTimers())
  act(() => jest.runOnlyPendingTimers())
  expect(shown.navigate.mock.calls).toEqual([['machines', undefined, { merge: true }]])

  // The first bar has to go, or the queries by name would find two slots called Machines.
  screen.unmount()
  const busy = draw('index', true)
  fireEvent.press(screen.getByRole('button', { name: 'Machines' }))
  // When a listener prevents the press, the light must not move either, or the dock would show a
  // tab that never opens.
  expect(selected()).toEqual(['Chat'])
  expect(busy.navigate).not.toHaveBeenCalled()
})

// These go through the app's router and not through the tabs' navigation; the middle slot listens
// on a long press.
test('the other slots open their places above the tabs', () => {
  draw()
  fireEvent.press(screen.getByRole('button', { name: 'BokoNet' }))
  fireEvent.press(screen.getByRole('button', { name: 'Other' }))
  fireEvent(screen.getByRole('button', { name: 'Corvane' }), 'longPress')
  expect(jest.mocked(router.navigate).mock.calls).toEqual([['/talk'], ['/switch'], ['/listen']])
})
