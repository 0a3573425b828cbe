/*
 * Leaves and re-enters the app with a changed time zone and counts the reloads. The zone at start
 * is read on import, so the mock set later looks like a journey.
 */
import { reloadAppAsync } from 'expo'
import { setAppActive } from '../testing/fakeActivity'
import { restartInNewZone } from './timeZone'

jest.mock('expo', () => ({ reloadAppAsync: jest.fn(async () => undefined) }))

test('the app begins anew when the person comes back to it in another time zone, but not during a call', () => {
  let isBusy = false
  restartInNewZone(() => isBusy)
  const leaveAndReturn = () => {
    setAppActive(false)
    setAppActive(true)
    // The count runs on over the whole test: 0, 0 while busy, then 1.
    return jest.mocked(reloadAppAsync).mock.calls.length
  }
  expect(leaveAndReturn()).toBe(0)
  jest
    .spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions')
    .mockReturnValue({ timeZone: 'Pacific/Chatham' } as Intl.ResolvedDateTimeFormatOptions)
  isBusy = true
  expect(leaveAndReturn()).toBe(0)
  isBusy = false
  expect(leaveAndReturn()).toBe(1)
})
