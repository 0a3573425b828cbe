import { asPerson } from '../service/asPerson'
import { disablePush } from './push'

const mockSession = { token: 'corvane_1', orgId: 'org-1' }
const mockCancelled: string[] = []
const mockSent: [string, RequestInit][] = []
let mockToken: () => Promise<string | null>

jest.mock('../service/sessionContext', () => ({
  sessionHeaders: () => ({ authorization: `Bearer ${mockSession.token}`, 'x-qv-org': mockSession.orgId }),
}))
jest.mock('../platform/http', () => ({
  http: async (url: string, init: RequestInit) => {
    mockSent.push([url, init])
    throw new TypeError('Network request failed')
  },
}))
jest.mock('../platform/notifications', () => ({
  scheduledNotifications: async () => [
    { identifier: 'rem:1', data: { localCopy: true } },
    { identifier: 'other', data: {} },
  ],
  cancelScheduled: async (identifier: string) => void mockCancelled.push(identifier),
  pushToken: () => mockToken(),
}))

test('turning push off cancels the copies of reminders and unsubscribes, whatever fails', async () => {
  mockToken = async () => 'push-1'
  await disablePush()
  expect(mockCancelled).toEqual(['rem:1'])
  expect(mockSent).toHaveLength(1)
  expect(mockSent[0]![0]).toMatch(/\/api\/push\/unsubscribe$/)
  expect(mockSent[0]![1].body).toBe('{"endpoint":"push-1"}')

  mockToken = () => Promise.reject(new Error('no push service'))
  await disablePush()
  expect(mockSent).toHaveLength(1)
})

test('a request as the person: the session wins over headers of the same name, the caller over the cookies', () => {
  const init = asPerson({ credentials: 'omit', headers: { Authorization: 'Bearer other', 'X-Other': '1' } })
  expect(init).toEqual({
    credentials: 'omit',
    headers: { authorization: 'Bearer corvane_1', 'x-qv-org': 'org-1', 'x-other': '1' },
  })
})
