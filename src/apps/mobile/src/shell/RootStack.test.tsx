import { router, useLocalSearchParams } from 'expo-router'
import { Tabs } from 'expo-router/js-tabs'
import { act, renderRouter } from 'expo-router/testing-library'
import { useEffect } from 'react'
import { Text } from 'react-native'
import { runSignOutSteps } from '../session/ownerScope'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { ThemeProvider } from '../theme/ThemeProvider'
import { keepTabsBeneath, RootStack, useStackOfOnePerson } from './RootStack'
import { ScreenFrame } from './ScreenFrame'

// The tests need the real router, as the order of its stack is what they check.
jest.unmock('expo-router')
/**
 * The name must begin with mock, or Jest refuses to let the factory below use it.
 */
let mockSettle: () => void
jest.mock('../session/useSessionBootstrap', () => ({
  sessionSettled: new Promise<void>((resolve) => {
    // Keeps the resolver, so a test decides when the session counts as settled. Until then
    // useStackOfOnePerson knows no person and ignores changes in the session.
    mockSettle = resolve
  }),
}))

const page = (name: string) => () => <Text>{name}</Text>

/** What the screens have found in their addresses as they came up. */
const seen: unknown[] = []

function Todo() {
  const { text } = useLocalSearchParams()
  // The void drops the number that push returns, since an effect may return only a cleanup
  // function.
  useEffect(() => void seen.push(text), [text])
  return <Text>todo</Text>
}

function Layout() {
  useStackOfOnePerson()
  return (
    <ThemeProvider>
      <RootStack
        UNSTABLE_router={keepTabsBeneath}
        screenOptions={{ headerShown: false }}
        screenLayout={({ children }) => <ScreenFrame>{children}</ScreenFrame>}
      />
    </ThemeProvider>
  )
}

/**
 * The initial route name is what puts the tabs beneath a screen that a link opens directly.
 */
const routes = {
  _layout: { unstable_settings: { initialRouteName: '(tabs)' }, default: Layout },
  '(tabs)/_layout': () => <Tabs screenOptions={{ headerShown: false }} />,
  '(tabs)/index': page('home'),
  '(tabs)/machines': page('machines'),
  todo: Todo,
  profile: page('profile'),
  switch: page('switch'),
}

function open(initialUrl: string) {
  const { getPathname, getRouterState } = renderRouter(routes, { initialUrl })
  return {
    path: getPathname,
    // The first route of the root state is the root layout, and the stack under test is the state
    // nested in it.
    stacked: () => getRouterState()?.routes[0]?.state?.routes.map(({ name }) => name),
  }
}

test.each([
  ['pushed', () => router.push('/machines')],
  ['navigated to', () => router.navigate('/machines')],
  ['opened in place of the screen', () => router.replace('/machines')],
])('a tab that is %s from above the tabs is shown in the one tabs group', (_, go) => {
  const { path, stacked } = open('/')
  act(() => router.push('/todo'))
  expect(stacked()).toEqual(['(tabs)', 'todo'])
  act(go)
  expect(stacked()).toEqual(['(tabs)'])
  expect(path()).toBe('/machines')
})

test('what replaces the switcher leads back to the screen beneath it', () => {
  const { path, stacked } = open('/machines')
  act(() => router.push('/switch'))
  act(() => router.replace('/todo'))
  expect(stacked()).toEqual(['(tabs)', 'todo'])
  act(() => router.back())
  expect(path()).toBe('/machines')
})

// The session has not settled here, so the change to another person leaves the stack alone.
test('an address that the start itself has opened stays for whoever the session turns out to be', () => {
  signInAs()
  const { stacked } = open('/todo')
  act(() => signInAs({ email: 'boris@example.com' }))
  expect(stacked()).toEqual(['(tabs)', 'todo'])
})

// The first case goes through the steps before signing out, the second through the subscription to
// the session store.
test.each([
  ['leaves', () => runSignOutSteps()],
  [
    'is followed by somebody else after their session has ended',
    () => {
      signOutNow()
      signInAs({ email: 'boris@example.com' })
    },
  ],
])('nobody else sees what an address holds once a person %s', async (_, change) => {
  signInAs()
  const { path, stacked } = open('/machines')
  // Awaited, so that the hook has noted the current person before the screens are opened.
  await act(async () => mockSettle())
  act(() => router.push('/todo?text=secret'))
  act(() => router.push('/profile'))
  seen.length = 0
  await act(async () => void (await change()))
  expect(stacked()).toEqual(['(tabs)', 'profile'])
  expect(seen).not.toContain('secret')
  act(() => router.back())
  // The tabs began anew, so going back leads to the first tab and not to machines.
  expect(path()).toBe('/')
})

test('the same person comes back to their screens after their session has ended', () => {
  signInAs()
  const { stacked } = open('/')
  act(() => router.push('/todo?text=milk'))
  act(signOutNow)
  act(signInAs)
  expect(stacked()).toEqual(['(tabs)', 'todo'])
})

test('a screen that a link opens has the tabs beneath it', () => {
  const { stacked } = open('/todo')
  expect(stacked()).toEqual(['(tabs)', 'todo'])
})

// The second push has the same name and params as the route on top, so the state is returned
// unchanged. With text=b the addresses would differ and this check would let it through.
test('a screen that is opened twice by a double tap stands there once', () => {
  const { stacked } = open('/')
  act(() => {
    router.push('/todo?text=a')
    router.push('/todo?text=a')
  })
  expect(stacked()).toEqual(['(tabs)', 'todo'])
})
