/*
 * Runs the tabs layout in a real router with a real root stack and moves the session from loading
 * to signed in to signed out. Each status must bring its own screen: the start-up screen, the tabs
 * with their dock, then the sign-in. Plain texts stand for the pages and the dock, so the test can
 * look for them by name.
 */
import { act, renderRouter, screen } from 'expo-router/testing-library'
import { Text } from 'react-native'
import { useSessionStore } from '../session/sessionStore'
import { themeOf } from '../theme/buildTheme'
import { ThemeContext } from '../theme/useTheme'
// Loaded here, so that its compiling does not count against the test's time.
import './HomeTabs'
import { keepTabsBeneath, RootStack } from './RootStack'
import { TabsLayout } from './TabsLayout'

// The redirect, the path and the removal of screens are what is tested here, so the router itself
// has to run.
jest.unmock('expo-router')

// The router's test library brings its own mock of the animations, which has none for styles.
jest.mock('../signIn/startup/markLoops', () => ({
  LOOPS: {},
  Looping: jest.requireActual('react-native').View,
}))
// Still answers with a promise, so the layout goes through its waiting state as it does in the
// app.
jest.mock('./later', () => ({ loadHome: async () => jest.requireActual('./HomeTabs') }))
jest.mock('../crash/CrashRecall', () => ({ CrashRecall: () => null }))
jest.mock('../approvals/useApprovalsSync', () => ({ ApprovalsSync: () => null }))
jest.mock('./dock/BuddyTabBar', () => {
  const { Text } = jest.requireActual('react-native')
  return { BuddyTabBar: () => <Text>the dock</Text> }
})

const page = (name: string) => () => <Text>{name}</Text>

const routes = {
  _layout: {
    unstable_settings: { initialRouteName: '(tabs)' },
    default: () => (
      <ThemeContext value={themeOf('zen', 'dark')}>
        <RootStack UNSTABLE_router={keepTabsBeneath} screenOptions={{ headerShown: false }} />
      </ThemeContext>
    ),
  },
  '(tabs)/_layout': TabsLayout,
  ...Object.fromEntries(
    ['index', 'space', 'machines', 'runs', 'tasks', 'buddy', 'zavivedod', 'board'].map((tab) => [
      `(tabs)/${tab}`,
      page(`the ${tab} tab`),
    ]),
  ),
  'sign-in': page('the sign-in'),
}

/**
 * Sets the status in the store directly, without a sign-in; act lets the screens redraw before the
 * next check.
 */
const become = (status: 'loading' | 'signedIn' | 'signedOut') =>
  act(() => useSessionStore.setState({ status }))

test('the start-up screen stands in until the session is known, and nothing of the tabs outlasts it', async () => {
  become('loading')
  const { getPathname } = renderRouter(routes, { initialUrl: '/machines' })
  expect(screen.getByText('Opening your space…')).toBeTruthy()
  expect(screen.queryByText('the dock')).toBeNull()

  become('signedIn')
  expect(await screen.findByText('the machines tab')).toBeTruthy()
  expect(screen.getByText('the dock')).toBeTruthy()
  expect(screen.queryByText('Opening your space…')).toBeNull()

  become('signedOut')
  expect(await screen.findByText('the sign-in')).toBeTruthy()
  expect(getPathname()).toBe('/sign-in')
  // A screen that is merely covered can stay mounted and hidden, which a plain query would
  // overlook. Including hidden elements proves that the tabs are gone.
  expect(screen.queryByText('the dock', { includeHiddenElements: true })).toBeNull()
})
