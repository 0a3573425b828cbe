/*
 * Plays the far end of the terminal through fake sockets: a test sets the route, draws the screen,
 * lets the newest socket open and speak, and then checks what was sent, shown or pushed to the
 * router. Time stands still unless a test advances it, so output and delayed work appear only
 * after a step of the clock. Several tests unmount and draw again on purpose, because unsent lines
 * and the memory of having been in a terminal must outlive the screen.
 */
import { QueryObserver } from '@tanstack/react-query'
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { queryClient } from '../data/queryClient'
import { qkPult } from '../data/queryKeys'
import { useSessionStore } from '../session/sessionStore'
import { draw } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { removeScreen, setRoute } from '../testing/fakeRouter'
import { fakeSockets } from '../testing/fakeSockets'
import { fakeDocuments } from '../testing/fakeStores'
import { TermScreen } from './TermScreen'

beforeEach(() => {
  jest.useFakeTimers()
  signInAs()
})
afterEach(() => {
  jest.useRealTimers()
})

/**
 * The route has to be set first, since the screen reads its parameters while it is being drawn.
 */
const openTerminal = (params: Record<string, string | string[]>) => {
  setRoute({ params })
  return draw(<TermScreen />)
}
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
/**
 * Speaks through the newest socket, so a dial must have happened before. Calling it again without
 * a new dial sends another frame through the same socket, which the tests on the wheel rely on.
 */
const connect = (frame = '{"type":"hello","sid":"s"}') =>
  act(() => {
    const far = fakeSockets.at(-1)!
    far.open()
    far.say(frame)
  })

test('somebody else in the terminal is not disturbed before the person joins', () => {
  openTerminal({ node: 'a', ws: 'shop', sid: 's', attached: '1' })
  // The faked router does not take the screen away, so the sheet is still there and `Join` can be
  // pressed afterwards.
  press('Cancel')
  expect(router.back).toHaveBeenCalled()
  expect(fakeSockets).toHaveLength(0)
  press('Join')
  expect(fakeSockets[0]?.url.search).toContain('&sid=s&attach=1&')
  expect(screen.queryByText('Someone is in this session')).toBeNull()
})

test('the phone itself is not taken for somebody who is in the terminal that it has just left', async () => {
  const readList = jest.fn(async () => [])
  const queryKey = qkPult.shells('a', 'shop')
  // Invalidating a query refetches it only while something observes it. This observer stands in
  // for the list screen; without it `readList` would not run.
  const list = new QueryObserver(queryClient, { queryKey, queryFn: readList })
  const stopList = list.subscribe(() => {})
  const isWarned = () => {
    openTerminal({ node: 'a', ws: 'shop', sid: 's', attached: '1' })
    const warned = screen.queryByText('Someone is in this session') !== null
    screen.unmount()
    return warned
  }
  // The route names no shell here. The id `s` is learnt from the hello frame, and that is what
  // must be remembered.
  openTerminal({ node: 'a', ws: 'shop' })
  connect()
  await act(() => jest.advanceTimersByTimeAsync(1000))
  screen.unmount()
  // The socket has not reported its close yet, so a list that says `attached` may still be
  // counting this phone.
  expect(isWarned()).toBe(false)

  // The list is read once the socket has closed, and counts only others from then on.
  readList.mockClear()
  // Closing the sockets runs the screen's `onClose` although it is unmounted: the phone counts as
  // gone and the lists are read again. The clock then moves on so that the read can finish, and
  // from there `attached` means somebody else.
  for (const far of fakeSockets) far.drop(1000)
  await jest.advanceTimersByTimeAsync(1000)
  expect(readList).toHaveBeenCalled()
  expect(isWarned()).toBe(true)
  stopList()
})

