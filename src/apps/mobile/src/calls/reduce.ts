/*
 * Works out, from the state of a call and one event, the next state and an ordered list of effects
 * for others to run. Socket events and new calls are decided in reduce itself; events about the
 * call in hand pass to reduceCall, and from there to reduceMedia while the phase is a media phase.
 * Every result is built by step. A call leaves through drop, which blanks the state at once, or
 * through finish, which may keep it on screen. An answer given offline waits in owesAccept or
 * owesDecline until the online event sends it.
 */
import {
  BLANK_CALL,
  type CallCaps,
  type CallEffect,
  type CallEnd,
  type CallEvent,
  type CallState,
  type CallTimer,
  isMediaPhase,
  type MediaFailure,
  type PushEndReason,
  type SystemEndReason,
} from './callState'

/** From accepting until the hub must have joined the call. */
export const ACCEPT_WAIT_MS = 20_000
/** How long the hub may take to move a call into a room. */
export const RELAY_WAIT_MS = 15_000
/** How long an ended call stays on the call screen. */
export const DISMISS_MS = 2500

interface CallStep {
  state: CallState
  /** In the order in which they are carried out. */
  effects: CallEffect[]
}

/** An effect, or false for one that does not apply. */
type Wanted = CallEffect | false
type Call = CallState & { callId: string }
type RingIn = Extract<CallEvent, { type: 'push.ring' | 'hub.incoming' }>

const END_OF_HUB = new Map<string, CallEnd>([
  ['declined', 'declined'],
  ['no-answer', 'noAnswer'],
  ['error', 'failed'],
  ['limit', 'limit'],
])
const REASON_OF_PUSH: Record<PushEndReason, SystemEndReason> = {
  answered_elsewhere: 'answeredElsewhere',
  declined: 'declinedElsewhere',
  canceled: 'remote',
  timeout: 'unanswered',
}
const RELAY_REFUSALS = ['relay_unavailable', 'call_not_live', 'provider_rejected', 'provider_unreachable']

const clear = (name: CallTimer): CallEffect => ({ do: 'timer.clear', name })
const uiEnd = ({ callId }: Call, reason: SystemEndReason): CallEffect => ({ do: 'ui.end', callId, reason })
const HOLD: CallEffect = { do: 'hub.hold', on: true }
/**
 * Undoes what a ring, an accept or a relay request set going, whatever phase the call was in. The
 * dismiss timer is left out because finish sets it right after these effects.
 */
const TEARDOWN: CallEffect[] = [
  { do: 'media.stop' },
  { do: 'hub.hold', on: false },
  clear('accept'),
  clear('relay'),
]

const inHand = (state: CallState): state is Call => state.callId !== null
/**
 * An ended call still has its callId and so passes inHand, but it counts as free: a new ring may
 * take its place.
 */
const isFree = ({ phase }: CallState) => phase === 'idle' || phase === 'ended'
const isBeingJoined = ({ phase }: CallState) => phase === 'connecting' || phase === 'moving'

/** What is known of the socket, and what is owed to it, outlasts a call. */
const keptBlank = ({ online, owesDecline }: CallState): CallState => ({ ...BLANK_CALL, online, owesDecline })

/** A change that changes nothing keeps the state's identity, so that no screen is drawn for it. */
function step(state: CallState, change: Partial<CallState> = {}, ...effects: Wanted[]): CallStep {
  // Fields are compared by identity. The effects go out even if the state stays the same: a
  // ui.mute that finds the mic already as wanted still sends media.mic.
  const differs = Object.entries(change).some(([key, value]) => state[key as keyof CallState] !== value)
  return {
    state: differs ? { ...state, ...change } : state,
    effects: effects.filter((effect) => effect !== false),
  }
}

/** Goes back to idle at once. */
const drop = (state: CallState, ...lead: Wanted[]): CallStep =>
  step(state, keptBlank(state), ...lead, ...TEARDOWN, clear('dismiss'))

