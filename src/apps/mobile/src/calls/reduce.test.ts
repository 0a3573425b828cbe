/*
 * Checks the call reducer as tables: a row plays some events from a blank call, adds one more, and
 * compares the resulting state and effects. No clock, hub or media takes part, since the reducer
 * returns its effects as data, which are written out here as one line of text. The event lists
 * build on one another from ringing to ended, so a change in an early step also shows in rows that
 * start later. Two tables differ in what the device can do, and the last holds events that must
 * leave the state alone.
 */
import { BLANK_CALL, type CallCaps, type CallEffect, type CallEvent, type CallState } from './callState'
import { reduce } from './reduce'

/**
 * The direct flag decides what a joined p2p call does: with it the media starts between the
 * devices, without it a relay is asked for at once.
 */
const FULL: CallCaps = { system: true, direct: true }
const BARE: CallCaps = { system: false, direct: false }

const callId = 'k1'
const online: CallEvent = { type: 'online' }
const offline: CallEvent = { type: 'offline' }
const ring: CallEvent = { type: 'hub.incoming', callId, fromId: 'ann', fromName: 'Ann' }
/**
 * Has the same callId as the ring but no name, so a ring after a push is the same call and only
 * fills in who is calling.
 */
const push: CallEvent = { type: 'push.ring', callId, fromId: 'ann', fromName: '', video: false }
const accept: CallEvent = { type: 'user.accept' }
const hangup: CallEvent = { type: 'user.hangup' }
const p2p: CallEvent = { type: 'hub.joined', callId, mode: 'p2p' }
const room: CallEvent = { type: 'hub.joined', callId, mode: 'room' }
const connected: CallEvent = { type: 'media.connected' }
/**
 * The hub's answer to a request for a relay. While the direct attempt is alive it only sends the
 * call back to connecting; once that is dead too, the call fails.
 */
const refused: CallEvent = { type: 'hub.error', reason: 'relay_unavailable' }
const timeout: CallEvent = { type: 'media.failed', why: 'timeout' }
/**
 * The reason is free text. The row with "constructor" uses a name that plain objects inherit, and
 * expects it to be treated like any unknown reason, as a hang-up.
 */
const ended = (reason: string): CallEvent => ({ type: 'hub.ended', callId, reason })

const INCOMING = [online, ring]
const ACCEPTING = [...INCOMING, accept]
const OUTGOING: CallEvent[] = [online, { type: 'hub.ringing', callId, toId: 'ann', toName: 'Ann' }]
/**
 * What this leads to depends on the capabilities: a running direct attempt with FULL, but a call
 * that already waits for its relay with BARE.
 */
const CONNECTING = [...ACCEPTING, p2p]
/**
 * The stall has asked for a relay while the direct attempt goes on. From here a refusal returns to
 * connecting, and a timeout after that refusal ends the call, because the relay is not asked for a
 * second time.
 */
const STALLED: CallEvent[] = [...CONNECTING, { type: 'media.stalled' }]
const TALKING = [...CONNECTING, connected]
const ENDED = [...TALKING, ended('hangup')]

/**
 * What is wound down when a call ends. The timers are cleared whether or not they were running, so
 * both names appear even if only one was set.
 */
const DOWN = 'media.stop, hub.hold false, timer.clear accept, timer.clear relay'
/**
 * For a call that vanishes at once: a dismissal still pending from an ended call is cleared as
 * well.
 */
const DROP = `${DOWN}, timer.clear dismiss`
/**
 * For an end that the person should see: the call stays in its ended state until the dismiss timer
 * comes after 2500 ms.
 */
const SHOW_END = `${DOWN}, timer.set dismiss 2500`
/**
 * The hub gets 15 000 ms to provide the relay; the row about a silent hub lets this timer run out,
 * and the call is left.
 */
const RELAY = 'hub.relay k1, timer.set relay 15000'
const FAIL = 'hub.leave k1, ui.end k1 failed'