test('what is typed, tapped and inserted reaches the terminal, and its output the screen', () => {
  // Three parameters need tidying: of a repeated `node` the first counts, the unknown command
  // `fish` becomes `shell`, and the space at the end of the draft does not reach the terminal.
  openTerminal({ node: ['a', 'b'], ws: 'shop', cmd: 'fish', draft: 'npm test ' })
  expect(fakeSockets[0]?.url.pathname).toBe('/api/nodes/a/proxy/workspaces/shop/term')
  expect(fakeSockets[0]?.url.searchParams.get('cmd')).toBe('shell')
  connect()
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'ls')
  fireEvent(line, 'submitEditing')
  // The first submit emptied the field, so the second sends a bare carriage return, as Enter on an
  // empty line does.
  fireEvent(line, 'submitEditing')
  for (const key of ['Esc', 'Tab', '↑', '↓', '^C', 'Insert', 'Enter']) press(key)
  expect(fakeSockets[0]?.sent).toEqual([
    'ls\r',
    '\r',
    '\x1b',
    '\t',
    '\x1b[A',
    '\x1b[B',
    '\x03',
    'npm test',
    '\r',
  ])

  act(() => {
    // The colour sequence must vanish from the text, and two messages must join into one line. The
    // 50 ms let the frame pass in which output is drawn.
    fakeSockets[0]!.say(Buffer.from('\x1b[32mменю'))
    fakeSockets[0]!.say(Buffer.from('.js\r\n$ '))
    jest.advanceTimersByTime(50)
  })
  expect(screen.getByText('меню.js\n$')).toBeTruthy()
})

test('a line that cannot be sent stays in the field', () => {
  openTerminal({ node: 'a', ws: 'shop' })
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'npm run deploy')
  // No socket is open at this point, so the session refuses the line.
  fireEvent(line, 'submitEditing')
  expect(line.props.value).toBe('npm run deploy')
  // Now the socket is open, but this screen does not hold the wheel, so the line is refused again.
  // Only `holder: true` lets it through, and only then is the field emptied.
  connect('{"type":"wheel","holder":false}')
  fireEvent(line, 'submitEditing')
  expect(line.props.value).toBe('npm run deploy')
  connect('{"type":"wheel","holder":true}')
  fireEvent(line, 'submitEditing')
  expect(fakeSockets[0]?.sent).toEqual(['npm run deploy\r'])
  expect(line.props.value).toBe('')
})

test('a line that was not sent waits for its terminal, while the screen is gone and after the session has ended', async () => {
  const line = () => screen.getByPlaceholderText('Type a line…')
  const first = openTerminal({ node: 'a', ws: 'shop' })
  fireEvent.changeText(line(), 'explain the failing test')
  first.unmount()
  const other = openTerminal({ node: 'a', ws: 'tea' })
  expect(line().props.value).toBe('')
  other.unmount()
  openTerminal({ node: 'a', ws: 'shop' })
  // Signing out and in changes the key of the terminal, so it is built anew and must find the line
  // outside its own state.
  act(() => signOutNow())
  act(() => signInAs())
  expect(line().props.value).toBe('explain the failing test')
  // Gives a delayed write the time to happen before the stored documents are searched for the
  // line.
  await act(() => jest.advanceTimersByTimeAsync(1000))
  expect([...fakeDocuments.kept.values()].join()).not.toContain('failing')
})

test('a line that the person goes back from waits for its own terminal, and not for the next new one', () => {
  const line = () => screen.getByPlaceholderText('Type a line…')
  // Going back is reported first, while the field is still mounted, because that is when the line
  // moves to the terminal's later name. A plain unmount leaves it where it was.
  const goBack = () => {
    act(() => removeScreen('GO_BACK'))
    screen.unmount()
  }
  openTerminal({ node: 'a', ws: 'shop' })
  fireEvent.changeText(line(), 'rm -r old')
  connect()
  goBack()
  openTerminal({ node: 'a', ws: 'shop' })
  expect(line().props.value).toBe('')
  goBack()
  // On the second round the old and the later name are the same, `["a","s"]`, so clearing the one
  // must not wipe what was just kept under the other.
  for (const _ of ['from a list', 'again']) {
    openTerminal({ node: 'a', ws: 'shop', cmd: 'shell', sid: 's' })
    expect(line().props.value).toBe('rm -r old')
    goBack()
  }
})