/** Ends the call; a call screen shows the reason for a moment. */
function finish(state: CallState, end: CallEnd, ...lead: Wanted[]): CallStep {
  if (!state.screen) return step(state, keptBlank(state), ...lead, ...TEARDOWN)
  const dismiss: CallEffect = { do: 'timer.set', name: 'dismiss', ms: DISMISS_MS }
  // The callId stays, so that user.hangup or the dismiss timer can still reach the ended call
  // through inHand.
  return step(state, { phase: 'ended', end, owesAccept: false }, ...lead, ...TEARDOWN, dismiss)
}

/**
 * For a call that breaks on this side. The hub gets a leave, which finish does not send by itself,
 * and the system hears 'failed' whatever `end` the screen shows.
 */
const fail = (call: Call, end: CallEnd = 'failed'): CallStep =>
  finish(call, end, { do: 'hub.leave', callId: call.callId }, uiEnd(call, 'failed'))

// A decline goes to the hub at once; offline it is noted, to be sent later.
const declineNow = ({ online, callId }: Call): Wanted => online && { do: 'hub.decline', callId }
/**
 * Used together with declineNow: online the decline is sent, offline its callId is kept in
 * owesDecline. It has to come before drop or finish, which build on the state they are given.
 */
const owingDecline = (call: Call): Call => (call.online ? call : { ...call, owesDecline: call.callId })

/** `local`: ended in the app, so the system call interface has yet to be told. */
function hangUp(call: Call, local: boolean): CallStep {
  const tellSystem = local && uiEnd(call, 'local')
  switch (call.phase) {
    case 'idle':
      return step(call)
    case 'ended':
      // finish has released the call already, so closing its screen sends no decline, cancel or
      // leave.
      return drop(call)
    case 'incoming':
    case 'accepting':
      return drop(owingDecline(call), declineNow(call), tellSystem)
    case 'outgoing':
      return drop(call, { do: 'hub.cancel', callId: call.callId }, tellSystem)
    default:
      return drop(call, { do: 'hub.leave', callId: call.callId }, tellSystem)
  }
}

/**
 * relayAsked stays set for the rest of the call, so a second stall or failure does not ask again.
 * The directDead passed in `change` decides whether a refusal leaves a direct attempt to go back
 * to.
 */
function askRelay(call: Call, change: Partial<CallState>, ...lead: Wanted[]): CallStep {
  return step(
    call,
    { phase: 'moving', relayAsked: true, ...change },
    ...lead,
    { do: 'hub.relay', callId: call.callId },
    { do: 'timer.set', name: 'relay', ms: RELAY_WAIT_MS },
  )
}

function ringIn(state: CallState, { type, callId, fromId, fromName }: RingIn, caps: CallCaps): CallStep {
  // One call can ring both by push and through the hub. The second ring fills in a missing name
  // and sends no effects, so the system is not told twice.
  if (state.phase === 'incoming' && state.callId === callId) {
    return step(state, { peerName: state.peerName || fromName })
  }
  if (!isFree(state)) return step(state)
  // A ring by push is on the system call interface already.
  const tellsSystem = type === 'hub.incoming' && caps.system
  // Starting from a blank keeps the mic, camera and `end` of an earlier call out of the new one.
  return step(
    keptBlank(state),
    { phase: 'incoming', callId, peerId: fromId, peerName: fromName },
    clear('dismiss'),
    HOLD,
    tellsSystem && { do: 'ui.incoming', call: { callId, name: fromName, handle: fromId, video: false } },
  )
}

function comeOnline(state: CallState): CallStep {
  const { owesDecline, owesAccept, callId, phase } = state
  // After an answer given offline, phase is 'accepting' and owesAccept is true: hub.accept goes
  // out and the debt is cleared, so the next 'online' does not send it again.
  const accepts = owesAccept && callId !== null && phase === 'accepting'
  return step(
    state,
    { online: true, owesDecline: null, owesAccept: owesAccept && !accepts },
    owesDecline !== null && { do: 'hub.decline', callId: owesDecline },
    accepts && { do: 'hub.accept', callId },
  )
}

