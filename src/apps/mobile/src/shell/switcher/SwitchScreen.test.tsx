/*
 * Draws the whole switcher and works it through its search field, to check which place enter
 * opens, what an empty result shows and that the last place can be found by its role.
 */
import { fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../../testing/draw'
import { SwitchScreen } from './SwitchScreen'

jest.mock('../dock/dockSignals', () => ({
  useApprovalsWaiting: () => 0,
}))

function openSwitcher() {
  draw(<SwitchScreen />)
  return screen.getByPlaceholderText('Search surfaces…')
}

// The first two cases reach the same place by an English and a Russian keyword. With an empty
// field, enter opens the first cell. Comparing the full list of calls also proves that enter
// navigates just once.
test.each([
  ['shells', '/runs'],
  ['терминал', '/runs'],
  ['', '/bokostore'],
])('enter after "%s" opens %s in place of the switcher', (words, href) => {
  const field = openSwitcher()
  fireEvent.changeText(field, words)
  fireEvent(field, 'submitEditing')
  expect(jest.mocked(router.replace).mock.calls).toEqual([[href]])
})

test('a search that finds nothing says only that', () => {
  const field = openSwitcher()
  const account = () => screen.queryByText('Account, language, sign out, delete account')
  expect(account()).toBeTruthy()
  fireEvent.changeText(field, 'there is no such place')
  expect(screen.getByText('Nothing matches that.')).toBeTruthy()
  expect(account()).toBeNull()
  fireEvent(field, 'submitEditing')
  expect(router.replace).not.toHaveBeenCalled()
})

test('a screen reader finds the last place without scrolling', () => {
  openSwitcher()
  expect(screen.getByRole('button', { name: 'Desktop mode' })).toBeTruthy()
})
