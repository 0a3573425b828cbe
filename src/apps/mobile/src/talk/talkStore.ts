import type { ClientFrame, HubFrame, PeerSignal, TalkRoom } from '@corvane/core/talk/frames'
import { create } from 'zustand'
import { onAppReturn } from '../platform/activity'
import { onOwnerChange } from '../session/ownerScope'
import { type CallActions, callActions } from './actions/callActions'
import { type ConversationActions, conversationActions } from './actions/conversationActions'
import { type RequestActions, requestActions } from './actions/requestActions'
import { applyFrame, framesOnOpen } from './applyFrame'
import { createFarewells, type Farewell } from './farewells'
import { ANSWER_LIMIT_MS, createTalkClient, type MobileTalkClient } from './mobileTalkClient'
import { createPageRequests } from './pageRequests'
import { createRingAnswers, type RingAnswer } from './ringAnswers'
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

/** With one of these the hub tells what became of a call that was begun. */
const BEGUN: readonly HubFrame['type'][] = [...CALL_FRAMES, 'room', 'roomJoined', 'roomWaiting']

let client: MobileTalkClient | null = null
let makeClient = createTalkClient

const pages = createPageRequests()
const farewells = createFarewells()
const ringAnswers = createRingAnswers()
/** Whom to invite into a room of which the last socket has not brought word. */
let lateInvites: readonly string[] = []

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

const tellUnreachable = () => useTalk.setState({ lastNotice: { kind: 'unreachable' } })

let stopExpecting = () => {}

/** Tells the person when the hub does not say what became of the call that they began: it may ring all the same. */
function expectBegin(): void {
  stopExpecting()
  if (useTalk.getState().status !== 'online') return
  const timer = setTimeout(() => {
    stopExpecting()
    useTalk.setState({ lastNotice: { kind: 'error', reason: 'no_answer' } })
  }, ANSWER_LIMIT_MS)
  const stop = onTalkFrame(({ type }) => BEGUN.includes(type) && stopExpecting())
  stopExpecting = () => {
    clearTimeout(timer)
    stop()
  }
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

/** The person is in the room that they opened, and only its ticket was lost. */
function inviteLate(room: TalkRoom): void {
  useTalk.setState({ pendingInvites: lateInvites })
  lateInvites = []
  takeFrame({ type: 'roomJoined', room, join: null })
}

/** Says to the hub how a ring was answered. */
function answerRing(answer: RingAnswer): void {
  ringAnswers.add(answer)
  send(answer)
}

/** Team talk and calls, fed by the one socket to the talk hub. */
export const useTalk = create<TalkStore>()((set, get) => ({
  ...BLANK_TALK,
  ...callActions({ set, get, client: () => client }, part, expectBegin),
  ...conversationActions({ set, get, client: () => client }, pages, send),
  ...requestActions({ set, get }, () => get().disconnect()),

  connect() {
    if (client) return
    set({ status: 'connecting' })
    const isCurrent = () => client === own
    const own = makeClient({
      onMessage(frame) {
        if (!isCurrent() || ringAnswers.isAnswered(frame, send)) return
        if (frame.type === 'conversations') lateInvites = []
        if (frame.type === 'room' && !get().room && lateInvites.length > 0) inviteLate(frame.room)
        else if (!farewells.isLate(frame)) takeFrame(frame)
        // The other side has answered before the hub heard of the hang-up.
        else if (frame.type === 'joined') send({ type: 'leave', callId: frame.call.callId })
        else if (frame.type === 'roomJoined') send({ type: 'roomLeave', roomId: frame.room.roomId })
      },
      onOpen() {
        if (!isCurrent()) return
        const { openId, messages, pendingInvites } = get()
        const top = openId && messages.get(openId)?.[0]
        // Nobody scrolls to the top again for an older page whose request or answer was lost.
        const isPageLost = top && pages.isAsked(openId, top.sentAt)
        pages.clear()
        ringAnswers.reopen()
        set({ status: 'online', feedSynced: new Set(), listSynced: false })
        farewells.repeat().forEach(send)
        framesOnOpen(get()).forEach(send)
        if (isPageLost) send({ type: 'history', conversationId: openId, before: top.sentAt })
        // Whoever still waits for a host is told so again.
        set({ roomWaiting: null, pendingInvites: [] })
        lateInvites = pendingInvites
        // Started without a network, talk knows neither who is blocked, nor names, nor whether calls are offered.
        if (get().blocksFailed) void get().loadBlocks()
        if (!get().peopleFailed) return
        void get().loadPeople()
        void get().checkConfigured()
      },
      onClose() {
        if (isCurrent()) set({ status: 'connecting' })
      },
      onDead: tellUnreachable,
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
    ringAnswers.clear()
    stopExpecting()
    lateInvites = []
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
  accept: (callId: string) => answerRing({ type: 'accept', callId }),
  decline(callId: string) {
    answerRing({ type: 'decline', callId, reason: 'no' })
    if (useTalk.getState().incoming?.call.callId === callId) useTalk.setState({ incoming: null })
  },
  cancel: (callId: string) => part({ type: 'cancel', callId }),
  leave: (callId: string) => part({ type: 'leave', callId }),
  relay: (callId: string) => client?.callRelay(callId),
  signal: (callId: string, signal: PeerSignal) => client?.signal(callId, signal),
  /** Keeps the socket open in the background, until it is let go again. */
  hold: (on: boolean) => client?.hold(on),
  /** Says that the hub has not answered. */
  tellUnreachable,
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