/**
 * Plays the events in order and keeps only the last state. Each state is frozen before it goes in,
 * BLANK_CALL included, so a reducer that wrote to its input would throw here instead of spoiling
 * the next row.
 */
const after = (events: CallEvent[], caps = FULL) =>
  events.reduce((state, event) => reduce(Object.freeze(state), event, caps).state, BLANK_CALL)
/**
 * An effect that carries a whole call is cut down to its name, as in "ui.incoming"; others become
 * their values joined by spaces, as in "timer.set relay 15000". The order of the effects, and of
 * the values within one, is therefore part of what is compared.
 */
const brief = (effects: CallEffect[]) =>
  effects.map((effect) => ('call' in effect ? effect.do : Object.values(effect).join(' '))).join(', ')

/**
 * In order: the title, the events that lead up to the case, the event under test, the state fields
 * that matter, and the effects as text.
 */
type Row = [string, CallEvent[], CallEvent, Partial<CallState>, string]
/**
 * The capabilities apply to the leading events as well as to the last one. The title is skipped,
 * since only the test's name needs it.
 */
const check =
  (caps: CallCaps) =>
  (...[, before, event, state, effects]: Row) => {
    const next = reduce(after(before, caps), event, caps)
    // Looks only at the fields that the row names, while the effects must match completely: an
    // empty text means that there are none.
    expect(next.state).toMatchObject(state)
    expect(brief(next.effects)).toBe(effects)
  }
/**
 * The call is gone but the connection is remembered. The row whose accept runs out off line
 * expects BLANK_CALL instead, where online is false.
 */
const idle = { ...BLANK_CALL, online: true }

// biome-ignore format: a table
test.each<Row>([
  ['a ring of the hub is shown by the system', [online], ring, { phase: 'incoming', peerName: 'Ann' }, 'timer.clear dismiss, hub.hold true, ui.incoming'],
  ['a push is shown there already', [], push, { phase: 'incoming' }, 'timer.clear dismiss, hub.hold true'],
  ['the same ring again only brings the name', [push], ring, { peerName: 'Ann' }, ''],
  ['a ring replaces an ended call', ENDED, ring, { phase: 'incoming', end: null, screen: false }, 'timer.clear dismiss, hub.hold true, ui.incoming'],
  ['accepting off line is owed', [push], accept, { owesAccept: true, screen: true }, 'timer.set accept 20000'],
  ['what is owed goes out, the decline first', [{ ...push, callId: 'k0' }, hangup, push, accept], online, { owesAccept: false, owesDecline: null }, 'hub.decline k0, hub.accept k1'],
  ['taken on another device', INCOMING, room, idle, `ui.end k1 answeredElsewhere, ${DROP}`],
  ['declined on another device', INCOMING, ended('declined'), idle, `ui.end k1 declinedElsewhere, ${DROP}`],
  ['a push ends the ring', INCOMING, { type: 'push.end', callId, reason: 'timeout' }, idle, `ui.end k1 unanswered, ${DROP}`],
  ['the caller was gone', ACCEPTING, { type: 'hub.error', reason: 'call_not_ringing' }, { end: 'gone' }, `ui.end k1 remote, ${SHOW_END}`],
  ['the caller makes the offer', OUTGOING, p2p, { phase: 'connecting' }, 'timer.clear accept, media.start k1 true'],
  ['the system hears that the own call connected', [...OUTGOING, p2p], connected, { phase: 'talking' }, 'timer.clear relay, ui.connected k1'],
  ['the callee declines', OUTGOING, { type: 'hub.declined', callId }, { end: 'declined' }, `ui.end k1 remote, ${SHOW_END}`],
  ['nobody answers', OUTGOING, ended('no-answer'), { end: 'noAnswer' }, `ui.end k1 unanswered, ${SHOW_END}`],
  ['an unknown end is a hang-up', TALKING, ended('constructor'), { end: 'hangup' }, `ui.end k1 remote, ${SHOW_END}`],
  ['hanging up before the hub has joined declines', ACCEPTING, hangup, idle, `hub.decline k1, ui.end k1 local, ${DROP}`],
  ['hanging up the own ring cancels', OUTGOING, hangup, idle, `hub.cancel k1, ui.end k1 local, ${DROP}`],
  ['the system is not told its own hang-up', TALKING, { type: 'ui.end', callId }, idle, `hub.leave k1, ${DROP}`],
  ['an ended call is only dismissed', ENDED, hangup, idle, DROP],
  ['a stall asks for a relay', CONNECTING, { type: 'media.stalled' }, { phase: 'moving', directDead: false }, RELAY],
  ['so does an early failure', CONNECTING, timeout, { phase: 'moving', directDead: true }, RELAY],
  ['without a relay the direct attempt goes on', STALLED, refused, { phase: 'connecting' }, 'timer.clear relay'],
  ['the relay is asked for once', [...STALLED, refused], timeout, { end: 'failed' }, `${FAIL}, ${SHOW_END}`],
  ['both ways are dead', [...STALLED, timeout], refused, { end: 'failed' }, `${FAIL}, ${SHOW_END}`],
  ['no microphone ends the call', CONNECTING, { type: 'media.failed', why: 'device' }, { end: 'device' }, `${FAIL}, ${SHOW_END}`],
  ['muting tells the system', TALKING, { type: 'user.mic' }, { mic: false }, 'media.mic false, ui.mute k1 true'],
  ['the camera is tried anew', [...TALKING, { type: 'media.devices', mic: true, camera: false, trouble: 'camera' }], { type: 'user.camera' }, { camera: true, trouble: null }, 'media.camera true'],
  ['the speaker works while it rings', OUTGOING, { type: 'user.speaker' }, { speaker: true }, 'ui.speaker true'],
  ['a reset forgets what is owed', [push, hangup, push], { type: 'reset' }, BLANK_CALL, `ui.end k1 local, ${DROP}`],
])('%s', check(FULL))

