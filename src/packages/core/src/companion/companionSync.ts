import { pageSource } from '../page'
import { socketAddress } from '../streams/socketAddress'

export interface CompanionSyncOptions {
  /** The service; the page's own origin unless given. */
  origin?: string
  /** The kind of front end that connects. */
  surface: string
  deviceId: string
  webSocketImpl?: new (address: string) => WebSocket
  /** Gets every frame that is JSON, as it came. */
  onMessage: (frame: unknown) => void
  onOpen?: () => void
  onClose?: () => void
  onUnavailable?: () => void
  /** How many attempts are made at a service that was never reached. */
  maxColdAttempts?: number
  maxBackoffMs?: number
}

const OPEN = 1
const FIRST_BACKOFF_MS = 500
const MOST_DOUBLINGS = 6

/** The companion's socket. It gives up early on a service it never reached, and never on one it did. */
export class CompanionSync {
  private readonly address: string
  private socket: WebSocket | null = null
  private retry: ReturnType<typeof setTimeout> | undefined
  private attempt = 0
  private closed = false
  private everOpened = false
  private unavailable = false

  constructor(private readonly options: CompanionSyncOptions) {
    this.address = socketAddress(options.origin ?? pageSource().origin, '/api/companion/connect')
  }

  connect(): void {
    this.closed = false
    if (this.socket) return
    const Socket = this.options.webSocketImpl ?? globalThis.WebSocket
    if (!Socket) {
      if (!this.unavailable) this.giveUp()
      return
    }
    try {
      this.adopt(new Socket(this.address))
    } catch {
      this.scheduleReconnect()
    }
  }

  /** Closes for good, until the next `connect`. */
  close(): void {
    const { socket } = this
    this.closed = true
    this.socket = null
    this.cancelRetry()
    try {
      socket?.close()
    } catch {
      // This client no longer uses the socket, whether or not it could be closed.
    }
  }

  retryNow(): void {
    this.unavailable = false
    this.attempt = 0
    this.connect()
  }

  isConnected(): boolean {
    return this.socket?.readyState === OPEN
  }

  isUnavailable(): boolean {
    return this.unavailable
  }

  sendState(field: string, valueJSON: string, updatedAt: number | string): void {
    this.send({ type: 'state', field, valueJSON, updatedAt })
  }

  sendMemory(kind: string, fact: string, source?: string): void {
    this.send({ type: 'memory', kind, fact, source })
  }

  /** There is no queue: while the socket is not open, the frame is dropped. */
  send(frame: unknown): void {
    if (this.isConnected()) this.socket?.send(JSON.stringify(frame))
  }

  private adopt(socket: WebSocket) {
    const { surface, deviceId, onOpen, onMessage, onClose } = this.options
    this.socket = socket
    // A socket that was closed goes on reporting for a while, when a new one may have taken its place.
    const stale = () => this.socket !== socket
    socket.onopen = () => {
      if (stale()) return
      this.attempt = 0
      this.everOpened = true
      this.unavailable = false
      this.send({ type: 'hello', surface, deviceId })
      onOpen?.()
    }
    socket.onmessage = ({ data }) => {
      if (stale()) return
      let frame: unknown
      try {
        frame = JSON.parse(data)
      } catch {
        return
      }
      onMessage(frame)
    }
    // The close that follows does the work; some sockets throw an error that nobody listens for.
    socket.onerror = () => {}
    socket.onclose = () => {
      if (stale()) return
      this.socket = null
      onClose?.()
      this.scheduleReconnect()
    }
  }

  private scheduleReconnect() {
    if (this.closed || this.retry !== undefined) return
    const { maxColdAttempts = 3, maxBackoffMs = 15_000 } = this.options
    if (!this.everOpened && this.attempt + 1 >= maxColdAttempts) return this.giveUp()
    const delay = Math.min(maxBackoffMs, FIRST_BACKOFF_MS * 2 ** Math.min(this.attempt, MOST_DOUBLINGS))
    this.attempt++
    this.retry = setTimeout(
      () => {
        this.retry = undefined
        this.connect()
      },
      (delay / 2) * (1 + Math.random()),
    )
  }

  private cancelRetry() {
    clearTimeout(this.retry)
    this.retry = undefined
  }

  private giveUp() {
    this.unavailable = true
    this.options.onUnavailable?.()
  }
}
