/*
 * Chooses how to show a fetched original from its media type: a line with its name, a voice
 * player, a picture, or a video that is round or plain. The file first has to be given an address,
 * and until there is one nothing is drawn. Players are keyed by that address, so another file gets
 * a fresh player instead of the old one's state.
 */
import { useRef } from 'react'
import { Image, Platform, StyleSheet, View } from 'react-native'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useFileAddress } from '../../platform/files/files'
import { Video, type VideoHandle } from '../../platform/media/video'
import { useTheme } from '../../theme/useTheme'
import { Action, Actions } from '../Action'
import type { NoteAttachment } from '../noteFiles'
import { VoicePlayer } from './VoicePlayer'

/** Plays or shows a note's original, by its media type. On Android an `Image` draws no SVG. */
export function NotePlayback({ attachment }: { attachment: NoteAttachment }) {
  const t = useT()
  const uri = useFileAddress(attachment)
  const { name, mime, circle } = attachment
  // 'application/pdf' ends here, and so does 'image/svg+xml' outside the browser. This comes
  // before the address check, because the name can be shown without one.
  if (!/^(audio|video|image)\//.test(mime) || (Platform.OS !== 'web' && mime.startsWith('image/svg')))
    return <Hint>{`${t('playback.document')} · ${name}`}</Hint>
  // Stands below the hooks, which have to run in the same order on every render.
  if (!uri) return null
  if (mime.startsWith('audio/')) return <VoicePlayer key={uri} uri={uri} />
  if (mime.startsWith('image/'))
    return <Image source={{ uri }} aria-label={name} resizeMode="contain" style={styles.picture} />
  return circle ? (
    <RoundVideo key={uri} uri={uri} name={name} />
  ) : (
    <Video key={uri} uri={uri} label={name} style={styles.video} />
  )
}

function RoundVideo({ uri, name }: { uri: string; name: string }) {
  const t = useT()
  const theme = useTheme()
  // The three buttons below steer the video through this handle; before it is mounted they do
  // nothing.
  const video = useRef<VideoHandle>(null)
  return (
    <View style={styles.centred}>
      <View style={[styles.circle, { backgroundColor: theme.bg2 }]}>
        <Video ref={video} bare uri={uri} label={name} style={styles.circle} />
      </View>
      <Actions>
        <Action label={t('playback.watch')} onPress={() => video.current?.play()} />
        <Action label={t('playback.pause')} onPress={() => video.current?.pause()} />
        <Action label={t('playback.restart')} onPress={() => video.current?.rewind()} />
      </Actions>
    </View>
  )
}

/**
 * A radius of 130 is half of 260, which makes the square a circle, and the hidden overflow cuts
 * the picture to it.
 */
const styles = StyleSheet.create({
  picture: { width: '100%', height: 280 },
  video: { width: '100%', height: 260, borderRadius: 12, overflow: 'hidden' },
  centred: { alignItems: 'center', gap: 10 },
  circle: { width: 260, height: 260, borderRadius: 130, overflow: 'hidden' },
})
