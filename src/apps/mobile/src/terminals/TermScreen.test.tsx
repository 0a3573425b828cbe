import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { router, useLocalSearchParams } from 'expo-router'
import { openSocket, type SocketHandlers } from '../platform/streams/socket'
import { useSessionStore } from '../session/sessionStore'
import { ThemeProvider } from '../theme/ThemeProvider'
import { TermScreen } from './TermScreen'

jest.mock('expo-router', () => ({
  router: { back: jest.fn(), canGoBack: () => true, replace: jest.fn(), push: jest.fn() },
  useLocalSearchParams: jest.fn(),
}))
jest.mock('../platform/streams/socket', () => ({ openSocket: jest.fn() }))
jest.mock('../notify/push', () => ({}))
jest.mock('../theme/still', () => ({ useStill: () => true }))

interface Opened {
  url: URL
  handlers: Required<SocketHandlers>
  sent: string[]
  isClosed: boolean
}
let opened: Opened[] = []

beforeEach(() => {
  jest.useFakeTimers()
  jest.clearAllMocks()
  opened = []
  useSessionStore.setState({ status: 'signedIn' })
  jest.mocked(openSocket).mockImplementation((url, handlers) => {
    const one: Opened = {
      url: new URL(url),
      handlers: handlers as Required<SocketHandlers>,
      sent: [],
      isClosed: false,
    }
    opened.push(one)
    return {
      send: (data) => void one.sent.push(Buffer.from(data).toString()),
      close: () => {
        one.isClosed = true
      },
    }
  })
})
afterEach(() => {
  jest.useRealTimers()
})

const screenFor = (params: Record<string, string | string[]>) => {
  jest.mocked(useLocalSearchParams).mockReturnValue(params)
  return (
    <ThemeProvider>
      <TermScreen />
    </ThemeProvider>
  )
}
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
const connect = (frame = '{"type":"hello","sid":"s"}') =>
  act(() => {
    const { handlers } = opened.at(-1)!
    handlers.onOpen()
    handlers.onText(frame)
  })

test('somebody else in the terminal is not disturbed before the person joins', () => {
  render(screenFor({ node: 'a', ws: 'shop', sid: 's', attached: '1' }))
  press('Cancel')
  expect(router.back).toHaveBeenCalled()
  expect(opened).toHaveLength(0)
  press('Join')
  expect(opened[0]?.url.search).toContain('&sid=s&attach=1&')
  expect(screen.queryByText('Someone is in this session')).toBeNull()
})

test('what is typed, tapped and inserted reaches the terminal, and its output the screen', () => {
  render(screenFor({ node: ['a', 'b'], ws: 'shop', cmd: 'fish', draft: 'npm test ' }))
  expect(opened[0]?.url.pathname).toBe('/api/nodes/a/proxy/workspaces/shop/term')
  expect(opened[0]?.url.searchParams.get('cmd')).toBe('shell')
  connect()
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'ls')
  fireEvent(line, 'submitEditing')
  fireEvent(line, 'submitEditing')
  for (const key of ['Esc', 'Tab', '↑', '↓', '^C', 'Insert', 'Enter']) press(key)
  expect(opened[0]?.sent).toEqual(['ls\r', '\r', '\x1b', '\t', '\x1b[A', '\x1b[B', '\x03', 'npm test', '\r'])

  act(() => {
    opened[0]!.handlers.onBytes(Buffer.from('\x1b[32mменю'))
    opened[0]!.handlers.onBytes(Buffer.from('.js\r\n$ '))
    jest.advanceTimersByTime(50)
  })
  expect(screen.getByText('меню.js\n$')).toBeTruthy()
})

test('a line that cannot be sent stays in the field', () => {
  render(screenFor({ node: 'a', ws: 'shop' }))
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'npm run deploy')
  fireEvent(line, 'submitEditing')
  expect(line.props.value).toBe('npm run deploy')
  connect('{"type":"wheel","holder":false}')
  fireEvent(line, 'submitEditing')
  expect(line.props.value).toBe('npm run deploy')
  connect('{"type":"wheel","holder":true}')
  fireEvent(line, 'submitEditing')
  expect(opened[0]?.sent).toEqual(['npm run deploy\r'])
  expect(line.props.value).toBe('')
})

test('a draft that the shell would run goes into the field, after what was typed', () => {
  render(screenFor({ node: 'a', ws: 'shop', draft: 'touch one\ntouch two' }))
  connect()
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'echo')
  press('Insert')
  expect([line.props.value, opened[0]?.sent]).toEqual(['echo touch one touch two', []])
})

test('the terminal is dialled only while somebody is signed in, and its output leaves with them', () => {
  useSessionStore.setState({ status: 'loading' })
  render(screenFor({ node: 'a', ws: 'shop' }))
  expect(opened).toHaveLength(0)
  act(() => useSessionStore.setState({ status: 'signedIn' }))
  connect()
  act(() => {
    opened[0]!.handlers.onBytes(Buffer.from('secret'))
    jest.advanceTimersByTime(50)
  })
  expect(screen.getByText('secret')).toBeTruthy()

  act(() => useSessionStore.setState({ status: 'signedOut' }))
  act(() => jest.advanceTimersByTime(60_000))
  expect(opened.map(({ isClosed }) => isClosed)).toEqual([true])
  expect(screen.queryByText('secret')).toBeNull()
  press('Sign in')
  expect(router.push).toHaveBeenCalledWith('/sign-in')
})

test('a refused workspace leads to the terminal of the whole machine', () => {
  render(screenFor({ node: 'a/1', ws: 'gone' }))
  connect('{"type":"closed","code":"workspace_not_found","status":404}')
  act(() => opened[0]!.handlers.onClose(4404, 'workspace_not_found'))
  expect(screen.getByText('This project is not on the machine any more.')).toBeTruthy()
  press('Whole machine terminal')
  expect(router.replace).toHaveBeenCalledWith('/term?node=a%2F1&cmd=shell')
})

test('a conversation that the machine names opens as a chat', () => {
  render(screenFor({ node: 'a', ws: 'shop', cmd: 'claude', resume: 'last' }))
  expect(screen.queryByRole('button', { name: 'Chat' })).toBeNull()
  connect('{"type":"hello","sid":"s 1","thread":"t","resumed":true}')
  expect(screen.getByText('shop · resumed')).toBeTruthy()
  press('Chat')
  expect(router.push).toHaveBeenCalledWith('/task?kind=session&node=a&ws=shop&sid=t&agent=claude&shell=s%201')
})

test('a link to another terminal leaves the one before', () => {
  const { rerender, unmount } = render(screenFor({ node: 'a', ws: 'shop', sid: 's' }))
  rerender(screenFor({ node: 'a', ws: 'shop', sid: 'other' }))
  expect(opened.map(({ url, isClosed }) => [url.searchParams.get('sid'), isClosed])).toEqual([
    ['s', true],
    ['other', false],
  ])
  unmount()
  expect(opened[1]?.isClosed).toBe(true)
})

test('without a machine there is nothing to dial', () => {
  render(screenFor({}))
  expect(screen.getByText(/^No machine yet/)).toBeTruthy()
  expect(opened).toHaveLength(0)
})
