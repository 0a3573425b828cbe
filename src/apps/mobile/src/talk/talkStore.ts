import type { ClientFrame, HubFrame, PeerSignal } from '@corvane/core/talk/frames'
import { create } from 'zustand'
import { isAppActive, onAppReturn } from '../platform/activity'
import { onOwnerChange } from '../session/ownerScope'
import { type CallActions, callActions } from './actions/callActions'
import { type ConversationActions, conversationActions } from './actions/conversationActions'
import { type RequestActions, requestActions } from './actions/requestActions'
import { applyFrame, framesOnOpen } from './applyFrame'
import { feedsOnOpen } from './feeds'
import { createTalkClient, type MobileTalkClient } from './mobileTalkClient'
import { createPageRequests } from './pageRequests'
import { BLANK_TALK, type TalkState } from './talkState'

interface TalkStore extends TalkState, CallActions, ConversationActions, RequestActions {
  /** Keeps a socket to the talk hub from now on. */
  connect(): void
  /** Lets the socket go. What was said and counted stays. */
  disconnect(): void
  /** Forgets everything, as after a sign-out. */
  reset(): void
  apply(frame: HubFrame): void
  /** Replaces what makes the client, from the next `connect` on. */
  __setFactory(factory: typeof createTalkClient): void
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
let makeClient = createTalkClient

const pages = createPageRequests()

const signalListeners = new Set<SignalListener>()
const frameListeners = new Set<FrameListener>()

function send(frame: ClientFrame): void {
  if (frame.type === 'history') pages.add(frame)
  client?.send(frame)
}

/** Team talk and calls, fed by the one socket to the talk hub. */
export const useTalk = create<TalkStore>()((set, get) => ({
  ...BLANK_TALK,
  ...callActions({ set, get, client: () => client }),
  ...conversationActions({ set, get, client: () => client }, pages, send),
  ...requestActions({ set, get }, () => get().disconnect()),

  connect() {
    if (client) return
    set({ status: 'connecting' })
    const isCurrent = () => client === own
    const own = makeClient({
      onMessage(frame) {
        if (!isCurrent()) return
        get().apply(frame)
        for (const tell of frameListeners) tell(frame)
      },
      onOpen() {
        if (!isCurrent()) return
        pages.clear()
        set({ ...feedsOnOpen(get()), status: 'online', listSynced: false })
        framesOnOpen(get(), isAppActive()).forEach(send)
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
    pages.clear()
    const { status, presence, incoming, outgoing, active, feedSynced, listSynced } = BLANK_TALK
    set({ status, presence, incoming, outgoing, active, feedSynced, listSynced })
  },

  reset() {
    get().disconnect()
    get().clearSearch()
    set(BLANK_TALK)
  },

  __setFactory(factory) {
    makeClient = factory
  },

  apply(frame) {
    const answered = frame.type === 'history' ? pages.take(frame) : undefined
    if (answered?.isVoid) return
    const { change, send: answers = [] } = applyFrame(get(), frame, answered?.request)
    answers.forEach(send)
    if (change) set(change)
    if (frame.type === 'signal') {
      for (const tell of signalListeners) tell(frame.callId, frame.from, frame.signal)
    }
  },
}))

onOwnerChange(() => useTalk.getState().reset())

// When a call has opened the socket in the background, nobody has seen the messages that came over it.
onAppReturn(() => {
  const { openId, jump } = useTalk.getState()
  if (openId && !jump) client?.read(openId)
})

/** The socket, as calls use it. Without one nothing is sent. */
export const callWire = {
  accept: (callId: string) => client?.accept(callId),
  decline(callId: string) {
    client?.decline(callId, 'no')
    if (useTalk.getState().incoming?.call.callId === callId) useTalk.setState({ incoming: null })
  },
  cancel: (callId: string) => client?.cancel(callId),
  leave: (callId: string) => client?.leave(callId),
  relay: (callId: string) => client?.callRelay(callId),
  signal: (callId: string, signal: PeerSignal) => client?.signal(callId, signal),
  /** Keeps the socket open in the background, until it is let go again. */
  hold: (on: boolean) => client?.hold(on),
  /** Brings the socket up at once. */
  wake: () => (client ? client.wake() : useTalk.getState().connect()),
}

export function onCallSignal(listener: SignalListener): () => void {
  signalListeners.add(listener)
  return () => signalListeners.delete(listener)
}

/** Tells of each frame from the socket, after the store has taken it in. */
export function onTalkFrame(listener: FrameListener): () => void {
  frameListeners.add(listener)
  return () => frameListeners.delete(listener)
}

/** Tells of those that concern calls. */
export const onCallFrame = (listener: FrameListener): (() => void) =>
  onTalkFrame((frame) => {
    if (CALL_FRAMES.includes(frame.type)) listener(frame)
  })
