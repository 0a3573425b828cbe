/*
 * Checks that a denied read still reports canAskAgain as true, and that it turns false once ask()
 * has itself been denied.
 */
import { askableUntilRefused } from './permissionDoor'

test('a permission that has run out can be asked for, until a request is refused', async () => {
  const denied = async () => ({ granted: false, status: 'denied', canAskAgain: false })
  const camera = askableUntilRefused({ read: denied, ask: denied })
  expect(await camera.read()).toMatchObject({ granted: false, canAskAgain: true })
  await camera.ask()
  expect(await camera.read()).toMatchObject({ granted: false, canAskAgain: false })
})
