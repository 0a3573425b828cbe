import { useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react'
import type { Film, VideoCameraProps } from './videoCamera'

// In order of preference. An MP4 without H.264 holds VP9, which a busy computer encodes too slowly: WebM comes first.
const TYPES = ['video/mp4;codecs=avc1,mp4a.40.2', 'video/webm', 'video/mp4']
const PIECE_MS = 250
/** A recorder that is told to stop still hands over up to so many pieces: the file keeps room for them. */
const SPARE_PIECES = 4

function recordStream(
  stream: MediaStream,
  bitRate: number,
  { bytes, seconds }: { bytes: number; seconds: number },
): { film: Promise<Film>; stop(): void } {
  const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type))
  const recorder = new MediaRecorder(stream, { mimeType, videoBitsPerSecond: bitRate })
  const stop = () => recorder.state !== 'inactive' && recorder.stop()
  const pieces: Blob[] = []
  let size = 0
  let largest = 0
  const film = new Promise<Film>((resolve, reject) => {
    recorder.ondataavailable = ({ data }) => {
      pieces.push(data)
      size += data.size
      largest = Math.max(largest, data.size)
      if (size + SPARE_PIECES * largest > bytes) stop()
    }
    recorder.onstop = () => {
      clearTimeout(limit)
      const blob = new Blob(pieces, { type: pieces[0]?.type.split(';')[0] })
      if (blob.size) resolve({ uri: 'memory:film', blob, mime: blob.type })
      else reject(new Error('nothing was recorded'))
    }
  })
  recorder.start(PIECE_MS)
  const limit = setTimeout(stop, seconds * 1000)
  return { film, stop }
}

export function VideoCamera({ ref, lens, silent, bitRate, onReady, onFailure }: VideoCameraProps) {
  const picture = useRef<HTMLVideoElement>(null)
  const open = useRef<MediaStream>(null)
  const stopRecording = useRef(() => {})
  const ready = useEffectEvent(onReady)
  const fail = useEffectEvent(onFailure)

  useImperativeHandle(ref, () => ({
    async record(limits) {
      if (!open.current) throw new Error('the camera is gone')
      const { film, stop } = recordStream(open.current, bitRate, limits)
      stopRecording.current = stop
      return film
    },
    stop: () => stopRecording.current(),
  }))

  useEffect(() => {
    let isWanted = true
    const close = (stream: MediaStream | null) => {
      for (const track of stream?.getTracks() ?? []) track.stop()
    }
    const start = async () => {
      const facingMode = lens === 'front' ? 'user' : 'environment'
      const video = { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } }
      const stream = await navigator.mediaDevices.getUserMedia({ video, audio: !silent })
      if (!isWanted) return close(stream)
      open.current = stream
      if (picture.current) picture.current.srcObject = stream
      ready()
    }
    start().catch((failure) => {
      if (!isWanted) return
      console.warn('[camera] could not be opened', failure)
      fail()
    })
    return () => {
      isWanted = false
      // The tracks' end also ends a recording, which is kept.
      close(open.current)
      open.current = null
    }
  }, [lens, silent])

  return (
    <video
      ref={picture}
      autoPlay
      muted
      playsInline
      style={{
        position: 'absolute',
        width: '100%',
        height: '100%',
        objectFit: 'cover',
        // As in a mirror, which is how a phone shows its front camera.
        transform: lens === 'front' ? 'scaleX(-1)' : undefined,
      }}
    />
  )
}
