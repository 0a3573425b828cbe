/*
 * Puts a small interface of peers and local tracks over a WebRTC stack, so that its users deal in
 * SDP text, plain candidates and picture addresses. A peer joins a connection to a PeerSenders,
 * which keeps the track for each media section and must be settled between the steps of the
 * negotiation. Pictures are held on the stack and have to be given back: remote ones when the peer
 * closes, the camera's own when its track is stopped. callMedia hands out one shared adapter.
 */
import type { IceServer } from '@corvane/core/talk/frames'
import { type RtcStack, rtcStack } from '../../platform/media/rtc'
import { type MediaKind, PeerSenders } from './peerSenders'
import type { IceCandidate } from './peerSignal'

/** The microphone or the camera, while it is open. */
export interface LocalTrack {
  kind: MediaKind
  track: MediaStreamTrack
  /** The address of the camera's picture. */
  url: string | null
  /**
   * Mutes or unmutes the track while the device stays open; stop is what lets the device go.
   */
  setEnabled(on: boolean): void
  stop(): void
}

/** One connection to the other device. Descriptions go in and out as SDP. */
export interface MediaPeer {
  onIce(listener: (candidate: IceCandidate) => void): void
  /**
   * Audio comes with a null url, video with the address of its held picture.
   */
  onTrack(listener: (kind: MediaKind, url: string | null) => void): void
  onState(listener: (state: string) => void): void
  state(): string
  /**
   * Null takes the track off and leaves the media section in place, so the camera can come back
   * without a new offer.
   */
  setSender(kind: MediaKind, track: LocalTrack | null): Promise<void>
  createOffer(): Promise<string>
  /** Gives the answer. */
  acceptOffer(sdp: string): Promise<string>
  acceptAnswer(sdp: string): Promise<void>
  addIce(candidate: IceCandidate): Promise<void>
  close(): void
}

export interface MediaAdapter {
  /** Whether calls may run straight between two devices. */
  supported: boolean
  createPeer(iceServers: readonly IceServer[]): MediaPeer
  capture(kind: MediaKind): Promise<LocalTrack>
  /** The system call interface has activated the call's audio, or given it up. */
  audioSession(active: boolean): void
}

function createPeer(stack: RtcStack, iceServers: readonly IceServer[]): MediaPeer {
  const connection = stack.connect([...iceServers])
  const senders = new PeerSenders(connection)
  const held: { release(): void }[] = []
  // Makes the description the local one before giving out its text, and prefers the connection's
  // own version to the one passed in.
  const describe = async (description: RTCSessionDescriptionInit) => {
    await connection.setLocalDescription(description)
    return connection.localDescription?.sdp ?? description.sdp ?? ''
  }
  return {
    onIce: (listener) =>
      connection.addEventListener('icecandidate', ({ candidate: found }) => {
        // The end of gathering is announced with a null or empty candidate, which is not passed
        // on.
        if (!found?.candidate) return
        const { candidate, sdpMid = null, sdpMLineIndex = null } = found
        listener({ candidate, sdpMid, sdpMLineIndex })
      }),
    onTrack: (listener) =>
      connection.addEventListener('track', ({ track }) => {
        if (track.kind !== 'video') return listener('audio', null)
        const picture = stack.hold(track)
        held.push(picture)
        listener('video', picture.url)
      }),
    onState: (listener) =>
      connection.addEventListener('connectionstatechange', () => listener(connection.connectionState)),
    state: () => connection.connectionState,
    setSender: (kind, local) => senders.set(kind, local?.track ?? null),
    async createOffer() {
      // The offer describes the transceivers that exist when it is made, so both kinds must be
      // added first.
      await senders.forOffer()
      return describe(await connection.createOffer())
    },
    async acceptOffer(sdp) {
      // The order matters: the remote offer brings the transceivers, forAnswer turns them to
      // sending and receiving, and only then does the answer describe them.
      await connection.setRemoteDescription({ type: 'offer', sdp })
      await senders.forAnswer()
      return describe(await connection.createAnswer())
    },
    acceptAnswer: (sdp) => connection.setRemoteDescription({ type: 'answer', sdp }),
    addIce: ({ candidate, sdpMid, sdpMLineIndex }) =>
      connection.addIceCandidate({
        candidate,
        sdpMid: sdpMid ?? undefined,
        sdpMLineIndex: sdpMLineIndex ?? undefined,
      }),
    close() {
      // Taking the pictures out of the list means that a second close releases none of them twice.
      for (const picture of held.splice(0)) picture.release()
      connection.close()
    },
  }
}

async function capture(stack: RtcStack, kind: MediaKind): Promise<LocalTrack> {
  const stream = await stack.capture(kind === 'audio' ? { audio: true } : { video: { facingMode: 'user' } })
  const stopAll = () => {
    for (const one of stream.getTracks()) one.stop()
  }
  const track = stream.getTracks().find((one) => one.kind === kind)
  // The stream may have opened a device even without the wanted kind, so it is stopped before the
  // error leaves.
  if (!track) {
    stopAll()
    throw new Error('no track')
  }
  const picture = kind === 'video' ? stack.hold(track) : null
  return {
    kind,
    track,
    url: picture?.url ?? null,
    setEnabled(on) {
      track.enabled = on
    },
    stop() {
      stopAll()
      picture?.release()
    },
  }
}

export function mediaAdapter(stack: RtcStack | null): MediaAdapter {
  const needStack = () => {
    if (!stack) throw new Error('no media stack')
    return stack
  }
  return {
    supported: stack !== null,
    // Without a stack this throws at once, which DirectCall catches while opening its peer. The
    // async function below turns the same error into a rejected promise.
    createPeer: (iceServers) => createPeer(needStack(), iceServers),
    capture: async (kind) => capture(needStack(), kind),
    // No system call interface owns the audio on these platforms.
    audioSession() {},
  }
}

// The web build has a stack but keeps to the phone's way, so that a call behaves alike in both.
const media: MediaAdapter = { ...mediaAdapter(rtcStack), supported: false }

export const callMedia = (): MediaAdapter => media
