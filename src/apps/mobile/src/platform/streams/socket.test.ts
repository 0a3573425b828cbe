/*
 * Checks `openSocket` against a fake socket class that takes the place of the global one. The test
 * plays the device by calling the socket's handlers itself, and `PhoneSocket.last` shows which
 * socket was made last, or that none was made.
 */
import { openSocket } from './socket'

jest.unmock('./socket')

/** A socket in the manner of the phone's: closing it has no effect until it is open. */
class PhoneSocket {
  static last: PhoneSocket
  readyState = 0
  closed: unknown[] | null = null
  onopen = () => {}
  onmessage = (_: { data: unknown }) => {}
  onclose = (_: { code: number; reason?: string }) => {}
  constructor(
    readonly url: string,
    _protocols: string[],
    readonly options: unknown,
  ) {
    // Thrown before `last` is set, so a refused address leaves the previous socket there.
    if (url === 'nonsense') throw new Error('no such address')
    PhoneSocket.last = this
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
  close(...why: unknown[]) {
    // A close that comes too early is lost, as on the phone; `closed` stays null unless it is
    // repeated after opening.
    if (this.readyState === 1) this.closed = why
  }
}

const original = globalThis.WebSocket
beforeEach(() => {
  globalThis.WebSocket = PhoneSocket as unknown as typeof WebSocket
})
afterEach(() => {
  globalThis.WebSocket = original
})

test('sends the headers with the upgrade and tells text from bytes', () => {
  const onText = jest.fn()
  const onBytes = jest.fn()
  // The authorization header names the person, so the socket is made at once, without asking about
  // cookies.
  openSocket('wss://app.example/x', { onText, onBytes }, { Authorization: 'Bearer t' })
  const socket = PhoneSocket.last
  expect(socket.options).toEqual({ headers: { Authorization: 'Bearer t' } })
  socket.onmessage({ data: 'hello' })
  socket.onmessage({ data: new Uint8Array([1, 2]).buffer })
  expect(onText).toHaveBeenCalledWith('hello')
  expect(onBytes).toHaveBeenCalledWith(new Uint8Array([1, 2]))
})

test('a socket closed while it opens is not left open', () => {
  const onOpen = jest.fn()
  openSocket('wss://app.example/x', { onOpen }).close(1000, 'bye')
  // The first close came in state 0 and was lost, so the code and reason expected below can only
  // come from a close made on opening.
  PhoneSocket.last.open()
  expect(PhoneSocket.last.closed).toEqual([1000, 'bye'])
  expect(onOpen).not.toHaveBeenCalled()
})

test('a socket that would carry the cookies waits until they are known to belong to its person', async () => {
  const { setCookieRule } = jest.requireActual<typeof import('../http')>('../http')
  const answers: ((allowed: boolean) => void)[] = []
  const allows = jest.fn(() => new Promise<boolean>((resolve) => answers.push(resolve)))
  setCookieRule({ allows, refused: () => undefined })
  const before = PhoneSocket.last
  openSocket('wss://app.example/one', {})
  const onClose = jest.fn()
  openSocket('wss://app.example/two', { onClose }).close()
  const refused = new Promise((tell) => openSocket('wss://app.example/three', { onClose: tell }))
  expect(PhoneSocket.last).toBe(before)
  // The answers are yes, yes, no. The first socket opens, the second was closed while waiting and
  // stays unmade and silent, and the third is told of a close.
  for (const [at, answer] of answers.entries()) answer(at < 2)
  await refused
  expect(PhoneSocket.last.url).toBe('wss://app.example/one')
  expect(onClose).not.toHaveBeenCalled()
  // The rule is asked about the web address: `wss` has become `https`.
  expect(allows).toHaveBeenCalledWith('https://app.example/one', true)

  openSocket('wss://app.example/own', {}, { authorization: 'Bearer t' })
  expect(PhoneSocket.last.url).toBe('wss://app.example/own')
  // The rule outlasts this test; one that waited for answers would hold up later sockets that ask
  // it.
  setCookieRule({ allows: () => true, refused: () => undefined })
})

test('an address that cannot be opened is told as a close', async () => {
  const closed = new Promise((tell) => openSocket('nonsense', { onClose: (...why) => tell(why) }))
  expect(await closed).toEqual([1006, 'Error: no such address'])
})

test('a browser, which cannot send the token along, does not open the socket as somebody else', async () => {
  const page = globalThis as { document?: unknown }
  // The module looks for `document` once, while it loads. So a fresh copy is loaded while one
  // exists, and it can be deleted again afterwards.
  page.document = {}
  let openInBrowser = openSocket
  jest.isolateModules(() => {
    openInBrowser = require('./socket').openSocket
  })
  delete page.document

  openInBrowser('wss://app.example/cookie', {}, { 'x-qv-org': 'org-1' })
  const cookieSocket = PhoneSocket.last
  // The browser's socket gets the address alone; the organisation header is dropped without an
  // error.
  expect(cookieSocket.options).toBeUndefined()
  const closed = new Promise((tell) =>
    openInBrowser('wss://app.example/token', { onClose: tell }, { authorization: 'Bearer t' }),
  )
  expect(await closed).toBe(1006)
  expect(PhoneSocket.last).toBe(cookieSocket)
})
