type CallPhase =
  | 'idle'
  | 'incoming'
  /** The person has accepted, and the hub has not joined the call yet. */
  | 'accepting'
  | 'outgoing'
  | 'connecting'
  /** The hub was asked to move the call into a room. */
  | 'moving'
  | 'talking'
  | 'reconnecting'
  /** Over, while the call screen still says why. */
  | 'ended'

export type CallEnd =
  'hangup' | 'declined' | 'noAnswer' | 'failed' | 'limit' | 'moved' | 'gone' | 'lost' | 'device'

/** The one call in hand. */
export interface CallState {
  phase: CallPhase
  callId: string | null
  peerId: string
  peerName: string
  /** This device placed the call. */
  outgoing: boolean
  /** The socket to the hub is open. */
  online: boolean
  /** What was decided while the socket was down, and is sent when it opens; the decline names its call. */
  owesAccept: boolean
  owesDecline: string | null
  relayAsked: boolean
  /** Direct media has given up or was never tried, so a refused relay ends the call. */
  directDead: boolean
  mic: boolean
  camera: boolean
  speaker: boolean
  peerMic: boolean
  peerCamera: boolean
  trouble: 'camera' | null
  end: CallEnd | null
  /** The call screen is wanted. */
  screen: boolean
}

export const BLANK_CALL: CallState = {
  phase: 'idle',
  callId: null,
  peerId: '',
  peerName: '',
  outgoing: false,
  online: false,
  owesAccept: false,
  owesDecline: null,
  relayAsked: false,
  directDead: false,
  mic: true,
  camera: false,
  speaker: false,
  peerMic: true,
  peerCamera: false,
  trouble: null,
  end: null,
  screen: false,
}

/** What the device has: a system call interface, and media straight to the other device. */
export interface CallCaps {
  system: boolean
  direct: boolean
}

export type CallTimer = 'accept' | 'relay' | 'dismiss'
export type PushEndReason = 'answered_elsewhere' | 'declined' | 'canceled' | 'timeout'
export type MediaFailure = 'timeout' | 'ice' | 'start' | 'device' | 'lost'
export type SystemEndReason =
  'local' | 'remote' | 'unanswered' | 'answeredElsewhere' | 'declinedElsewhere' | 'failed'

/** A call as the system call interface shows it. */
export interface SystemCall {
  callId: string
  name: string
  handle: string
  video: boolean
}

/** "ui." is the system call interface, "user." the app's own buttons. */
export type CallEvent =
  | { type: 'online' | 'offline' | 'reset' }
  | { type: 'push.ring'; callId: string; fromId: string; fromName: string; video: boolean }
  | { type: 'push.end'; callId: string; reason: PushEndReason }
  | { type: 'hub.incoming'; callId: string; fromId: string; fromName: string }
  | { type: 'hub.ringing'; callId: string; toId: string; toName: string }
  | { type: 'hub.joined'; callId: string; mode: 'p2p' | 'room' }
  | { type: 'hub.declined' | 'ui.answer' | 'ui.end'; callId: string }
  | { type: 'hub.ended'; callId: string; reason: string }
  | { type: 'hub.error'; reason: string }
  | { type: 'ui.mute'; callId: string; muted: boolean }
  | { type: 'user.accept' | 'user.decline' | 'user.hangup' | 'user.mic' | 'user.camera' | 'user.speaker' }
  | { type: 'media.connected' | 'media.reconnecting' | 'media.stalled' }
  | { type: 'media.failed'; why: MediaFailure }
  | { type: 'media.peer'; mic: boolean; camera: boolean }
  | { type: 'media.devices'; mic: boolean; camera: boolean; trouble: 'camera' | null }
  | { type: 'timer'; name: CallTimer }

export type CallEffect =
  | { do: 'hub.accept' | 'hub.decline' | 'hub.cancel' | 'hub.leave' | 'hub.relay'; callId: string }
  | { do: 'hub.hold' | 'ui.speaker' | 'media.mic' | 'media.camera'; on: boolean }
  | { do: 'ui.incoming' | 'ui.outgoing'; call: SystemCall }
  | { do: 'ui.connected'; callId: string }
  | { do: 'ui.end'; callId: string; reason: SystemEndReason }
  | { do: 'ui.mute'; callId: string; muted: boolean }
  | { do: 'media.start'; callId: string; initiator: boolean }
  | { do: 'media.stop' }
  | { do: 'timer.set'; name: CallTimer; ms: number }
  | { do: 'timer.clear'; name: CallTimer }

/** Whether the person is in a call, or on the way into one; one that only rings does not count. */
export const isCallUnderWay = (phase: CallPhase): boolean =>
  phase === 'accepting' || phase === 'outgoing' || isMediaPhase(phase)

/** Whether the microphone, the camera and the connection count. */
export const isMediaPhase = (phase: CallPhase): boolean =>
  phase === 'connecting' || phase === 'moving' || phase === 'talking' || phase === 'reconnecting'
