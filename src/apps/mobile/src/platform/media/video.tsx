import { useVideoPlayer, VideoView } from 'expo-video'
import { type Ref, useEffect, useImperativeHandle } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { takeAudioFocus } from '../audio/audioFocus'

export interface VideoHandle {
  play(): void
  pause(): void
  rewind(): void
}

interface VideoProps {
  ref?: Ref<VideoHandle>
  uri: string
  /** A browser cannot send them, and sends its cookies. Android sends these and no cookies. */
  headers?: Record<string, string>
  /** Fills its frame and has no controls; the frame may have any shape. */
  bare?: boolean
  autoplay?: boolean
  label?: string
  style?: StyleProp<ViewStyle>
}

/** A video that plays within the screen. */
export function Video({ ref, uri, headers, bare = false, autoplay = false, label, style }: VideoProps) {
  const player = useVideoPlayer({ uri, headers }, (made) => autoplay && made.play())
  useImperativeHandle(ref, () => ({
    play: () => player.play(),
    pause: () => player.pause(),
    rewind: () => player.seekBy(-player.currentTime),
  }))
  useEffect(() => {
    const changes = player.addListener('playingChange', ({ isPlaying }) => {
      if (isPlaying) takeAudioFocus(() => player.pause())
    })
    return () => changes.remove()
  }, [player])
  return (
    <VideoView
      player={player}
      accessibilityLabel={label}
      playsInline
      nativeControls={!bare}
      contentFit={bare ? 'cover' : 'contain'}
      // Only a texture follows a round frame.
      surfaceType={bare ? 'textureView' : 'surfaceView'}
      style={style}
    />
  )
}
