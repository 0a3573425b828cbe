import type { HubFrame, IceServer } from '@corvane/core/talk/frames'
import { callWire, onCallFrame, onCallSignal, useTalk } from '../talk/talkStore'
import { type PeerSignal, readPeerSignal } from './media/peerSignal'

type IncomingFrame = Extract<HubFrame, { type: 'incoming' }>

/** What a call needs of the talk hub. Frames sent while the socket is not open are lost. */
export interface TalkWire {
  accept(callId: string): void
  decline(callId: string): void
  cancel(callId: string): void
  leave(callId: string): void
  relay(callId: string): void
  signal(callId: string, signal: PeerSignal): void
  /** Keeps the socket open in the background, or lets it go. */
  hold(on: boolean): void
  wake(): void
  /** Tells the person that the hub has not answered. */
  tellUnreachable(): void
  online(): boolean
  iceServers(): readonly IceServer[]
  nameOf(userId: string): string
  /** The latest ring that goes on, also one that came during another call. */
  ringing(): IncomingFrame | null
  onFrame(listener: (frame: HubFrame) => void): () => void
  onSignal(listener: (callId: string, signal: PeerSignal, from: string) => void): () => void
  onOnline(listener: (online: boolean) => void): () => void
}

const isOnline = ({ status }: { status: string }) => status === 'online'

export function talkWire(): TalkWire {
  return {
    ...callWire,
    online: () => isOnline(useTalk.getState()),
    iceServers: () => useTalk.getState().iceServers,
    nameOf: (userId) => useTalk.getState().roster.get(userId) ?? '',
    ringing() {
      const { incoming } = useTalk.getState()
      return incoming && { type: 'incoming', ...incoming }
    },
    onFrame: onCallFrame,
    onSignal: (listener) =>
      onCallSignal((callId, from, sent) => {
        const signal = readPeerSignal(sent)
        if (signal) listener(callId, signal, from)
      }),
    onOnline: (listener) =>
      useTalk.subscribe((now, before) => {
        if (isOnline(now) !== isOnline(before)) listener(isOnline(now))
      }),
  }
}
