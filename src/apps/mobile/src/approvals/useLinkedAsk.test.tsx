/*
 * Checks what a link does when its ask is missing from the first list: the hook reads again, then
 * marks the ask, reports it gone, or keeps the link if that read fails.
 */
import { waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { setDataPort } from '../data/port/currentPort'
import { drawHook } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { useBlade } from './useBlade'
import { useLinkedAsk } from './useLinkedAsk'

const OPEN = '/api/ask?status=open'
const NONE = { body: { asks: [] } }

test.each([
  [
    'newer than the list',
    { body: { asks: [{ id: 'new' }] } },
    { spotlight: 'new', gone: false, cleared: true },
  ],
  ['answered elsewhere', NONE, { spotlight: null, gone: true, cleared: true }],
  ['out of reach', { status: 403 }, { spotlight: null, gone: false, cleared: false, failed: true }],
])('a link to an ask that is %s', async (_case, secondRead, outcome) => {
  signInAs()
  setDataPort(createFixtureAdapter())
  // The first read is empty in each case; the second reply answers the reread.
  fakeService.on(OPEN, NONE, secondRead)
  // Placed under `step` and padded with spaces, the id covers both the fallback from `ask` and the
  // trimming.
  setRoute({ params: { step: ' new ' } })
  // Emptying the route takes the wanted id away, so the spotlight has to outlast the link.
  jest.mocked(router.setParams).mockImplementation(() => setRoute({ params: {} }))
  const onGone = jest.fn()
  const { result } = drawHook(() => {
    const blade = useBlade()
    return { spotlight: useLinkedAsk(blade, onGone), failed: blade.asksFailed }
  })
  await waitFor(() =>
    expect({
      ...result.current,
      gone: onGone.mock.calls.length > 0,
      cleared: jest.mocked(router.setParams).mock.calls.length > 0,
    }).toMatchObject(outcome),
  )
})
