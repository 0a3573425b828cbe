/*
 * These tests run `exportMedia` and the `NoteOriginal` view against fake files, sharing, audio and
 * service. Each one scripts the service's replies, starts the download or draws the view, then
 * checks what was sent and shared and which files are left in the cache. The fakes are shared
 * state, so every test begins with a fresh sign-in.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { fakeAudio } from '../../testing/fakeAudio'
import { fakeFiles, fakeSharing } from '../../testing/fakeFiles'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { exportMedia } from './exportMedia'
import { NoteOriginal } from './NoteOriginal'

const ANNA = 'anna@example.com'
/**
 * One byte more than the first range of 2,097,152 bytes, so a whole download needs a second range
 * of a single byte.
 */
const SIZE = 2_097_153
const FILE = { id: 'f', name: 'чай 1.mp4', mime: 'video/mp4', size: SIZE }
/**
 * 36 characters from a to f satisfy the pattern that `fetchOriginal` demands of a path.
 */
const ORIGINAL = `/api/note-sources/${'a'.repeat(36)}`

/**
 * The range in the header and the number of bytes are given apart, so that a test can make them
 * disagree.
 */
const part = (range: string, length: number, status = 206) =>
  new Response(new Uint8Array(length), { status, headers: { 'content-range': `bytes ${range}/${SIZE}` } })

beforeEach(() => signInAs())

test('a file comes in ranges, is shared whole, and stays for its reader, but not for the next person', async () => {
  fakeService.on('/files/f', part('0-2097151', SIZE - 1), part('2097152-2097152', 1))
  await exportMedia(ANNA, 'link', FILE, () => {})
  expect(fakeService.sent().map(({ headers }) => headers.range)).toEqual([
    'bytes=0-2097151',
    'bytes=2097152-2097152',
  ])
  // The three Cyrillic letters and the space each become an underscore, which gives `____1.mp4`.
  expect(fakeSharing.sent.map(({ uri, bytes }) => [uri, bytes?.length])).toEqual([
    ['cache/saved-f-____1.mp4', SIZE],
  ])
  // Sharing does not delete the cached file; signing in as somebody else does.
  expect(fakeFiles.size).toBe(1)
  signInAs({ email: 'boris@example.com' })
  expect(fakeFiles.size).toBe(0)
})

test('a file that is asked for again while it comes is downloaded once, and whole', async () => {
  fakeService.on('/files/f', part('0-2097151', SIZE - 1), part('2097152-2097152', 1))
  const shown: number[] = []
  // The second call starts before the first has ended. Its own progress callback must still be
  // told, up to 1.
  const downloads = [() => {}, (done: number) => shown.push(done)].map((onProgress) =>
    exportMedia(ANNA, 'link', FILE, onProgress),
  )
  await Promise.all(downloads)
  expect(fakeSharing.sent.map(({ bytes }) => bytes?.length)).toEqual([SIZE])
  expect(shown.at(-1)).toBe(1)
})

// In order: status 200 instead of 206, a range that starts at byte 1, 9 bytes where 2,097,152 were
// announced, and another person signing in just as the first range arrives.
test.each([
  ['Не удалось скачать файл', () => part('0-2097151', SIZE, 200)],
  ['Не удалось скачать файл', () => part('1-2097152', SIZE - 1)],
  ['Скачивание файла прервалось', () => part('0-2097151', 9)],
  [
    'Account changed',
    () => {
      signInAs({ email: 'boris@example.com' })
      return part('0-2097151', SIZE - 1)
    },
  ],
])('a download that fails with "%s" leaves nothing', async (message, answer) => {
  fakeService.on('/files/f', answer)
  await expect(exportMedia(ANNA, 'link', FILE, () => {})).rejects.toThrow(message)
  expect([fakeFiles.size, fakeSharing.sent]).toEqual([0, []])
})

test('a recording starts again after its end, and its file goes with the view', async () => {
  fakeService.on(ORIGINAL, { body: 'sound', headers: { 'content-type': 'audio/mp4' } })
  draw(<NoteOriginal owner={ANNA} path={ORIGINAL} />)
  fireEvent.press(screen.getByText('▶ Open the original'))
  await screen.findByText('0:00 / 0:00')
  const player = fakeAudio.players[0]!
  const seekTo = jest.spyOn(player, 'seekTo')
  // The player reports that it stands at its end, 65 of 65 seconds, so the next press has to seek
  // to 0 first.
  act(() => player.tell({ positionSeconds: 65, durationSeconds: 65, didJustFinish: true }))
  expect(screen.getByText('1:05 / 1:05')).toBeTruthy()
  fireEvent.press(screen.getByText('▶ Listen to the original'))
  await waitFor(() => expect(player.playing).toBe(true))
  expect(seekTo).toHaveBeenCalledWith(0)
  screen.unmount()
  expect([fakeFiles.size, player.released]).toEqual([0, true])
})

// Resolved, this path would be `/api/auth/sign-out`. It has to fail before any request leaves,
// which the empty list of sent requests proves.
test('a path that is no original is never asked for', async () => {
  draw(<NoteOriginal owner={ANNA} path="/api/note-sources/../auth/sign-out" />)
  fireEvent.press(screen.getByText('▶ Open the original'))
  await screen.findByText('Unknown address of the original.')
  expect(fakeService.sent()).toEqual([])
})
