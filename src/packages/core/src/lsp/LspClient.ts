import { encoded, encodePath } from '../http'
import { type Fields, fieldsOf, parseJson } from '../json'
import { filled, text } from '../read'
import { toWsBase } from '../streams/socketAddress'
import {
  completionsOf,
  diagnosticsOf,
  hoverText,
  type LspCompletion,
  type LspDiagnostic,
  type LspTarget,
  relOf,
  targetsOf,
} from './answers'
import {
  CLIENT_SETTINGS,
  initializeParams,
  replyTo,
  SYNC_FULL,
  SYNC_INCREMENTAL,
  serverCapabilities,
} from './handshake'
import { languageId } from './languageId'

export const LSP_REQUEST_TIMEOUT_MS = 4000
const SOCKET_OPEN = 1

export type LspSocket = Pick<
  WebSocket,
  'readyState' | 'onopen' | 'onmessage' | 'onclose' | 'onerror' | 'close'
> & {
  send(frame: string): void
}

export interface LspOptions {
  /** The absolute folder of the workspace on its machine. */
  workspacePath: string
  runnerUrl: string
  repoId: string
  /** The language family of the server: "ts", "css", "json", "shell" or another that the runner serves. */
  lang: string
  token?: string
  webSocketImpl?: new (address: string) => LspSocket
  onUnavailable(message: string, hint: string): void
  /** The socket has closed by itself. The client does not dial again. */
  onClose?(): void
  onReady?(): void
  /** All that a file has now; an empty list clears it. */
  onDiagnostics(file: string, diagnostics: LspDiagnostic[]): void
}

/**
 * Talks to the language server that a runner starts for one workspace and language family. Paths are relative to
 * the workspace; lines and characters go in counted from 0. No request fails: one without an answer gives nothing.
 */
export class LspClient {
  private readonly rootUri: string
  private socket: LspSocket | null = null
  private nextId = 1
  private initId = 0
  private ready = false
  private syncKind = SYNC_FULL
  private triggerCharacters: string[] = []
  /** What is sent once the server is ready. Only then is it known how the server wants its messages. */
  private queue: (() => Fields)[] = []
  /** The last text sent of each document, by its address. */
  private readonly opened = new Map<string, { version: number; text: string }>()
  private readonly pending = new Map<unknown, (result: unknown) => void>()

  constructor(private readonly options: LspOptions) {
    const {
      workspacePath,
      runnerUrl,
      repoId,
      lang,
      token,
      webSocketImpl: Socket = globalThis.WebSocket,
    } = options
    this.rootUri = `file://${workspacePath.replace(/\/+$/, '')}`
    if (!Socket) {
      options.onUnavailable('WebSocket is not available in this runtime', '')
      return
    }
    const door = encoded`/workspaces/${repoId}/lsp?lang=${lang}` + (token ? encoded`&token=${token}` : '')
    try {
      this.socket = new Socket(toWsBase(runnerUrl) + door)
    } catch {
      options.onUnavailable('invalid runner URL', '')
      return
    }
    this.listenTo(this.socket)
  }

  openDoc(path: string, text: string): void {
    const uri = this.uriOf(path)
    const before = this.opened.get(uri)
    const version = (before?.version ?? 0) + 1
    this.opened.set(uri, { version, text })
    this.sendOrQueue(() =>
      before
        ? {
            method: 'textDocument/didChange',
            params: { textDocument: { uri, version }, contentChanges: [this.replacement(before.text, text)] },
          }
        : {
            method: 'textDocument/didOpen',
            params: { textDocument: { uri, languageId: languageId(this.options.lang, path), version, text } },
          },
    )
  }

  /** The same as `openDoc`: whichever comes first opens the document, and every later call changes it. */
  changeDoc(path: string, text: string): void {
    this.openDoc(path, text)
  }

  isOpen(path: string): boolean {
    return this.opened.has(this.uriOf(path))
  }

  async definition(path: string, line: number, character: number): Promise<LspTarget[]> {
    return targetsOf(this.rootUri, await this.askAt('textDocument/definition', path, { line, character }))
  }

  async complete(path: string, line: number, character: number): Promise<LspCompletion[]> {
    const invoked = { context: { triggerKind: 1 } }
    return completionsOf(await this.askAt('textDocument/completion', path, { line, character }, invoked))
  }

