import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { togglePhoneMuted, usePhoneMuted } from './phoneMute'

/** Mutes the mascot on all of the person's devices, and lets it speak again. */
export function BokoMuteButton() {
  const theme = useTheme()
  const t = useT()
  const muted = usePhoneMuted()
  const fill = muted ? alpha(theme.warn, 0.14) : theme.surface
  return (
    <Press
      aria-label={t(muted ? 'boko.unmute' : 'boko.mute')}
      selected={muted}
      onPress={togglePhoneMuted}
      style={({ pressed }) => [
        styles.button,
        {
          borderColor: muted ? theme.warn : theme.border,
          backgroundColor: pressed ? alpha(theme.ink, 0.06) : fill,
        },
      ]}
    >
      <Icon name={muted ? 'muted' : 'sound'} size={19} color={muted ? theme.warn : theme.ink} />
      {muted && (
        <View style={styles.below}>
          <Txt
            numberOfLines={1}
            fixed
            font="bold"
            size={9}
            line={14}
            // The warning colour is a dark one in the light scheme.
            color={theme.scheme === 'light' ? theme.bg : 'accentInk'}
            style={[styles.tag, { backgroundColor: theme.warn }]}
          >
            {t('boko.muted')}
          </Txt>
        </View>
      )}
    </Press>
  )
}

const styles = StyleSheet.create({
  button: {
    width: 44,
    height: 44,
    borderRadius: 14,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // Wider than the button, so that a longer word is not cut.
  below: {
    position: 'absolute',
    bottom: -8,
    left: -14,
    right: -14,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  tag: { paddingHorizontal: 5, borderRadius: 7, overflow: 'hidden' },
})