function joined(call: Call, mode: 'p2p' | 'room', caps: CallCaps): CallStep {
  // Nobody answered on this device, so the join came from another one.
  if (call.phase === 'incoming') return drop(call, uiEnd(call, 'answeredElsewhere'))
  // No hub.leave goes out here, because the call itself carries on in the room.
  if (mode === 'room') return isFree(call) ? step(call) : finish(call, 'moved', uiEnd(call, 'remote'))
  // A repeated join finds the phase past these two and is ignored, so media.start is not sent
  // twice.
  if (call.phase !== 'accepting' && call.phase !== 'outgoing') return step(call)
  // Without direct media there is nothing to fall back to. directDead is therefore true from the
  // start, and a refused relay fails the call.
  if (!caps.direct) return askRelay(call, { owesAccept: false, directDead: true }, clear('accept'))
  const start: CallEffect = { do: 'media.start', callId: call.callId, initiator: call.outgoing }
  return step(call, { phase: 'connecting', owesAccept: false }, clear('accept'), start)
}

function hubEnded(call: Call, reason: string): CallStep {
  if (isFree(call)) return step(call)
  const told = reason === 'no-answer' ? 'unanswered' : 'remote'
  // A 'no-answer' shows as 'noAnswer' on the screen and reaches the system as 'unanswered'. A
  // reason that is not in END_OF_HUB becomes 'hangup' and 'remote'.
  if (call.phase !== 'incoming') return finish(call, END_OF_HUB.get(reason) ?? 'hangup', uiEnd(call, told))
  return drop(call, uiEnd(call, reason === 'declined' ? 'declinedElsewhere' : told))
}

function hubRefused(call: Call, reason: string): CallStep {
  if (call.phase === 'accepting' && reason === 'call_not_ringing') {
    return finish(call, 'gone', uiEnd(call, 'remote'))
  }
  // Another device of the person was faster. The call goes on there, and a leave would end it.
  if (!call.outgoing && isBeingJoined(call) && reason === 'call_not_ringing') {
    return finish(call, 'hangup', uiEnd(call, 'answeredElsewhere'))
  }
  // Other errors change nothing, and the relay timer still limits the wait.
  if (call.phase !== 'moving' || !RELAY_REFUSALS.includes(reason)) return step(call)
  // After media.stalled directDead is false, so a refusal returns the call to 'connecting' and
  // gives the direct attempt more time. relayAsked is still true, so a media.failed after that
  // ends the call.
  return call.directDead ? fail(call) : step(call, { phase: 'connecting' }, clear('relay'))
}

function mediaFailed(call: Call, why: MediaFailure): CallStep {
  if (why === 'device' || why === 'lost') return fail(call, why)
  if (call.phase === 'connecting' && !call.relayAsked) return askRelay(call, { directDead: true })
  // While the hub is still deciding, the failure is just noted: a room may yet come, but a refusal
  // now ends the call.
  return call.phase === 'moving' ? step(call, { directDead: true }) : fail(call)
}

function timerFired(call: Call, name: CallTimer): CallStep {
  // A timer counts only in the phase it was set for, so one that fires late does nothing.
  if (name === 'dismiss' && call.phase === 'ended') return drop(call)
  if (name === 'relay' && call.phase === 'moving') return fail(call)
  if (name !== 'accept' || call.phase !== 'accepting') return step(call)
  // The hub has not confirmed the accept, so the call is declined there, at once or when the
  // socket is back.
  return finish(owingDecline(call), 'failed', declineNow(call), uiEnd(call, 'failed'))
}

