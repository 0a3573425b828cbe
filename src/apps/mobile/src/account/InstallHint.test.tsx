/*
 * Checks the install card with a hand-made controller: no card without one, and then the way from
 * a failure through the guide back to the first button.
 */
import type { InstallController } from '@corvane/core/install/controller'
import { screen, userEvent } from '@testing-library/react-native'
import { draw } from '../testing/draw'
import { InstallControllerContext, InstallHint } from './InstallHint'

/**
 * One constant object, because plan() serves as a store snapshot: React compares snapshots by
 * identity, and a new object at each call would make it draw without end.
 */
const plan = { action: 'guide-ios', target: 'mobile' } as const
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }))

test('without a controller, as in the phone app, there is no card', () => {
  draw(<InstallHint />)
  expect(screen.queryByText('Corvane on your home screen')).toBeNull()
})

test('a failure is announced until the next try, and the guide gives the button back', async () => {
  // The first press fails and later ones answer 'guide', so one test passes through both outcomes.
  const act = jest.fn().mockRejectedValueOnce(new Error('no')).mockResolvedValue('guide')
  const controller: InstallController = {
    plan: () => plan,
    subscribe: () => () => {},
    act,
    dismiss() {},
    destroy() {},
  }
  draw(
    <InstallControllerContext value={controller}>
      <InstallHint />
    </InstallControllerContext>,
  )
  await press('Add to home screen')
  await screen.findByRole('alert')
  await press('Add to home screen')
  await screen.findByText(/In the Share menu/)
  expect(screen.queryByRole('alert')).toBeNull()
  await press('Got it')
  expect(screen.getByRole('button', { name: 'Add to home screen' })).toBeTruthy()
  // Three presses but two calls: "Got it" closes the guide without asking the controller again.
  expect(act).toHaveBeenCalledTimes(2)
})
