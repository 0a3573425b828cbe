/*
 * Checks what assistive technology and a press get from Button: its name, its state and whether
 * the handler runs.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { ThemeProvider } from '../theme/ThemeProvider'
import { Button } from './Button'

/**
 * Button takes its colours from the theme, so it is drawn inside the provider.
 */
const draw = (button: React.ReactElement) => render(<ThemeProvider>{button}</ThemeProvider>)

test('a button tells its name and acts on a press', () => {
  const onPress = jest.fn()
  draw(<Button label="Pair" onPress={onPress} />)
  fireEvent.press(screen.getByRole('button', { name: 'Pair' }))
  expect(onPress).toHaveBeenCalledTimes(1)
})

// A loading button reports busy but not disabled, and still has to swallow the press.
test.each([
  ['disabled', { disabled: true }, { disabled: true, busy: false }],
  ['loading', { loading: true }, { disabled: false, busy: true }],
])('a %s button keeps its name, tells its state and takes no presses', (_, flags, state) => {
  const onPress = jest.fn()
  draw(<Button label="Pair" onPress={onPress} {...flags} />)
  // The state is part of the query, so a wrong flag fails here, before the press.
  fireEvent.press(screen.getByRole('button', { name: 'Pair', ...state }))
  expect(onPress).not.toHaveBeenCalled()
})