/** The events that count only while media runs or is being set up. */
function reduceMedia(call: Call, event: CallEvent): CallStep {
  const { callId, phase, mic, camera } = call
  switch (event.type) {
    case 'ui.mute':
      // The system made this change itself and is not told of it; user.mic has to tell it.
      return step(call, { mic: !event.muted }, { do: 'media.mic', on: !event.muted })
    case 'user.mic':
      // `mic` is the value before the press, which is also the new `muted`: from true, the mic
      // goes off and muted becomes true.
      return step(call, { mic: !mic }, { do: 'media.mic', on: !mic }, { do: 'ui.mute', callId, muted: mic })
    case 'user.camera':
      return step(call, { camera: !camera, trouble: null }, { do: 'media.camera', on: !camera })
    case 'media.connected': {
      // Coming back from 'reconnecting' is not reported as a new connection.
      const tellsSystem = call.outgoing && (phase === 'connecting' || phase === 'moving')
      return step(call, { phase: 'talking' }, clear('relay'), tellsSystem && { do: 'ui.connected', callId })
    }
    case 'media.reconnecting':
      return phase === 'talking' ? step(call, { phase: 'reconnecting' }) : step(call)
    case 'media.stalled':
      return phase === 'connecting' && !call.relayAsked ? askRelay(call, { directDead: false }) : step(call)
    case 'media.failed':
      return mediaFailed(call, event.why)
    default:
      return step(call)
  }
}

/** The events that concern the call in hand. */
function reduceCall(call: Call, event: CallEvent, caps: CallCaps): CallStep {
  const { callId, phase, online, speaker } = call
  switch (event.type) {
    case 'ui.answer':
    case 'user.accept':
      if (phase !== 'incoming') return step(call)
      // The timer runs online and offline alike, so an answer that leads to no join ends after 20
      // seconds.
      return step(
        call,
        { phase: 'accepting', owesAccept: !online, screen: caps.direct },
        online && { do: 'hub.accept', callId },
        { do: 'timer.set', name: 'accept', ms: ACCEPT_WAIT_MS },
      )
    case 'user.decline':
      return phase === 'incoming' ? hangUp(call, true) : step(call)
    case 'ui.end':
    case 'user.hangup':
      return hangUp(call, event.type === 'user.hangup')
    case 'hub.joined':
      return joined(call, event.mode, caps)
    case 'hub.declined':
      return phase === 'outgoing' ? finish(call, 'declined', uiEnd(call, 'remote')) : step(call)
    case 'hub.ended':
      return hubEnded(call, event.reason)
    case 'push.end':
      return phase === 'incoming' ? drop(call, uiEnd(call, REASON_OF_PUSH[event.reason])) : step(call)
    case 'hub.error':
      return hubRefused(call, event.reason)
    case 'user.speaker':
      return isFree(call) ? step(call) : step(call, { speaker: !speaker }, { do: 'ui.speaker', on: !speaker })
    case 'timer':
      return timerFired(call, event.name)
    default:
      return isMediaPhase(phase) ? reduceMedia(call, event) : step(call)
  }
}

/** Decides everything about a call between two people. It does nothing itself: the controller runs the effects. */
export function reduce(state: CallState, event: CallEvent, caps: CallCaps): CallStep {
  switch (event.type) {
    case 'online':
      return comeOnline(state)
    case 'offline':
      return step(state, { online: false })
    case 'reset':
      // Unlike drop, this resets online and owesDecline too. The teardown is sent even with no
      // call in hand.
      return step(BLANK_CALL, {}, inHand(state) && uiEnd(state, 'local'), ...TEARDOWN, clear('dismiss'))
    case 'push.ring':
    case 'hub.incoming':
      return ringIn(state, event, caps)
    case 'hub.ringing': {
      if (!isFree(state)) return step(state)
      const { callId, toId, toName } = event
      return step(
        keptBlank(state),
        { phase: 'outgoing', callId, peerId: toId, peerName: toName, outgoing: true, screen: caps.direct },
        clear('dismiss'),
        HOLD,
        caps.system && { do: 'ui.outgoing', call: { callId, name: toName, handle: toId, video: false } },
      )
    }
    case 'media.peer':
      return step(state, { peerMic: event.mic, peerCamera: event.camera })
    case 'media.devices':
      return step(state, { mic: event.mic, camera: event.camera, trouble: event.trouble })
    default: {
      // An event that names another call is dropped; one without a callId is taken to mean the
      // call in hand.
      const isStale = 'callId' in event && event.callId !== state.callId
      return inHand(state) && !isStale ? reduceCall(state, event, caps) : step(state)
    }
  }
}
