/*
 * Draws one message as a rounded pill that fades in while it slides up, and passes a touch on it
 * to the owner. One animated value drives both opacity and offset; with reduced motion it simply
 * stands at its end. The component keeps no timer and never removes itself: it only calls
 * `onDismiss`, and the owner must unmount it.
 */
import { useEffect, useState } from 'react'
import { Animated, Platform, StyleSheet } from 'react-native'
import { useStill } from '../../theme/still'
import { motion } from '../../theme/tokens'
import { useTheme } from '../../theme/useTheme'
import { type Tone, toneColor } from '../colour'
import { Icon } from '../Icon'
import { Txt } from '../Txt'

const ENTRY_MS = 300
/**
 * How far below its place the toast starts: at entry 0 it is shifted down by 10, at 0.5 by 5, at 1
 * by nothing.
 */
const RISE = 10

interface ToastProps {
  message: string
  tone?: Tone
  /** A glyph name; an empty one shows none. */
  icon?: string | null
  /** The most lines that the message takes. */
  lines?: number
  onDismiss?: () => void
}

/** A short notice. The screen that shows it decides when it goes. */
export function Toast({ message, tone = 'pos', icon = 'check', lines = 1, onDismiss }: ToastProps) {
  const theme = useTheme()
  const still = useStill()
  // Starting at 1 under `still` puts the very first frame in place, before any effect has run.
  const [entry] = useState(() => new Animated.Value(still ? 1 : 0))
  useEffect(() => {
    if (still) {
      entry.setValue(1)
      return
    }
    // Opacity and transform are both properties the native driver can animate; a browser has no
    // such driver.
    const entering = Animated.timing(entry, {
      toValue: 1,
      duration: ENTRY_MS,
      easing: motion.ease,
      useNativeDriver: Platform.OS !== 'web',
    })
    entering.start()
    return () => entering.stop()
  }, [still, entry])

  // A browser also has pointers that do not touch.
  const released = Platform.OS === 'web' ? { onPointerUp: onDismiss && (() => onDismiss()) } : null
  return (
    <Animated.View
      role="alert"
      aria-live="assertive"
      collapsable={false}
      onTouchEnd={released ? undefined : onDismiss && (() => onDismiss())}
      {...released}
      style={[
        styles.toast,
        {
          borderColor: theme.border,
          backgroundColor: theme.chrome,
          opacity: entry,
          transform: [{ translateY: entry.interpolate({ inputRange: [0, 1], outputRange: [RISE, 0] }) }],
        },
      ]}
    >
      {icon ? <Icon name={icon} size={16} color={toneColor(theme, tone)} /> : null}
      <Txt numberOfLines={lines} fixed font="medium" size={13} style={styles.message}>
        {message}
      </Txt>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  toast: {
    minHeight: 40,
    paddingVertical: 8,
    borderRadius: 20,
    maxWidth: '100%',
    paddingHorizontal: 16,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 9,
    boxShadow: '0px 16px 40px -12px rgba(0, 0, 0, 0.55)',
  },
  message: { flexShrink: 1 },
})
