/*
 * Browser version of the real-time media. `hold` files a track's stream in a map shared with
 * `StreamView`, which looks it up by the same address; remote sound bypasses both and plays
 * through an element made per audio track.
 */
import type { RtcStack, StreamViewProps } from './rtc'

const streams = new Map<string, MediaStream>()

export const rtcStack: RtcStack | null = {
  connect(iceServers) {
    const connection = new RTCPeerConnection({ iceServers })
    // A page hears a remote track only through an element.
    connection.addEventListener('track', ({ track }) => {
      if (track.kind !== 'audio') return
      const voice = new Audio()
      voice.srcObject = new MediaStream([track])
      // A browser may refuse to play before the person has interacted; the rejection is swallowed.
      voice.play().catch(() => undefined)
    })
    return connection
  },
  capture: (constraints) => navigator.mediaDevices.getUserMedia(constraints),
  hold(track) {
    const stream = new MediaStream([track])
    streams.set(stream.id, stream)
    // Releasing forgets the address only: the track goes on until its owner stops it.
    return { url: stream.id, release: () => streams.delete(stream.id) }
  },
}

export function StreamView({ url, mirror }: StreamViewProps) {
  return (
    <video
      ref={(video) => {
        // An address that is not held, or was released, empties the picture.
        if (video) video.srcObject = streams.get(url) ?? null
      }}
      autoPlay
      muted
      playsInline
      style={{
        width: '100%',
        height: '100%',
        objectFit: 'cover',
        transform: mirror ? 'scaleX(-1)' : undefined,
      }}
    />
  )
}
