/*
 * Checks the two ways a video at the service reaches the player: directly when headers are given,
 * and as a cached copy when they are not. The fakes show what was requested and which files are
 * left.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { Video } from '../../platform/media/video'
import { draw } from '../../testing/draw'
import { fakeFiles } from '../../testing/fakeFiles'
import { fakeService } from '../../testing/fakeService'
import { ServiceVideo } from './ServiceVideo'

const URI = 'https://app.corvane.example/clip'
const playing = () => screen.UNSAFE_getByType(Video).props.uri
const watch = () => fireEvent.press(screen.getByRole('button', { name: '▶ Watch' }))

test('with a token the player reads from the service itself', () => {
  draw(<ServiceVideo uri={URI} headers={{ Authorization: 'Bearer t' }} />)
  expect(playing()).toBe(URI)
})

test('behind a cookie a video is fetched when asked for, again after a failure, and goes with the view', async () => {
  // The first request gets the 503, the second the body.
  fakeService.on('/clip', { status: 503 }, { body: 'frames' })
  draw(<ServiceVideo uri={URI} />)
  expect(fakeService.sent()).toEqual([])
  watch()
  await screen.findByText('The original is unavailable')
  watch()
  // "frames" is six bytes long, so the copy holds the whole answer.
  await waitFor(() => expect(fakeFiles.get(playing())).toHaveLength(6))
  screen.unmount()
  // Unmounting aborts the signal, and that discards the copy.
  expect(fakeFiles.size).toBe(0)
})
