import { filled, isTrue, number, or, type Read, record, tagged, text } from '@corvane/core/read'

/** What the two ends of a direct call tell each other through the hub. */
export const readPeerSignal = tagged('kind', {
  offer: record({ sdp: text }),
  answer: record({ sdp: text }),
  ice: record({ candidate: filled, sdpMid: or(text, null), sdpMLineIndex: or(number, null) }),
  /** Whether the sender's microphone and camera are on. */
  media: record({ mic: isTrue, camera: isTrue }),
})
export type PeerSignal = Read<typeof readPeerSignal>

export type IceCandidate = Omit<Extract<PeerSignal, { kind: 'ice' }>, 'kind'>
