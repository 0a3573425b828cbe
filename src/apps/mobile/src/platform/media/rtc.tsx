import type { ReactNode } from 'react'

/** The device's real-time media, in the shapes of the WebRTC standard. */
export interface RtcStack {
  connect(iceServers: RTCIceServer[]): RTCPeerConnection
  capture(constraints: MediaStreamConstraints): Promise<MediaStream>
  /** Gives a video track an address that `StreamView` draws, until it is released. */
  hold(track: MediaStreamTrack): { url: string; release(): void }
}

export interface StreamViewProps {
  url: string
  mirror: boolean
}

/** The Android app is built without a media stack: its calls go on in a room page. */
export const rtcStack: RtcStack | null = null

export const StreamView = (_props: StreamViewProps): ReactNode => null
