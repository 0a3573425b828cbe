/*
 * Checks that useMyPage drops one person's page as soon as another signs in, while the same hook
 * stays mounted.
 */
import { act, waitFor } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { useMyPage } from './myPage'

const answerAs = (handle: string) => {
  const page = { handle, published: true }
  fakeService.on(/./, { body: { ...page, profile: page, page } })
}

test('a screen that stays open never shows the page of the person before', async () => {
  signInAs()
  answerAs('anna')
  const { result } = drawHook(useMyPage)
  await waitFor(() => expect(result.current?.handle).toBe('anna'))
  answerAs('boris')
  act(() => signInAs({ email: 'boris@example.com' }))
  // Read without waiting: the old page must be gone at once, before the new answer arrives.
  expect(result.current).toBeNull()
  await waitFor(() => expect(result.current?.handle).toBe('boris'))
})
