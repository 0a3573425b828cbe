import { render, screen, userEvent } from '@testing-library/react-native'
import { Text } from 'react-native'
import { BuddyGestureTarget } from './BuddyGestureTarget'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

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
