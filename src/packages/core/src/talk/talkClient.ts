import { encoded } from '../http'
import { keepSocket } from '../streams/keptSocket'
import { type OpenSocket, type Socket, type SocketHandlers, socketOver } from '../streams/socket'
import { socketAddress } from '../streams/socketAddress'
import { FrameSender } from './frameSender'
import { type ClientFrame, type HubFrame, readHubFrame, TALK_CONNECT_PATH } from './frames'
import { withKeepalive } from './keepalive'

const REDIAL_BASE_MS = 500

export interface TalkClientOptions {
  /** The address of the service; in a page, the page's own unless given. */
  origin?: string
  /** Which app this is, and on which device. */
  surface?: string
  deviceId?: string
  onMessage: (frame: HubFrame) => void
  /** Called after the greeting of every new socket. */
  onOpen?: () => void
  onClose?: () => void
  /** Lets somebody without an account into a room. */
  guestPass?: string
  /** The platform's `WebSocket` unless given. */
  webSocketImpl?: new (
    address: string,
  ) => WebSocket
  /** How often to ask whether the hub is there; 0 never asks. */
  pingMs?: number
  pongMs?: number
  maxBackoffMs?: number
}

export const pageOrigin = (): string => globalThis.location?.origin ?? ''

export function talkConnectUrl(origin: string, guestPass?: string): string {
  return socketAddress(
    origin,
    guestPass ? encoded`/api/talk/guest/connect?pass=${guestPass}` : TALK_CONNECT_PATH,
  )
}

/** Keeps one socket to the talk hub. */
export class TalkClient extends FrameSender {
  private socket: Socket | null = null
  private hangUp = () => {}
  /** Redials since a socket last opened. */
  private attempt = 0

  /** `openSocket` is for a platform that opens sockets in a way of its own; a given `webSocketImpl` wins over it. */
  constructor(
    private readonly options: TalkClientOptions,
    private readonly openSocket?: OpenSocket,
  ) {
    super()
  }

  /** Opens a socket unless there is one, also in the middle of the wait before a redial. */
  connect(): void {
    const open = this.opener()
    if (this.socket || !open) return
    this.hangUp()
    const { surface, deviceId, onMessage, onOpen, onClose, maxBackoffMs = 15_000 } = this.options
    const redialPause = () => Math.min(maxBackoffMs, REDIAL_BASE_MS * 2 ** this.attempt++)
    this.hangUp = keepSocket(this.dialler(open), redialPause, {
      onOpen: () => {
        this.attempt = 0
        this.send({ type: 'hello', surface, deviceId })
        onOpen?.()
      },
      onText: (text) => {
        const frame = readHubFrame(text)
        if (frame) onMessage(frame)
      },
      onClose: () => {
        this.socket = null
        onClose?.()
      },
    })
  }

  /** Connects, and begins again with the shortest wait should that fail. */
  reconnectNow(): void {
    this.attempt = 0
    this.connect()
  }

  /** Sends the frame when the socket is open, and drops it otherwise. */
  send(frame: ClientFrame): void {
    try {
      this.socket?.send(JSON.stringify(frame))
    } catch {
      // A socket that cannot send is about to report its close.
    }
  }

  /** Lets the socket go and dials no more, until `connect` is called again. */
  close(): void {
    this.hangUp()
    if (!this.socket) return
    this.socket = null
    this.options.onClose?.()
  }

  /** Null where there are no sockets. */
  private opener(): OpenSocket | null {
    const { webSocketImpl } = this.options
    if (!webSocketImpl && this.openSocket) return this.openSocket
    const Impl = webSocketImpl ?? globalThis.WebSocket
    return Impl ? (url, handlers) => socketOver(() => new Impl(url), handlers) : null
  }

  private dialler(open: OpenSocket): (handlers: SocketHandlers) => Socket {
    const { origin = pageOrigin(), guestPass } = this.options
    const { pingMs = 0, pongMs = 10_000 } = this.options
    const url = talkConnectUrl(origin, guestPass)
    const dial = (handlers: SocketHandlers) => open(url, handlers)
    const dialKept = pingMs > 0 ? withKeepalive(dial, pingMs, pongMs) : dial
    return (handlers) => {
      const socket = dialKept(handlers)
      this.socket = socket
      // The hub is told neither a code nor a reason.
      return { send: socket.send, close: () => socket.close() }
    }
  }
}
