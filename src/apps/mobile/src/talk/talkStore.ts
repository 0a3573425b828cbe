import type { ClientFrame, HubFrame, PeerSignal } from '@corvane/core/talk/frames'
import { create } from 'zustand'
import { onAppReturn } from '../platform/activity'
import { onOwnerChange } from '../session/ownerScope'
import { type CallActions, callActions } from './actions/callActions'
import { type ConversationActions, conversationActions } from './actions/conversationActions'
import { type RequestActions, requestActions } from './actions/requestActions'
import { applyFrame, framesOnOpen } from './applyFrame'
import { createFarewells, type Farewell } from './farewells'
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

/** How long the hub may take to answer over the socket. */
export const ANSWER_LIMIT_MS = 12_000

let client: MobileTalkClient | null = null
let makeClient = createTalkClient

const pages = createPageRequests()
const farewells = createFarewells()

const signalListeners = new Set<SignalListener>()
const frameListeners = new Set<FrameListener>()

function send(frame: ClientFrame): void {
  if (frame.type === 'history') pages.add(frame)
  client?.send(frame)
}

/** Takes a frame in and tells of it: one of the hub, or one that stands for what the hub could not say. */
export function takeFrame(frame: HubFrame): void {
  useTalk.getState().apply(frame)
  for (const tell of frameListeners) tell(frame)
}

/** For whoever has waited so long in vain. Tells whether the socket was dead. */
export function renewSocket(): boolean {
  return useTalk.getState().status === 'online' && client?.renew(ANSWER_LIMIT_MS) === true
}

/** Tells the person when the hub says nothing at all after it was asked to begin a call. */
function expectAnswer(): void {
  setTimeout(() => {
    if (renewSocket()) useTalk.setState({ lastNotice: { kind: 'unreachable' } })
  }, ANSWER_LIMIT_MS)
}

/** Leaves a call or a room: here at once, and at the hub as soon as that can be reached. */
function part(farewell: Farewell): void {
  farewells.add(farewell)
  send(farewell)
  takeFrame(
    farewell.type === 'roomLeave'
      ? { type: 'roomLeft', roomId: farewell.roomId }
      : { type: 'ended', callId: farewell.callId, reason: 'hangup' },
  )
}

/** Team talk and calls, fed by the one socket to the talk hub. */
export const useTalk = create<TalkStore>()((set, get) => ({
  ...BLANK_TALK,
  ...callActions({ set, get, client: () => client }, part, expectAnswer),
  ...conversationActions({ set, get, client: () => client }, pages, send),
  ...requestActions({ set, get }, () => get().disconnect()),

  connect() {
    if (client) return
    set({ status: 'connecting' })
    const isCurrent = () => client === own
    const own = makeClient({
      onMessage(frame) {
        if (!isCurrent()) return
        if (!farewells.isLate(frame)) takeFrame(frame)
        // The other side has answered before the hub heard of the hang-up.
        else if (frame.type === 'joined') send({ type: 'leave', callId: frame.call.callId })
      },
      onOpen() {
        if (!isCurrent()) return
        const { openId, messages } = get()
        const top = openId && messages.get(openId)?.[0]
        // Nobody scrolls to the top again for an older page whose request or answer was lost.
        const isPageLost = top && pages.isAsked(openId, top.sentAt)
        pages.clear()
        set({ status: 'online', feedSynced: new Set(), listSynced: false })
        farewells.repeat().forEach(send)
        framesOnOpen(get()).forEach(send)
        if (isPageLost) send({ type: 'history', conversationId: openId, before: top.sentAt })
        // Whoever still waits for a host is told so again. A room whose opening was lost does not come any more.
        set({ roomWaiting: null, pendingInvites: [] })
        // Started without a network, talk knows neither names nor whether calls are offered.
        if (!get().peopleFailed) return
        void get().loadPeople()
        void get().checkConfigured()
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
    const { outgoing } = get()
    // Whoever accepted it now would be alone in the call.
    if (outgoing) send({ type: 'cancel', callId: outgoing.callId })
    farewells.clear()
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

// Nothing is marked as read off the screen.
onAppReturn(() => {
  const { openId, jump, conversations } = useTalk.getState()
  if (openId && !jump && conversations.has(openId)) client?.read(openId)
})

/** The socket, as calls use it. Without one nothing is sent. */
export const callWire = {
  accept: (callId: string) => client?.accept(callId),
  decline(callId: string) {
    client?.decline(callId, 'no')
    if (useTalk.getState().incoming?.call.callId === callId) useTalk.setState({ incoming: null })
  },
  cancel: (callId: string) => part({ type: 'cancel', callId }),
  leave: (callId: string) => part({ type: 'leave', callId }),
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
