/*
 * Runs the machines screen against a fake service with two workspaces and switches from one to the
 * other while the new list is held back. `answer` plays the service and notes in `asked` which
 * lists were requested; `answering` is the gate that a machine list waits behind. The test signs
 * in, draws the screen, selects a machine, closes the gate, switches, looks at the empty state in
 * between, and only then lets the answer through.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, render, screen, waitFor } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { getSelectedNodeId, useNodeStore } from '../data/nodeStore'
import { DataPortProvider } from '../data/port/DataPortProvider'
import { queryClient } from '../data/queryClient'
import { getSessionContext } from '../service/sessionContext'
import { useSession, useSessionStore } from '../session/sessionStore'
import { fakeService, type ServiceRequest } from '../testing/fakeService'
import { ThemeProvider } from '../theme/ThemeProvider'
import { MachinesScreen } from './MachinesScreen'

const MACHINES = new Map([
  ['studio', 'render-01'],
  ['garden', 'greenhouse-pi'],
])

/** The service: its machines are those of the workspace that a request names. */
let active = 'studio'
/**
 * Requests for lists in the order they came; for machines the workspace is noted too, as in
 * '/api/nodes garden'.
 */
let asked: string[] = []
/**
 * Already resolved, so the first list comes without a wait.
 */
let answering = Promise.resolve()

async function answer({ url, headers, body }: ServiceRequest): Promise<Response> {
  const path = url.pathname
  // The workspace is taken from the request's own header and not from `active`, so a request that
  // still names the old one shows in `asked` and brings the old machine.
  const workspace = headers['x-qv-org'] ?? ''
  switch (path) {
    case '/api/auth/organization/set-active':
      active = (body as { organizationId: string }).organizationId
      return Response.json({})
    case '/api/auth/get-session':
      return Response.json({ user: { email: 'anna@example.com' }, session: { activeOrganizationId: active } })
    case '/api/ask':
      // What waits for the person waits in every workspace.
      asked.push(path)
      return Response.json({ asks: [] })
    case '/api/nodes': {
      asked.push(`${path} ${workspace}`)
      // The request is noted before this wait, so the test can see that it was made while its
      // answer is still held.
      await answering
      const name = MACHINES.get(workspace)!
      return Response.json({ devices: [{ id: name, name, createdAt: 0, online: true }] })
    }
    default:
      return new Response(null, { status: 404 })
  }
}

/** The screens over the port of whoever is signed in, as the app draws them. */
function App({ children }: { children: ReactNode }) {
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
        <ThemeProvider>{children}</ThemeProvider>
      </DataPortProvider>
    </QueryClientProvider>
  )
}

afterEach(() => {
  cleanup()
  // The client is shared by whatever imports it, so its cached lists would outlive the test.
  queryClient.clear()
})

test('a switch of the workspace asks for every shown list again, and leaves nothing of the old one', async () => {
  fakeService.on('', answer)
  await useSessionStore.getState().signIn({ mode: 'cookie', email: 'anna@example.com', orgId: 'studio' })
  render(
    <App>
      <MachinesScreen />
    </App>,
  )
  await screen.findByText('render-01')
  act(() => useNodeStore.getState().select('render-01'))

  // Drops what the first drawing asked for; from here on only later requests count.
  asked = []
  let goOn = () => {}
  answering = new Promise((resolve) => {
    goOn = resolve
  })
  // The switch has to finish without the new machine list: the gate opens further down, so a
  // switch that waited for the list would hang here.
  await act(() => useSessionStore.getState().switchOrganization('garden'))
  // The new list has not arrived yet, so the old machine and its selection are gone because of the
  // switch, not because new rows replaced them.
  expect([screen.queryByText('render-01'), getSelectedNodeId()]).toEqual([null, null])
  // Sorted, because the order of the two requests does not matter.
  await waitFor(() => expect(asked.toSorted()).toEqual(['/api/ask', '/api/nodes garden']))
  await act(async () => goOn())
  await screen.findByText('greenhouse-pi')
})
