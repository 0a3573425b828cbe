/*
 * Drives `LspClient` through a fake socket, without a server or network. `connect` builds a client
 * and opens its socket, which sends the initialize request with id 1; `start` answers that
 * request, and `say` delivers any other server message. Frames the client sends are collected in
 * `sent`, and its callbacks are mocks. Since id 1 is taken, the first request of a test has id 2.
 * Timers are faked, so the time limit can be passed at once and leftover timers can be counted.
 */
import type { Fields } from '../json'
import { CLIENT_SETTINGS } from './handshake'
import { LSP_REQUEST_TIMEOUT_MS, LspClient, type LspOptions, type LspSocket } from './LspClient'
import { languageId } from './languageId'

/**
 * The root keeps its space unencoded and loses the trailing slash of the workspace path, while
 * paths below it are encoded.
 */
const ROOT = 'file:///my app'

function connect(options: Partial<LspOptions> = {}) {
  const sent: Fields[] = []
  // The fake socket puts itself here when it is constructed. If construction throws, the empty
  // object stays, and the optional calls on its handlers do nothing.
  const dialled = { address: '', socket: {} as Record<string, (event?: object) => void> }
  class Socket {
    readyState = 1
    constructor(address: string) {
      Object.assign(dialled, { address, socket: this })
    }
    send = (frame: string) => sent.push(JSON.parse(frame))
    /**
     * Closing reports back through `onclose` at once, so a client that closes itself must already
     * have let go of the socket to stay silent.
     */
    close = () => dialled.socket.onclose?.()
  }
  const told = { onUnavailable: jest.fn(), onDiagnostics: jest.fn(), onClose: jest.fn(), onReady: jest.fn() }
  const webSocketImpl = Socket as unknown as new () => LspSocket
  const client = new LspClient({
    workspacePath: '/my app/',
    runnerUrl: 'https://r',
    repoId: 'a b',
    lang: 'ts',
    token: 't',
    webSocketImpl,
    ...told,
    ...options,
  })
  const say = (message: unknown) => dialled.socket.onmessage?.({ data: JSON.stringify(message) })
  // The client sets its handlers in its constructor, so the socket can only be opened after that.
  dialled.socket.onopen?.()
  const start = (capabilities = {}) => say({ id: 1, result: { capabilities } })
  return { client, sent, say, start, ...told, ...dialled }
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

// `changeDoc` comes first and therefore opens the document as version 1; `openDoc` then changes it
// to version 2. Both wait in the queue, and their messages are built only after the server has
// announced its kind of synchronisation.
test('what is sent before the server is ready waits, and changes take the form that it announces', () => {
  const { client, sent, start, address, onReady } = connect()
  client.changeDoc('a #/b.tsx', 'one\n😀')
  client.openDoc('a #/b.tsx', 'two')
  expect(address).toBe('wss://r/workspaces/a%20b/lsp?lang=ts&token=t')
  expect(sent).toMatchObject([{ jsonrpc: '2.0', id: 1, method: 'initialize', params: { rootUri: ROOT } }])
  start({ textDocumentSync: { change: 2 }, completionProvider: { triggerCharacters: ['.'] } })
  const uri = `${ROOT}/a%20%23/b.tsx`
  const range = { start: { line: 0, character: 0 }, end: { line: 1, character: 2 } }
  expect(sent.slice(1).map(({ method, params }) => [method, params])).toEqual([
    ['initialized', {}],
    ['workspace/didChangeConfiguration', { settings: CLIENT_SETTINGS }],
    [
      'textDocument/didOpen',
      { textDocument: { uri, languageId: 'typescriptreact', version: 1, text: 'one\n😀' } },
    ],
    [
      'textDocument/didChange',
      { textDocument: { uri, version: 2 }, contentChanges: [{ range, text: 'two' }] },
    ],
  ])
  expect([client.completionTriggers(), onReady.mock.calls.length]).toEqual([['.'], 1])
})

const range = { start: { line: 2, character: 4 } }
test.each<['definition' | 'complete' | 'hover', Fields, unknown]>([
  ['definition', { result: { uri: `${ROOT}/a%20b/%.ts` } }, [{ path: 'a b/%.ts', line: 1, col: 1 }]],
  [
    'definition',
    {
      result: [
        { targetUri: 'file:///my%20app/b.ts', targetSelectionRange: range, targetRange: {} },
        { uri: `${ROOT}2/c.ts`, range },
      ],
    },
    [{ path: 'b.ts', line: 3, col: 5 }],
  ],
  ['definition', { error: { code: 1 } }, []],
  ['complete', { result: { items: [{ label: 'a', kind: 3 }, { label: '' }] } }, [{ label: 'a', kind: 3 }]],
  ['complete', { result: [{ label: 'a' }] }, [{ label: 'a' }]],
  ['hover', { result: { contents: [' a', '', { value: 'b\n' }, {}] } }, 'a\n\nb'],
  ['hover', { result: { contents: ' ' } }, null],
])('%s answered %j', async (ask, answer, gives) => {
  const { client, say, start } = connect()
  start()
  // A request for a document that is not open gives nothing without being sent, so it is opened
  // first.
  client.openDoc('a.ts', '')
  const asked = client[ask]('a.ts', 0, 0)
  say({ id: 2, ...answer })
  expect(await asked).toEqual(gives)
  // An answer must also clear the timer of its request.
  expect(jest.getTimerCount()).toBe(0)
})

// The limit of 4000 ms runs while the request is still queued. The caller gets null then, but the
// queued message stays and goes out when the server starts.
test('a request gives nothing after its time, also in the queue, and is still sent', async () => {
  const { client, sent, start } = connect()
  client.openDoc('a.ts', '')
  const asked = client.hover('a.ts', 1, 2)
  jest.advanceTimersByTime(LSP_REQUEST_TIMEOUT_MS)
  expect(await asked).toBeNull()
  start()
  expect(sent.at(-1)).toMatchObject({
    id: 2,
    method: 'textDocument/hover',
    params: { position: { line: 1, character: 2 } },
  })
})

test('diagnostics come only from inside the workspace, counted from 1', () => {
  const { say, onDiagnostics } = connect()
  const diagnostics = [
    { severity: 2, message: 'a\nb', range: { ...range, end: { line: 2, character: 6 } } },
    { message: 'c', range },
  ]
  // A frame that holds no object must be ignored without an error.
  say(null)
  for (const uri of ['file:///other/a.ts', `${ROOT}/a.ts`])
    say({ method: 'textDocument/publishDiagnostics', params: { uri, diagnostics } })
  // Only the first line of a message is kept, a missing severity becomes `info`, and a range
  // without an end gives no end position.
  const place = { file: 'a.ts', line: 3, col: 5 }
  expect(onDiagnostics.mock.calls).toEqual([
    [
      'a.ts',
      [
        { ...place, sev: 'warn', msg: 'a', endLine: 3, endCol: 7 },
        { ...place, sev: 'info', msg: 'c' },
      ],
    ],
  ])
})

// Settings are looked up by dotted section: a path beyond a leaf and an inherited name such as
// `constructor` both give null, and an item without a section gets all settings.
test.each<[string, Fields]>([
  ['workspace/configuration', { result: [false, null, null, CLIENT_SETTINGS] }],
  ['workspace/workspaceFolders', { result: [{ uri: ROOT, name: 'workspace' }] }],
  [
    'workspace/applyEdit',
    { result: { applied: false, failureReason: 'Unsolicited workspace edits are not supported.' } },
  ],
  ['client/registerCapability', { result: null }],
  ['x/y', { error: { code: -32601, message: 'Unsupported client method: x/y' } }],
])("the server's %s is answered at once", (method, reply) => {
  const { say, sent } = connect()
  // The id 0 is a valid request id and needs a reply, here even before the server has answered the
  // initialize request.
  say({
    id: 0,
    method,
    params: {
      items: [
        { section: 'yaml.schemaStore.enable' },
        { section: 'css.validate.x' },
        { section: 'constructor' },
        {},
      ],
    },
  })
  expect(sent.at(-1)).toEqual({ jsonrpc: '2.0', id: 0, ...reply })
})

test('a failed start closes the client and ends what waits, without telling of a close', async () => {
  const { client, say, start, onUnavailable, onClose, onReady } = connect()
  client.openDoc('a.ts', '')
  const asked = client.definition('a.ts', 0, 0)
  say({ id: 1, error: {} })
  // This late success must not revive the client: it has dropped its socket and ignores further
  // messages, so `onReady` stays uncalled.
  start()
  expect([await asked, client.isOpen('a.ts'), jest.getTimerCount()]).toEqual([[], false, 0])
  expect(onUnavailable.mock.calls).toEqual([
    ['language server initialization failed', 'Check the installed toolchain and project configuration.'],
  ])
  expect([onClose.mock.calls, onReady.mock.calls]).toEqual([[], []])
})

// The notice of no server does not close the client, so the later close of the socket is still
// reported.
test("the runner's word of no server and a close of its own are passed on", () => {
  const { say, socket, onUnavailable, onClose } = connect()
  say({ method: '$/qv.unavailable', params: { hint: 'install it' } })
  socket.onclose?.()
  expect(onUnavailable).toHaveBeenCalledWith('language server unavailable', 'install it')
  expect(onClose).toHaveBeenCalledTimes(1)
})

// The document still counts as open here, but without a socket the request settles at once instead
// of waiting for its time limit.
test('a client whose socket cannot be made gives nothing at once', async () => {
  const webSocketImpl = jest.fn(() => {
    throw new SyntaxError()
  })
  const { client, onUnavailable } = connect({ webSocketImpl })
  client.openDoc('a.ts', '')
  expect(await client.complete('a.ts', 0, 0)).toEqual([])
  expect(onUnavailable).toHaveBeenCalledWith('invalid runner URL', '')
})

// The extension is matched in any case, and one without an identifier of its own falls back to
// that of the family. `tsconfig.base.json` is read as JSON with comments, but `mytsconfig.json` is
// not.
test.each([
  ['ts', 'a.MJS', 'javascript'],
  ['ts', 'constructor', 'typescript'],
  ['css', 'a.sass', 'css'],
  ['css', 'a.less', 'less'],
  ['json', 'app/tsconfig.base.json', 'jsonc'],
  ['json', '.vscode/Launch.json', 'jsonc'],
  ['json', 'mytsconfig.json', 'json'],
  ['shell', 'run', 'shellscript'],
])('%s calls %s %s', (lang, path, id) => expect(languageId(lang, path)).toBe(id))
