import type { ClientFrame, HubFrame, PeerSignal } from '@corvane/core/talk/frames'
import { create } from 'zustand'
import { onOwnerChange, ownerScope } from '../session/ownerScope'
import { applyFrame, framesOnOpen } from './applyFrame'
import { MobileTalkClient } from './mobileTalkClient'
import { askCallsStatus, askPeople } from './talkRequests'
import { BLANK_TALK, DEFAULT_ICE_SERVERS, type TalkState } from './talkState'

interface TalkStore extends TalkState {
  /** Keeps a socket to the talk hub from now on. */
  connect(): void
  /** Lets the socket go. What was said and counted stays. */
  disconnect(): void
  /** Forgets everything, as after a sign-out. */
  reset(): void
  apply(frame: HubFrame): void
  /** Asks who is in the organisation. Never rejects. */
  loadPeople(): Promise<void>
  /** Asks whether this service offers calls. Never rejects. */
  checkConfigured(): Promise<boolean>
}

type SignalListener = (callId: string, from: string, signal: PeerSignal) => void
type FrameListener = (frame: HubFrame) => void

const CALL_FRAMES: readonly HubFrame['type'][] = [
  'incoming',
  'ringing',
  'joined',
  'declined',
  'ended',
  'error',
]

let client: MobileTalkClient | null = null

const signalListeners = new Set<SignalListener>()
const frameListeners = new Set<FrameListener>()

const send = (frame: ClientFrame) => client?.send(frame)

/** Team talk and calls, fed by the one socket to the talk hub. */
export const useTalk = create<TalkStore>()((set, get) => ({
  ...BLANK_TALK,

  connect() {
    if (client) return
    set({ status: 'connecting' })
    const isCurrent = () => client === own
    const own = new MobileTalkClient({
      onMessage(frame) {
        if (!isCurrent()) return
        get().apply(frame)
        if (CALL_FRAMES.includes(frame.type)) for (const tell of frameListeners) tell(frame)
      },
      onOpen() {
        if (!isCurrent()) return
        set({ status: 'online', feedSynced: new Set(), listSynced: false })
        framesOnOpen(get()).forEach(send)
      },
      onClose() {
        if (isCurrent()) set({ status: 'connecting' })
      },
    })
    client = own
    own.connect()
  },

  disconnect() {
    const own = client
    client = null
    own?.close()
    const { status, presence, incoming, outgoing, active, feedSynced, listSynced } = BLANK_TALK
    set({ status, presence, incoming, outgoing, active, feedSynced, listSynced })
  },

  reset() {
    get().disconnect()
    set(BLANK_TALK)
  },

  apply(frame) {
    const { change, send: answers = [] } = applyFrame(get(), frame)
    answers.forEach(send)
    if (change) set(change)
    if (frame.type === 'signal') {
      for (const tell of signalListeners) tell(frame.callId, frame.from, frame.signal)
    }
  },

  async loadPeople() {
    const mine = ownerScope()
    const found = await askPeople()
    if (mine.ended) return
    if ('people' in found) {
      const { people } = found
      const roster = new Map(people.map(({ userId, name }) => [userId, name]))
      set({ people, roster, peopleFailed: false, peopleError: null })
      return
    }
    set({ peopleFailed: true, peopleError: found.error })
    if (found.error === 'calls_require_org') get().disconnect()
  },

  async checkConfigured() {
    const mine = ownerScope()
    const status = await askCallsStatus()
    if (mine.ended) return false
    if (!status) {
      set({ configured: false })
      return false
    }
    const { configured, relay, iceServers } = status
    set({ configured, relay, iceServers: iceServers.length ? iceServers : DEFAULT_ICE_SERVERS })
    return configured
  },
}))

onOwnerChange(() => useTalk.getState().reset())

/** The socket, as calls use it. Without one nothing is sent. */
export const callWire = {
  accept: (callId: string) => send({ type: 'accept', callId }),
  decline(callId: string) {
    send({ type: 'decline', callId, reason: 'no' })
    if (useTalk.getState().incoming?.call.callId === callId) useTalk.setState({ incoming: null })
  },
  cancel: (callId: string) => send({ type: 'cancel', callId }),
  leave: (callId: string) => send({ type: 'leave', callId }),
  relay: (callId: string) => send({ type: 'callRelay', callId }),
  signal: (callId: string, signal: PeerSignal) => send({ type: 'signal', callId, signal }),
  /** Keeps the socket open in the background, until it is let go again. */
  hold: (on: boolean) => client?.hold(on),
  /** Brings the socket up at once. */
  wake: () => (client ? client.connect() : useTalk.getState().connect()),
}

export function onCallSignal(listener: SignalListener): () => void {
  signalListeners.add(listener)
  return () => signalListeners.delete(listener)
}

/** Tells of each frame that concerns calls, after the store has taken it in. */
export function onCallFrame(listener: FrameListener): () => void {
  frameListeners.add(listener)
  return () => frameListeners.delete(listener)
}
