/*
 * Checks that the watch on machine events opens, replaces and closes its socket along with the
 * session, and that an event marks the machine queries stale. A fake class takes the place of the
 * global WebSocket and puts each instance into a shared array, from which the tests read
 * addresses, headers and close reasons. The session store and the query client are shared between
 * tests, so the store is reset before each one and the cache is cleared after it.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act, render } from '@testing-library/react-native'
import { StrictMode } from 'react'
import { DataPortProvider } from '../data/port/DataPortProvider'
import { queryClient } from '../data/queryClient'
import { qk } from '../data/queryKeys'
import { getSessionContext } from '../service/sessionContext'
import { useSession, useSessionStore } from '../session/sessionStore'
import { NodesLiveSync } from './NodesLiveSync'

// Lets the socket module's own code run, so that dialling ends in the global WebSocket that is
// replaced below. babel-jest lifts this call above the imports.
jest.unmock('../platform/streams/socket')

/** Every socket that was dialled, and how it was closed. */
const sockets: FakeSocket[] = []
/**
 * Filters anew at each call, because sockets close in the course of a test.
 */
const openOnes = () => sockets.filter(({ closed }) => !closed)

class FakeSocket {
  closed: string | null = null
  onmessage?: (event: { data: string }) => void
  constructor(
    readonly url: string,
    _protocols: string[],
    readonly options: { headers: Record<string, string> },
  ) {
    // The tests are never handed an instance by the code they check, so each one registers itself.
    sockets.push(this)
  }
  close(code: number, reason: string) {
    this.closed = `${code} ${reason}`
  }
}

/**
 * Reads the session while rendering, so a change of the store in a test reaches the provider as
 * new props.
 */
function App() {
  const { isSignedIn, token } = useSession()
  return (
    <QueryClientProvider client={queryClient}>
      <DataPortProvider
        appBaseUrl="https://app.example"
        signedIn={isSignedIn}
        preferCloud={isSignedIn}
        token={token}
        getSession={getSessionContext}
      >
        <NodesLiveSync />
      </DataPortProvider>
    </QueryClientProvider>
  )
}

const signIn = (token: string) => useSessionStore.setState({ status: 'signedIn', mode: 'token', token })
const realSocket = globalThis.WebSocket

beforeEach(() => {
  // Empties the array in place, since FakeSocket and openOnes hold on to this same array.
  sockets.length = 0
  globalThis.WebSocket = FakeSocket as unknown as typeof WebSocket
  useSessionStore.setState({ status: 'signedOut', mode: null, token: null, orgId: null })
})
afterEach(() => {
  globalThis.WebSocket = realSocket
  queryClient.clear()
})

test('a restored session opens exactly one socket', () => {
  signIn('one')
  render(<App />)
  expect(sockets.map(({ url }) => url)).toEqual(['wss://app.example/api/nodes/watch'])
})

test('the watch begins with the session, follows its new token and workspace, and ends with it', () => {
  render(
    <StrictMode>
      <App />
    </StrictMode>,
  )
  // StrictMode runs effects twice on mount in development, and even so nothing may be dialled
  // while signed out.
  expect(sockets).toEqual([])

  for (const token of ['one', 'two']) {
    act(() => signIn(token))
    // After the second token exactly one socket is open, which proves that the first one was
    // closed and not merely joined by another.
    expect(openOnes().map(({ options }) => options.headers.authorization)).toEqual([`Bearer ${token}`])
  }
  act(() => useSessionStore.setState({ orgId: 'org-2' }))
  expect(openOnes().map(({ options }) => options.headers['x-qv-org'])).toEqual(['org-2'])
  act(() => useSessionStore.setState({ status: 'signedOut', mode: null, token: null }))
  expect(openOnes()).toEqual([])
  // Comparing sets leaves the number of sockets open, but demands the same code and reason from
  // each of them.
  expect(new Set(sockets.map(({ closed }) => closed))).toEqual(new Set(['1000 bye']))
})

test('an event makes everything known of the machines stale, and a stray frame nothing', () => {
  signIn('one')
  const { unmount } = render(<App />)
  const keys = [qk.nodes, qk.nodeHealth('a')]
  for (const key of keys) queryClient.setQueryData(key, 'known')
  // Setting data leaves isInvalidated false, so true here can only come from an invalidation.
  const stale = () => keys.map((key) => queryClient.getQueryState(key)?.isInvalidated)
  const [socket] = sockets

  socket?.onmessage?.({ data: '{"type":"hello"}' })
  expect(stale()).toEqual([false, false])
  socket?.onmessage?.({ data: '{"type":"event","kind":"device.asleep","deviceId":"a"}' })
  // The event names one device, yet the list goes stale as well: both keys begin with the key of
  // the nodes.
  expect(stale()).toEqual([true, true])
  unmount()
  expect(openOnes()).toEqual([])
})