// biome-ignore format: a table
test.each<Row>([
  ['a joined call asks for a relay at once', ACCEPTING, p2p, { phase: 'moving', screen: false }, `timer.clear accept, ${RELAY}`],
  ['another device that accepted first keeps the call', CONNECTING, { type: 'hub.error', reason: 'call_not_ringing' }, idle, `ui.end k1 answeredElsewhere, ${DOWN}`],
  ['the room takes over', CONNECTING, room, idle, `ui.end k1 remote, ${DOWN}`],
  ['a silent hub is left', CONNECTING, { type: 'timer', name: 'relay' }, idle, `${FAIL}, ${DOWN}`],
  ['an accept that ran out off line owes a decline', [...ACCEPTING, offline], { type: 'timer', name: 'accept' }, { ...BLANK_CALL, owesDecline: callId }, `ui.end k1 failed, ${DOWN}`],
])('without direct media, %s', check(BARE))

// Events that come late, twice, for another call or in the wrong phase. They run with FULL, the
// default of after.
test.each<[string, CallEvent[], CallEvent]>([
  ['being on line again', INCOMING, online],
  ['a second call', INCOMING, { ...ring, callId: 'k2' }],
  ['the end of another call', TALKING, { type: 'ui.end', callId: 'k2' }],
  ['an end without a call', [online], ended('hangup')],
  ['joining twice', TALKING, p2p],
  ['the camera while it rings', INCOMING, { type: 'user.camera' }],
  ['the speaker after the end', ENDED, { type: 'user.speaker' }],
  ['a late timer', TALKING, { type: 'timer', name: 'relay' }],
  ['an error about something else', STALLED, { type: 'hub.error', reason: 'blocked' }],
  ['devices as they were', TALKING, { type: 'media.peer', mic: true, camera: false }],
])('%s changes nothing', (_, before, event) => {
  const state = after(before)
  const next = reduce(state, event, FULL)
  // The very same object must come back, so a reducer that returned an equal copy would fail here.
  expect(next.state).toBe(state)
  expect(next.effects).toEqual([])
})
