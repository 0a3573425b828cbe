/*
 * Reads QR codes with the browser's BarcodeDetector. The access hook checks the detector, then the
 * devices, then the permission; its request opens the camera briefly to raise the browser's
 * prompt. The component opens a stream of its own, plays it in a video element and searches the
 * picture again after each pause, until unmounting stops the timer and the tracks.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { CameraAccess, QrCameraProps } from './camera'

interface Detector {
  detect(source: HTMLVideoElement): Promise<{ rawValue: string }[]>
}
type DetectorClass = (new (options: {
  formats: string[]
}) => Detector) & {
  getSupportedFormats(): Promise<string[]>
}

const LOOK_EVERY_MS = 200

/** Only some browsers read codes; the others have no use for the camera. */
const detectorClass = () => (globalThis as { BarcodeDetector?: DetectorClass }).BarcodeDetector

async function readAccess(): Promise<CameraAccess> {
  const reading = detectorClass()?.getSupportedFormats()
  const formats = await reading?.catch((): string[] => [])
  // Pages without a secure address have no `mediaDevices`, so this comes before the devices are
  // listed.
  if (!formats?.includes('qr_code') || !navigator.mediaDevices) return 'absent'
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
  if (!devices.some(({ kind }) => kind === 'videoinput')) return 'absent'
  // A browser that cannot be queried about the camera rejects; null then counts as "askable".
  const permission = await navigator.permissions.query({ name: 'camera' as PermissionName }).catch(() => null)
  return permission?.state === 'granted' ? 'granted' : permission?.state === 'denied' ? 'denied' : 'askable'
}

const openCamera = () => navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
const closeCamera = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

export function useCameraAccess(): [CameraAccess, () => Promise<void>] {
  const [access, setAccess] = useState<CameraAccess>(null)
  useEffect(() => {
    readAccess().then(setAccess, () => setAccess('absent'))
  }, [])
  const request = () =>
    openCamera().then(
      (stream) => {
        closeCamera(stream)
        setAccess('granted')
      },
      (failure: DOMException) => setAccess(failure.name === 'NotAllowedError' ? 'denied' : 'absent'),
    )
  return [access, request]
}

export function QrCamera({ onText, onFailure }: QrCameraProps) {
  const picture = useRef<HTMLVideoElement>(null)
  // Effect events call the newest props, so the effect runs once and a new callback does not
  // reopen the camera.
  const tell = useEffectEvent(onText)
  const fail = useEffectEvent(onFailure)

  useEffect(() => {
    const video = picture.current
    const Detect = detectorClass()
    if (!video || !Detect) return
    const detector = new Detect({ formats: ['qr_code'] })
    let closed = false
    let stream: MediaStream | null = null
    let timer: ReturnType<typeof setTimeout>

    const look = async () => {
      const codes = await detector.detect(video).catch(() => [])
      // Cleanup cannot clear a timer that is set after it, so a search that ends late must stop
      // here.
      if (closed) return
      for (const { rawValue } of codes) tell(rawValue)
      // The pause starts when a search has ended, so two never overlap.
      timer = setTimeout(look, LOOK_EVERY_MS)
    }
    const start = async () => {
      const opened = await openCamera()
      // If unmounting came during the prompt, cleanup found no stream yet; without this the camera
      // would stay on.
      if (closed) return closeCamera(opened)
      stream = opened
      video.srcObject = opened
      await video.play()
      await look()
    }
    start().catch((failure) => {
      if (closed) return
      console.warn('[camera] could not be opened', failure)
      fail()
    })
    return () => {
      closed = true
      clearTimeout(timer)
      if (stream) closeCamera(stream)
    }
  }, [])

  return (
    <video ref={picture} muted playsInline style={{ width: '100%', height: '100%', objectFit: 'cover' }} />
  )
}
