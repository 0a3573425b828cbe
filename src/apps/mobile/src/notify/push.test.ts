import { cancelScheduled, pushToken, scheduledNotifications } from '../platform/notifications'
import { fakeService } from '../testing/fakeService'
import { disablePush } from './push'

test('turning push off cancels the copies of reminders and unsubscribes, whatever fails', async () => {
  fakeService.on('/api/push/unsubscribe', 'offline')
  jest.mocked(scheduledNotifications).mockResolvedValueOnce([
    { identifier: 'rem:1', title: '', body: '', data: { localCopy: true } },
    { identifier: 'other', title: '', body: '', data: {} },
  ])
  jest.mocked(pushToken).mockResolvedValueOnce('push-1').mockRejectedValueOnce(new Error('no push service'))
  await disablePush()
  expect(jest.mocked(cancelScheduled).mock.calls).toEqual([['rem:1']])
  expect(fakeService.sent()).toMatchObject([
    { line: 'POST /api/push/unsubscribe', body: { endpoint: 'push-1' } },
  ])

  await disablePush()
  expect(fakeService.sent()).toHaveLength(1)
})