  async hover(path: string, line: number, character: number): Promise<string | null> {
    const result = await this.askAt('textDocument/hover', path, { line, character })
    return hoverText(fieldsOf(result).contents).trim() || null
  }

  completionTriggers(): string[] {
    return this.triggerCharacters
  }

  close(): void {
    const { socket } = this
    this.socket = null
    for (const settle of this.pending.values()) settle(null)
    this.queue = []
    this.opened.clear()
    try {
      socket?.close()
    } catch {
      // This client no longer uses the socket, whether or not it could be closed.
    }
  }

  private listenTo(socket: LspSocket): void {
    socket.onopen = () => {
      this.initId = this.nextId++
      this.send({ id: this.initId, method: 'initialize', params: initializeParams(this.rootUri) })
    }
    socket.onmessage = ({ data }) => {
      if (this.socket && typeof data === 'string') this.onMessage(fieldsOf(parseJson(data)))
    }
    socket.onclose = () => {
      if (this.socket) this.options.onClose?.()
    }
    // A close follows each error. Some sockets throw an error that nobody listens to.
    socket.onerror = () => {}
  }

  private uriOf(path: string): string {
    return `${this.rootUri}/${encodePath(path)}`
  }

  private replacement(before: string, text: string): Fields {
    if (this.syncKind !== SYNC_INCREMENTAL) return { text }
    const lines = before.split('\n')
    const end = { line: lines.length - 1, character: lines.at(-1)?.length }
    return { range: { start: { line: 0, character: 0 }, end }, text }
  }

  private send(message: Fields): void {
    if (this.socket?.readyState === SOCKET_OPEN)
      this.socket.send(JSON.stringify({ jsonrpc: '2.0', ...message }))
  }

  private sendOrQueue(make: () => Fields): void {
    if (this.ready) this.send(make())
    else if (this.socket) this.queue.push(make)
  }

  private askAt(method: string, path: string, position: Fields, more?: Fields): Promise<unknown> {
    if (!this.isOpen(path)) return Promise.resolve(null)
    return this.request(method, { textDocument: { uri: this.uriOf(path) }, position, ...more })
  }

  /** The time limit runs from the call, also while the request waits in the queue. */
  private request(method: string, params: Fields): Promise<unknown> {
    if (!this.socket) return Promise.resolve(null)
    const id = this.nextId++
    return new Promise((resolve) => {
      const settle = (result: unknown) => {
        clearTimeout(timer)
        this.pending.delete(id)
        resolve(result)
      }
      const timer = setTimeout(() => settle(null), LSP_REQUEST_TIMEOUT_MS)
      this.pending.set(id, settle)
      this.sendOrQueue(() => ({ id, method, params }))
    })
  }

  private onMessage(message: Fields): void {
    const { id, result, error } = message
    const method = filled(message.method)
    const params = fieldsOf(message.params)
    if (!method) {
      if (this.ready || id !== this.initId) this.pending.get(id)?.(result)
      else if (error) this.failToStart()
      else this.start(result)
    } else if (method === '$/qv.unavailable') {
      this.options.onUnavailable(
        filled(params.message) ?? 'language server unavailable',
        text(params.hint) ?? '',
      )
    } else if (method === 'textDocument/publishDiagnostics') {
      const file = relOf(this.rootUri, params.uri)
      if (file !== null) this.options.onDiagnostics(file, diagnosticsOf(file, params.diagnostics))
    } else if (id !== undefined) {
      this.send({ id, ...replyTo(method, params, this.rootUri) })
    }
  }

  private start(result: unknown): void {
    const { completionProvider, textDocumentSync } = serverCapabilities(result)
    this.triggerCharacters = completionProvider.triggerCharacters
    this.syncKind = textDocumentSync
    this.ready = true
    this.send({ method: 'initialized', params: {} })
    this.send({ method: 'workspace/didChangeConfiguration', params: { settings: CLIENT_SETTINGS } })
    for (const make of this.queue.splice(0)) this.send(make())
    this.options.onReady?.()
  }

  private failToStart(): void {
    this.options.onUnavailable(
      'language server initialization failed',
      'Check the installed toolchain and project configuration.',
    )
    this.close()
  }
}
