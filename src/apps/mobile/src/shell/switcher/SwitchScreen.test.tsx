import { fireEvent, render, screen } from '@testing-library/react-native'
import { themeOf } from '../../theme/buildTheme'
import { ThemeContext } from '../../theme/useTheme'
import { SwitchScreen } from './SwitchScreen'

const mockOpen = jest.fn()
const mockParams: { find?: string } = {}

jest.mock('expo-router', () => ({
  router: { replace: (href: string) => mockOpen(href), canGoBack: () => true },
  useLocalSearchParams: () => mockParams,
}))
jest.mock('react-native/Libraries/Utilities/useWindowDimensions', () => ({
  __esModule: true,
  default: () => ({ width: 390, height: 640 }),
}))
jest.mock('../dock/dockSignals', () => ({
  useApprovalsWaiting: () => 0,
  useInstalledSurfaces: () => undefined,
}))
jest.mock('../../session/sessionStore', () => ({ useSession: () => ({ isSignedIn: false }) }))
jest.mock('../../data/useAutoSelectNode', () => ({ useAutoSelectNode: () => ({ node: null }) }))
jest.mock('../../data/workspaceQueries', () => ({ useWorkspaces: () => ({}) }))

beforeEach(() => mockOpen.mockClear())

function draw() {
  render(
    <ThemeContext value={themeOf('zen', 'dark')}>
      <SwitchScreen />
    </ThemeContext>,
  )
  return screen.getByPlaceholderText('Search surfaces…')
}

test.each([
  ['shells', '/runs'],
  ['терминал', '/runs'],
  ['', '/bokostore'],
])('enter after "%s" opens %s in place of the switcher', (words, href) => {
  const field = draw()
  fireEvent.changeText(field, words)
  fireEvent(field, 'submitEditing')
  expect(mockOpen.mock.calls).toEqual([[href]])
})

test('a search that finds nothing says only that', () => {
  const field = draw()
  const account = () => screen.queryByText('Account, language, sign out, delete account')
  expect(account()).toBeTruthy()
  fireEvent.changeText(field, 'there is no such place')
  expect(screen.getByText('Nothing matches that.')).toBeTruthy()
  expect(account()).toBeNull()
  fireEvent(field, 'submitEditing')
  expect(mockOpen).not.toHaveBeenCalled()
})

test('the places at the end are drawn as soon as the person scrolls toward them', () => {
  draw()
  const isLastShown = () => screen.queryByText('Desktop mode', { includeHiddenElements: false }) !== null
  expect(isLastShown()).toBe(false)
  fireEvent.scroll(screen.getByText('work'), {
    nativeEvent: {
      contentOffset: { y: 500 },
      contentSize: { height: 1200 },
      layoutMeasurement: { height: 600 },
    },
  })
  expect(isLastShown()).toBe(true)
})
