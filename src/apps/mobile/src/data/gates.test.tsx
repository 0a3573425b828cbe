/*
 * Loses the network under a renewal and lets the list of open gates decide whether the mutation
 * still ends well.
 */
import { act, waitFor } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { useRenewGate } from './gates'

const gate = { id: 'push', lane: 'publish', subject: 'Push?', at: '2027-01-10T12:00:00Z' }

test.each([
  [{ state: 'open', expiresAt: '2027-01-10T12:30:00Z' }, 'success'],
  [{ state: 'expired', expiresAt: '2027-01-10T12:05:00Z' }, 'error'],
])(
  'a request that stands as %j after it was to be asked again without an answer: %s',
  async (now, outcome) => {
    signInAs()
    fakeService.on('/approvals/renew', 'offline')
    // No gate of this machine was cached before, so whichever `expiresAt` is listed counts as new
    // and the state alone decides: 'open' passes, 'expired' throws the failure of the lost
    // request.
    fakeService.on('GET /api/nodes/m/proxy/approvals', { body: [{ ...gate, ...now }] })
    const { result } = drawHook(() => useRenewGate())
    act(() => result.current.mutate({ nodeId: 'm', lane: 'publish', id: 'push' }))
    await waitFor(() => expect(result.current.status).toBe(outcome))
  },
)
