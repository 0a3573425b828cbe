import { router } from 'expo-router'
import { Tabs } from 'expo-router/js-tabs'
import { act, renderRouter } from 'expo-router/testing-library'
import { Text } from 'react-native'
import { keepTabsBeneath, RootStack } from './RootStack'

jest.unmock('expo-router')

const page = (name: string) => () => <Text>{name}</Text>

const routes = {
  _layout: {
    unstable_settings: { initialRouteName: '(tabs)' },
    default: () => <RootStack UNSTABLE_router={keepTabsBeneath} screenOptions={{ headerShown: false }} />,
  },
  '(tabs)/_layout': () => <Tabs screenOptions={{ headerShown: false }} />,
  '(tabs)/index': page('home'),
  '(tabs)/machines': page('machines'),
  todo: page('todo'),
  switch: page('switch'),
}

function open(initialUrl: string) {
  const { getPathname, getRouterState } = renderRouter(routes, { initialUrl })
  return {
    path: getPathname,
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

test('a screen that a link opens has the tabs beneath it', () => {
  const { stacked } = open('/todo')
  expect(stacked()).toEqual(['(tabs)', 'todo'])
})
