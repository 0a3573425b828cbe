/*
 * Checks under fake timers that one press leads to exactly one of the two callbacks, and that the
 * pressed look shrinks the content without touching the caller's own transform.
 */
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native'
import { StyleSheet, Text } from 'react-native'
import { BuddyGestureTarget } from './BuddyGestureTarget'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

// An undefined hold takes the default of 320 ms, so 319 is still a tap and 320 already a hold;
// with 500, a press of 400 is a tap.
test.each([
  [319, undefined, ['tap']],
  [320, undefined, ['hold']],
  [400, 500, ['tap']],
])('a press of %d ms with a hold of %s ms is one thing only: %j', async (duration, holdMs, expected) => {
  const heard: string[] = []
  render(
    <BuddyGestureTarget
      onRadial={() => heard.push('tap')}
      onListen={() => heard.push('hold')}
      holdMs={holdMs}
    >
      <Text>BOKO</Text>
    </BuddyGestureTarget>,
  )
  const button = screen.getByRole('button', { name: 'Corvane' })
  expect(button.props.accessibilityHint).toBe('Tap to open BOKO, hold to talk')
  await userEvent.setup({ advanceTimers: jest.advanceTimersByTime }).longPress(button, { duration })
  expect(heard).toEqual(expected)
})

test('it gives way to a finger in the place where it stands', () => {
  const aside = { transform: [{ translateX: 14 }] }
  render(
    <BuddyGestureTarget onRadial={() => undefined} onListen={() => undefined} style={aside}>
      <Text>BOKO</Text>
    </BuddyGestureTarget>,
  )
  const button = screen.getByRole('button')
  // The touch is granted but never released, so the target is still pressed when the styles are
  // read.
  fireEvent(button, 'responderGrant', { persist() {}, nativeEvent: {}, currentTarget: { measure() {} } })
  act(() => jest.advanceTimersByTime(200))
  // Host elements have a string as type; the first two are the touch area and the view that
  // shrinks inside it.
  const transforms = button
    .findAll(({ type }) => typeof type === 'string')
    .map(({ props }) => StyleSheet.flatten(props.style)?.transform)
  expect(transforms.slice(0, 2)).toEqual([aside.transform, [{ scale: 0.94 }]])
})
