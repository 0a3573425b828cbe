/*
 * Shows a small button while the mascot speaks, on this phone or on another device, and silences
 * it when pressed. Local speech comes from the phone's voice activity, the rest from the synced
 * remote speaker, and both are brought into one shape before the text is built.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { alpha } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { type StringKey, useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { hushPhone, usePhoneMuted } from './phoneMute'
import { useBokoVoiceActivity } from './voiceActivity'
import { hushEverywhere, useRemoteSpeaker } from './voiceSync'

/**
 * A kind that is not listed here is shown as the web, so a new kind of device needs its own entry
 * to be named.
 */
const PLACES = new Map<string, StringKey>([
  ['phone', 'boko.speaks.here'],
  ['desktop', 'boko.speaks.desktop'],
  ['watch', 'boko.speaks.watch'],
])

/** Tells where the mascot speaks right now, and stops it there. */
export function BokoSpeakingPill({ style }: { style?: StyleProp<ViewStyle> }) {
  const theme = useTheme()
  const t = useT()
  const muted = usePhoneMuted()
  const here = useBokoVoiceActivity()
  const remote = useRemoteSpeaker()
  // This phone wins when both speak. `here.speaking` also picks what a press does, so the text and
  // the action belong together.
  const speaker = here.speaking ? { kind: 'phone', voice: here.voice } : remote
  // Muting hides the pill even while another device speaks. The return has to stay below the
  // hooks, which React needs to run in the same order at each render.
  if (muted || !speaker) return null
  const place = t(PLACES.get(speaker.kind) ?? 'boko.speaks.web')
  const text = speaker.voice ? `${place} · ${speaker.voice}` : place
  return (
    <Press
      aria-label={`${text}. ${t('boko.stop')}`}
      hitSlop={6}
      onPress={here.speaking ? hushPhone : hushEverywhere}
      style={({ pressed }) => [
        styles.pill,
        { borderColor: theme.accent, backgroundColor: alpha(theme.accent, pressed ? 0.22 : 0.12) },
        style,
      ]}
    >
      <Icon name="sound" size={13} color={theme.accent} />
      <Txt numberOfLines={1} fixed size={11.5} style={styles.text}>
        {text}
      </Txt>
      <Txt fixed font="bold" size={11.5} color="accentText">
        {t('boko.stop')}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  pill: {
    maxWidth: '100%',
    // Together with the title above it, as high as the header's first line: nothing moves when the pill appears.
    height: 24,
    paddingHorizontal: 9,
    borderWidth: 1,
    borderRadius: 12,
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
  },
  text: { flexShrink: 1 },
})