// Sent as it is, the line break would run `touch one` at once. In the field the break becomes a
// space and the draft follows `echo`, while nothing goes through the socket.
test('a draft that the shell would run goes into the field, after what was typed', () => {
  openTerminal({ node: 'a', ws: 'shop', draft: 'touch one\ntouch two' })
  connect()
  const line = screen.getByPlaceholderText('Type a line…')
  fireEvent.changeText(line, 'echo')
  press('Insert')
  expect([line.props.value, fakeSockets[0]?.sent]).toEqual(['echo touch one touch two', []])
})

test('the terminal is dialled only while somebody is signed in, and its output leaves with them', () => {
  useSessionStore.setState({ status: 'loading' })
  openTerminal({ node: 'a', ws: 'shop' })
  expect(fakeSockets).toHaveLength(0)
  act(() => signInAs())
  connect()
  act(() => {
    fakeSockets[0]!.say(Buffer.from('secret'))
    jest.advanceTimersByTime(50)
  })
  expect(screen.getByText('secret')).toBeTruthy()

  act(() => signOutNow())
  // A minute is given for an attempt to reconnect to show itself. The expected `[true]` then says
  // two things: there was one socket, and it is closed.
  act(() => jest.advanceTimersByTime(60_000))
  expect(fakeSockets.map(({ isClosed }) => isClosed)).toEqual([true])
  expect(screen.queryByText('secret')).toBeNull()
  press('Sign in')
  expect(router.push).toHaveBeenCalledWith('/sign-in')
})

test('a refused workspace leads to the terminal of the whole machine', () => {
  // The slash in the id shows that the link is encoded: `a/1` has to arrive as `a%2F1`.
  openTerminal({ node: 'a/1', ws: 'gone' })
  connect('{"type":"closed","code":"workspace_not_found","status":404}')
  act(() => fakeSockets[0]!.drop(4404, 'workspace_not_found'))
  expect(screen.getByText('This project is not on the machine any more.')).toBeTruthy()
  press('Whole machine terminal')
  expect(router.replace).toHaveBeenCalledWith('/term?node=a%2F1&cmd=shell')
})

test('a conversation that the machine names opens as a chat', () => {
  // `last` is a request and not the id of a conversation, so there is no chat to open until the
  // hello frame names the thread `t`.
  openTerminal({ node: 'a', ws: 'shop', cmd: 'claude', resume: 'last' })
  expect(screen.queryByRole('button', { name: 'Chat' })).toBeNull()
  connect('{"type":"hello","sid":"s 1","thread":"t","resumed":true}')
  expect(screen.getByText('shop · resumed')).toBeTruthy()
  press('Chat')
  expect(router.push).toHaveBeenCalledWith('/task?kind=session&node=a&ws=shop&sid=t&agent=claude&shell=s%201')
})

test('a link to another terminal leaves the one before', () => {
  const { unmount } = openTerminal({ node: 'a', ws: 'shop', sid: 's' })
  // The route changes under a mounted screen. The old socket must close without an unmount by the
  // test.
  act(() => setRoute({ params: { node: 'a', ws: 'shop', sid: 'other' } }))
  expect(fakeSockets.map(({ url, isClosed }) => [url.searchParams.get('sid'), isClosed])).toEqual([
    ['s', true],
    ['other', false],
  ])
  unmount()
  expect(fakeSockets[1]?.isClosed).toBe(true)
})

test('without a machine there is nothing to dial', () => {
  openTerminal({})
  expect(screen.getByText(/^No machine yet/)).toBeTruthy()
  expect(fakeSockets).toHaveLength(0)
})
