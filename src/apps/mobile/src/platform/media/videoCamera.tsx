import { CameraView } from 'expo-camera'
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react'
import { StyleSheet, useWindowDimensions } from 'react-native'
import type { LocalFile } from '../files/localFile'
import { useCameraStart } from './useCameraStart'

export interface Film extends LocalFile {
  mime: string
}

export interface VideoCameraHandle {
  /**
   * Ends at `stop`, at a limit, and when the app leaves the screen, and gives what was recorded until then. Rejects
   * when that is nothing.
   */
  record(limits: { bytes: number; seconds: number }): Promise<Film>
  stop(): void
}

export interface VideoCameraProps {
  ref: Ref<VideoCameraHandle>
  lens: 'front' | 'back'
  /** Records no sound, and so needs no microphone. */
  silent: boolean
  /** Of the picture, in bits a second. */
  bitRate: number
  onReady: () => void
  /** The camera did not start: the device has none, or another app holds it. It may still become ready. */
  onFailure: () => void
}

/** The live picture of a camera that records. A change of its properties ends a recording. */
export function VideoCamera({ ref, lens, silent, bitRate, onReady, onFailure }: VideoCameraProps) {
  const camera = useRef<CameraView>(null)
  const started = useCameraStart(onFailure)
  const isRecording = useRef(false)
  useImperativeHandle(ref, () => ({
    async record({ bytes, seconds }) {
      isRecording.current = true
      const video = await camera.current
        ?.recordAsync({ maxFileSize: bytes, maxDuration: seconds })
        .finally(() => {
          isRecording.current = false
        })
      if (!video) throw new Error('the camera is gone')
      return { uri: video.uri, mime: 'video/mp4' }
    },
    stop: () => camera.current?.stopRecording(),
  }))

  const { width, height } = useWindowDimensions()
  const isWide = width > height
  const openedWide = useRef(isWide)
  useEffect(() => {
    if (openedWide.current === isWide || isRecording.current) return
    openedWide.current = isWide
    // Opens the camera again, which would otherwise film as the phone was held at first.
    camera.current?.resumePreview().catch(() => undefined)
  }, [isWide])

  return (
    <CameraView
      ref={camera}
      mode="video"
      facing={lens}
      mute={silent}
      videoQuality="720p"
      videoBitrate={bitRate}
      onCameraReady={() => {
        started()
        onReady()
      }}
      onMountError={onFailure}
      style={StyleSheet.absoluteFill}
    />
  )
}
