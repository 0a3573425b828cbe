/*
 * Renders the provider around a screen that notes in an effect what it finds, and switches the
 * session under it. The port, the query cache and the selected machine are shared module state, so
 * each test starts from the demo port with one cached entry and machine 'a' selected. What is left
 * of these two afterwards shows whether a switch has emptied the old data.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query'
import { act, render, screen } from '@testing-library/react-native'
import { StrictMode, useEffect } from 'react'
import { Text } from 'react-native'
import { changeOwner } from '../../session/ownerScope'
import { fakeService } from '../../testing/fakeService'
import { createFixtureAdapter } from '../demo/demoAdapter'
import { useNodeStore, useSelectedNode } from '../nodeStore'
import { queryClient } from '../queryClient'
import { getDataPort, setDataPort } from './currentPort'
import { DataPortProvider } from './DataPortProvider'

/**
 * One function for all renders: the provider compares its inputs shallowly, so a new one each time
 * would install a new port each time.
 */
const getSession = () => ({ token: null, orgId: null })
/**
 * The service's port has a machine watch, the demo's has none.
 */
const whatServes = () => (getDataPort().nodes.watch ? 'service' : 'demo')

/** What a component inside finds when it does its own work for a change of the session. */
const found: string[] = []

function Screen({ signedIn }: { signedIn: boolean }) {
  const { selectedNodeId } = useSelectedNode()
  const { data } = useQuery({ queryKey: ['who'], queryFn: async () => whatServes() })
  // biome-ignore lint/correctness/useExhaustiveDependencies: this is the work that a change of the session starts
  useEffect(() => {
    found.push(`${whatServes()}, cached: ${queryClient.getQueryData(['old'])}, machine: ${selectedNodeId}`)
  }, [signedIn])
  return <Text>{`${data} ${selectedNodeId}`}</Text>
}

const app = (signedIn: boolean, token: string | null = null) => (
  <StrictMode>
    <QueryClientProvider client={queryClient}>
      <DataPortProvider
        appBaseUrl="https://app.example"
        signedIn={signedIn}
        preferCloud={signedIn}
        token={token}
        getSession={getSession}
      >
        <Screen signedIn={signedIn} />
      </DataPortProvider>
    </QueryClientProvider>
  </StrictMode>
)

const complaints = jest.spyOn(console, 'error')

beforeEach(() => {
  fakeService.hold('')
  found.length = 0
  complaints.mockClear()
  // The port comes first, as a change of its key empties the cache and the selection that are
  // filled below.
  setDataPort(createFixtureAdapter(), 'fixtures')
  queryClient.setQueryData(['old'], 'old')
  useNodeStore.getState().select('a')
})
afterEach(() => queryClient.clear())

test('the service serves from the first drawing of a restored session on', async () => {
  render(app(true))
  // StrictMode may run the effect twice, so only the distinct findings are compared.
  expect(new Set(found)).toEqual(new Set(['service, cached: undefined, machine: null']))
  expect(await screen.findByText('service null')).toBeTruthy()
})

test('signing in and out swaps the port before anything inside acts on it', async () => {
  render(app(false))
  expect(await screen.findByText('demo a')).toBeTruthy()
  expect(queryClient.getQueryData(['old'])).toBe('old')

  for (const [signedIn, serves] of [
    [true, 'service'],
    [false, 'demo'],
  ] as const) {
    found.length = 0
    queryClient.setQueryData(['old'], 'old')
    act(() => useNodeStore.getState().select('a'))
    // The owner changes before the rendering, so the selection is cleared outside of it. Clearing
    // it during the render would update `Screen` at that moment, and React would complain to
    // `console.error`.
    act(() => changeOwner(signedIn ? { email: 'ada@corvane.example', orgId: null } : null))
    screen.rerender(app(signedIn))
    expect(found).toEqual([`${serves}, cached: undefined, machine: null`])
    expect(await screen.findByText(`${serves} null`)).toBeTruthy()
  }
  expect(complaints).not.toHaveBeenCalled()
})

test('a new token brings a new port to the same data', async () => {
  render(app(true, 'one'))
  await screen.findByText('service null')
  const before = getDataPort()
  act(() => useNodeStore.getState().select('a'))
  screen.rerender(app(true, 'one'))
  expect(getDataPort()).toBe(before)
  screen.rerender(app(true, 'two'))
  // The token is an input of the provider but no part of the port's key, so the port is replaced
  // while the selection of 'a' stays.
  expect(getDataPort()).not.toBe(before)
  expect(screen.getByText('service a')).toBeTruthy()
})
