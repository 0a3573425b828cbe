/*
 * Checks the rules for attached files and the life of a screen recording, with the picker and the
 * recorder replaced by mocks. Recordings are ended by hand through the listeners that the code
 * under test has registered.
 */
import { type PickedMedia, pickMedia } from '../platform/media/pickers'
import { type RecordingEnd, screenRecorder } from '../platform/media/screenRecorder'
import { pickEvidence, startScreenRecording } from './evidence'

/**
 * Jest lifts mock factories above the other statements and lets them refer to outer variables only
 * if their names begin with 'mock'.
 */
const mockListeners = new Set<(end: RecordingEnd) => void>()
jest.mock('../platform/media/screenRecorder', () => ({
  screenRecorder: {
    startRecording: jest.fn(async () => undefined),
    cancelRecording: jest.fn(async () => undefined),
    addListener(_: string, listener: () => void) {
      mockListeners.add(listener)
      return { remove: () => mockListeners.delete(listener) }
    },
  },
}))

/**
 * 32 * 1024 * 1024, the largest size still accepted. The default item in pick() has exactly this
 * size, so each passing pick also tests the boundary.
 */
const LIMIT = 33554432

function pick(...items: Partial<PickedMedia>[]) {
  const plain = { uri: 'file:///a', type: 'image', fileName: null, mimeType: null, fileSize: LIMIT }
  jest.mocked(pickMedia).mockResolvedValueOnce(items.map((item) => ({ ...plain, ...item }) as PickedMedia))
  return pickEvidence()
}

/**
 * Goes over a copy, since a listener removes itself from the set while it is being called.
 */
function finish(size: number): void {
  for (const listener of [...mockListeners])
    listener({ uri: 'file:///r', name: 'r.mp4', mime: 'video/mp4', size })
}

test('what the picker leaves unnamed gets a name and a type', async () => {
  expect(await pick({}, { type: 'video' })).toMatchObject([
    { name: 'feedback.jpg', mime: 'image/jpeg' },
    { name: 'feedback.mp4', mime: 'video/mp4' },
  ])
})

// The first item of each pick is valid, so the rejection shows that one bad item is enough. In the
// second row size and type are both wrong, and the size is reported because it is checked first.
test.each([
  [{ fileSize: LIMIT + 1 }, 'Максимум 32 МБ'],
  [{ fileSize: 0, mimeType: 'image/heic' }, 'Максимум 32 МБ'],
  [{ mimeType: 'image/heic' }, 'Поддерживаются'],
])('%j fails the whole pick', (item, words) => expect(pick({}, item)).rejects.toThrow(words))

// The second finish reaches nobody: the first has already removed the listener.
test('a recording ends once, with its file checked', async () => {
  const onEnd = jest.fn()
  await startScreenRecording(onEnd)
  finish(LIMIT + 1)
  finish(1)
  expect(onEnd.mock.calls).toEqual([[null, expect.objectContaining({ name: 'Said' })]])
})

// startScreenRecording runs up to its first await before returning, so the abort listener is in
// place when abort() is called.
test('an abort while the recording starts cancels it', async () => {
  const onEnd = jest.fn()
  const abort = new AbortController()
  const starting = startScreenRecording(onEnd, abort.signal)
  abort.abort()
  await expect(starting).rejects.toThrow('Запись отменена.')
  finish(1)
  expect(screenRecorder?.cancelRecording).toHaveBeenCalled()
  expect(onEnd).not.toHaveBeenCalled()
})
