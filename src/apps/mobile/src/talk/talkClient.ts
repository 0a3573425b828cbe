import { encoded } from '@corvane/core/http'
import { socketAddress } from '@corvane/core/socketAddress'
import { type ClientFrame, type HubFrame, readHubFrame, TALK_CONNECT_PATH } from '@corvane/core/talk/frames'
import { keepSocket } from '../platform/streams/keptSocket'
import { type OpenSocket, openSocket, type Socket, type SocketHandlers } from '../platform/streams/socket'
import { withKeepalive } from './keepalive'

const REDIAL_BASE_MS = 500

export interface TalkClientOptions {
  /** The address of the service. */
  origin: string
  /** Which app this is, and on which device. */
  surface?: string
  deviceId?: string
  onMessage: (frame: HubFrame) => void
  /** Called after the greeting of every new socket. */
  onOpen?: () => void
  onClose?: () => void
  /** Lets somebody without an account into a room. */
  guestPass?: string
  openSocket?: OpenSocket
  /** How often to ask whether the hub is there; 0 never asks. */
  pingMs?: number
  pongMs?: number
  maxBackoffMs?: number
}

export function talkConnectUrl(origin: string, guestPass?: string): string {
  return socketAddress(
    origin,
    guestPass ? encoded`/api/talk/guest/connect?pass=${guestPass}` : TALK_CONNECT_PATH,
  )
}

/** Keeps one socket to the talk hub. */
export class TalkClient {
  private socket: Socket | null = null
  private hangUp = () => {}

  constructor(private readonly options: TalkClientOptions) {}

  /** Opens a socket unless there is one, also in the middle of the wait before a redial. */
  connect(): void {
    if (this.socket) return
    this.hangUp()
    const { surface, deviceId, onMessage, onOpen, onClose, maxBackoffMs = 15_000 } = this.options
    const redialPause = (closes: number) => Math.min(maxBackoffMs, REDIAL_BASE_MS * 2 ** (closes - 1))
    this.hangUp = keepSocket(this.dialler(), redialPause, {
      onOpen: () => {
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

  /** Sends the frame when the socket is open, and drops it otherwise. */
  send(frame: ClientFrame): void {
    this.socket?.send(JSON.stringify(frame))
  }

  /** Lets the socket go and dials no more, until `connect` is called again. */
  close(): void {
    this.hangUp()
    if (!this.socket) return
    this.socket = null
    this.options.onClose?.()
  }

  private dialler(): (handlers: SocketHandlers) => Socket {
    const { origin, guestPass, openSocket: open = openSocket, pingMs = 0, pongMs = 10_000 } = this.options
    const url = talkConnectUrl(origin, guestPass)
    const dial = (handlers: SocketHandlers) => open(url, handlers)
    const dialKept = pingMs > 0 ? withKeepalive(dial, pingMs, pongMs) : dial
    return (handlers) => {
      this.socket = dialKept(handlers)
      return this.socket
    }
  }
}
