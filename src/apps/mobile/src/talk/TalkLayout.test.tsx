/*
 * Checks that a foreign cookie puts the sign-in gate in place of the talk screens, even though the
 * session has a token, and that the gate's button leads to the sign-in route.
 */
import { fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { TalkLayout } from './TalkLayout'

test('a phone on which a page has signed in somebody else asks for a sign-in, and does not connect for ever', () => {
  signInAs({ mode: 'token', token: 'corvane_1', isCookieForeign: true })
  draw(<TalkLayout />)
  screen.getByText(/signed in to another account/)
  fireEvent.press(screen.getByRole('button', { name: 'Sign in' }))
  expect(router.push).toHaveBeenCalledWith('/sign-in')
})
