import { onCallFrame, takeFrame, useTalk } from '../talk/talkStore'
import { useCall } from './callStore'
import { talkWire } from './talkWire'

/** The hub ends an unanswered ring long before this: one that still shows has missed the hub's frame. */
const RING_LIMIT_MS = 90_000

/**
 * Ends what the hub has ended while this phone had no socket. To be started after the controller, so that it has heard
 * each frame first.
 */
export function followMissedEnds(): () => void {
  const stops = [dropRefusedRing(), dropForgottenCall(), followIntoRoom(), limitRings()]
  return () => {
    for (const stop of stops) stop()
  }
}

/** A phone that missed the end of a ring learns of it when its accept is refused; the card must not ring on. */
const dropRefusedRing = () =>
  onCallFrame((frame) => {
    if (frame.type !== 'error' || frame.reason !== 'call_not_ringing') return
    const { incoming } = useTalk.getState()
    if (incoming && incoming.call.callId !== useCall.getState().call.callId)
      useTalk.setState({ incoming: null })
  })

/** A call that goes on elsewhere, on another device of the person, ends while this one sleeps. */
const dropForgottenCall = () =>
  talkWire().onOnline((online) => {
    const { active, room } = useTalk.getState()
    if (!online || !active || room || useCall.getState().call.callId === active.call.callId) return
    takeFrame({ type: 'ended', callId: active.call.callId, reason: 'hangup' })
  })

/**
 * The call that was about to be joined goes on in the room that is entered, and the hub need not say so. A room without
 * a ticket was entered while this phone had no socket; with one, it may be another room while the own call still rings.
 */
const followIntoRoom = () =>
  useTalk.subscribe(({ room, roomTicket }, before) => {
    const { callId, phase } = useCall.getState().call
    if (!room || room.roomId === before.room?.roomId) return
    if (phase === 'incoming' || (roomTicket && phase === 'outgoing')) return
    const { incoming, outgoing, active } = before
    const call = [incoming?.call, outgoing, active?.call].find((one) => one?.callId === callId)
    if (call) takeFrame({ type: 'joined', call: { ...call, mode: 'room' }, join: null })
  })

/** The calls that ring here. One during another call never reaches the controller, but it has a card and vibrates too. */
function ringingIds(): Set<string> {
  const { phase, callId } = useCall.getState().call
  const { incoming, outgoing } = useTalk.getState()
  const inHand = phase === 'incoming' || phase === 'outgoing' ? callId : null
  return new Set([inHand, incoming?.call.callId, outgoing?.callId].filter((id) => id != null))
}

function limitRings(): () => void {
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const follow = () => {
    const ringing = ringingIds()
    for (const [id, timer] of timers) {
      if (ringing.has(id)) continue
      clearTimeout(timer)
      timers.delete(id)
    }
    for (const id of ringing) {
      const giveUp = () => takeFrame({ type: 'ended', callId: id, reason: 'no-answer' })
      if (!timers.has(id)) timers.set(id, setTimeout(giveUp, RING_LIMIT_MS))
    }
  }
  const stops = [useTalk.subscribe(follow), useCall.subscribe(follow)]
  return () => {
    for (const stop of stops) stop()
    for (const timer of timers.values()) clearTimeout(timer)
  }
}
