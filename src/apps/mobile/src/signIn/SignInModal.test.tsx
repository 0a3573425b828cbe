/*
 * Draws the sign-in screen with the router, the window layout and the form itself replaced by
 * mocks. The tests steer it through the variables beginning with "mock", which the mocks read on
 * use, and through the real session store. They look at how the screen closes, when it offers a
 * way back, and which notices and buttons it shows.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { setLang } from '../languages/language'
import { useSessionStore } from '../session/sessionStore'
import { ThemeProvider } from '../theme/ThemeProvider'
import { SignInModal } from './SignInModal'

const mockRouter = { canGoBack: jest.fn(), back: jest.fn(), replace: jest.fn(), push: jest.fn() }
let mockScreens: string[]
let mockFocused = true
jest.mock('expo-router', () => ({
  // A getter, because mocks are hoisted above the constant: it is read only when the router is
  // used.
  get router() {
    return mockRouter
  },
  useIsFocused: () => mockFocused,
  useNavigation: () => ({
    // The last name is the screen in view, so the sign-in screen has to end the list.
    getState: () => ({ routes: mockScreens.map((name) => ({ name })), index: mockScreens.length - 1 }),
  }),
}))
let mockWidth = 390
jest.mock('../controls/frame/windowLayout', () => ({
  useLayout: () => ({ tablet: false, width: mockWidth }),
}))
let mockDone = () => {}
jest.mock('./SignInSurface', () => ({
  SignInSurface: ({ onDone }: { onDone: () => void }) => {
    // Keeps the callback of the latest render, so that a test can finish the sign-in by calling
    // it.
    mockDone = onDone
    return null
  },
}))

const open = () =>
  render(
    <ThemeProvider>
      <SignInModal />
    </ThemeProvider>,
  )

beforeEach(() => {
  mockRouter.canGoBack.mockReturnValue(false)
  mockScreens = ['sign-in']
  setLang('en')
})

test('after signing in the person is back where they came from, or at home', () => {
  open()
  expect(screen.queryByRole('button', { name: 'Back' })).toBeNull()
  mockDone()
  expect(mockRouter.replace).toHaveBeenCalledWith('/')
  mockRouter.canGoBack.mockReturnValue(true)
  // A new form is needed, since the first one has left already and would ignore a second call.
  open()
  mockDone()
  expect(mockRouter.back).toHaveBeenCalledTimes(1)
})

test('it closes once, and only when in view, after a sign-in that happened elsewhere', () => {
  mockRouter.canGoBack.mockReturnValue(true)
  mockRouter.back.mockClear()
  // Set before drawing, because the form closes by itself only if it has seen the person signed
  // out.
  useSessionStore.setState({ status: 'signedOut' })
  mockFocused = false
  const { rerender } = open()
  act(() => useSessionStore.setState({ status: 'signedIn' }))
  expect(mockRouter.back).not.toHaveBeenCalled()
  mockFocused = true
  // The mocked focus does not announce its change, so a new render has to pick it up.
  rerender(
    <ThemeProvider>
      <SignInModal />
    </ThemeProvider>,
  )
  // The form has closed by itself by now; this late call must not go back a second time.
  mockDone()
  expect(mockRouter.back).toHaveBeenCalledTimes(1)
})

// The tabs count as a way back only for a signed-in person, while another screen beneath counts
// for everybody.
test.each([
  [[], 'signedOut', false],
  [['(tabs)'], 'signedOut', false],
  [['(tabs)'], 'signedIn', true],
  [['(tabs)', 'machine'], 'signedOut', true],
] as const)('over the screens %j, %s: a way back is offered: %s', (beneath, status, offered) => {
  mockScreens = [...beneath, 'sign-in']
  useSessionStore.setState({ status })
  open()
  expect(screen.queryByRole('button', { name: 'Back' }) !== null).toBe(offered)
})

test('the mascot answers every other tap with another greeting, in the chosen language', () => {
  open()
  // Looked up anew for each press, under either label, because the language changes halfway.
  const mascot = () => screen.getByRole('button', { name: /^(Say hello to|Поздороваться с) BOKO$/ })
  fireEvent.press(mascot())
  expect(screen.getByText('There we go. Happy to meet you ✦')).toBeTruthy()
  fireEvent.press(screen.getByRole('button', { name: 'Переключить на русский' }))
  expect(screen.getByText('Вот и познакомились. Я рядом ✦')).toBeTruthy()
  fireEvent.press(mascot())
  expect(screen.getByText('Привет, я BOKO. Нажми на меня!')).toBeTruthy()
  fireEvent.press(screen.getByRole('button', { name: 'Мы команда ↗' }))
  expect(screen.getByText('У каждого своё место. У команды общее дело.')).toBeTruthy()
})

test('a connection that has ended is explained', () => {
  open()
  expect(screen.queryByTestId('pass-ended')).toBeNull()
  act(() => useSessionStore.setState({ passEnded: true }))
  expect(screen.getByTestId('pass-ended')).toBeTruthy()
})

// The two widths lie on either side of the limit, which is itself included.
test.each([
  [899, false],
  [900, true],
])('a window %i wide offers the desktop workspace: %s', (width, offered) => {
  mockWidth = width
  open()
  expect(screen.queryByRole('button', { name: 'Open the desktop workspace ↗' }) !== null).toBe(offered)
})
