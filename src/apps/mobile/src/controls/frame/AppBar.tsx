/*
 * Lays out a row with an optional way back, a title over an optional subtitle, and optional
 * controls at the right end. Window width and the presence of those controls together choose the
 * tighter spacing and smaller title. The bar holds no state: going back is left to the caller's
 * function.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { Txt } from '../Txt'
import { useInsets } from './insets'
import { useIsNarrow } from './windowLayout'

interface AppBarProps {
  title: string
  subtitle?: string | null
  onBack?: () => void
  /** Controls at the right end. */
  trailing?: ReactNode
  /** Keeps clear of the status bar. */
  safeTop?: boolean
  /**
   * Comes last in the list of styles, so it wins over the bar's own, the computed top padding
   * included.
   */
  style?: StyleProp<ViewStyle>
}

/** The header of a screen. */
export function AppBar({ title, subtitle, onBack, trailing, safeTop = true, style }: AppBarProps) {
  // With an inset of 24 the top padding is 6 + 24 = 30. Screen turns `safeTop` off, because its
  // WebStatusBar already takes that room above the bar.
  const { top } = useInsets()
  // A bar with controls moves closer together, or they would cut the title off.
  const isTight = useIsNarrow() && !!trailing
  return (
    <View style={[styles.bar, isTight && styles.tightBar, { paddingTop: safeTop ? 6 + top : 6 }, style]}>
      {onBack && <BackButton onPress={onBack} />}
      <View style={styles.titles}>
        <Txt
          role="heading"
          numberOfLines={1}
          fixed
          font="semibold"
          size={isTight ? 18 : 21}
          style={styles.title}
        >
          {title}
        </Txt>
        {subtitle ? (
          <Txt numberOfLines={1} fixed font="mono" size={10} color="ink3" style={styles.subtitle}>
            {subtitle}
          </Txt>
        ) : null}
      </View>
      {trailing ? <View style={[styles.trailing, isTight && styles.tightTrailing]}>{trailing}</View> : null}
    </View>
  )
}

/**
 * The shared `control` name lets a quick second tap count on the next screen's button too. The
 * slop of 8 on each side makes the 34 point box answer over 50 points.
 */
function BackButton({ onPress }: { onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <Press
      control="back"
      aria-label={t('ui.back')}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.back,
        (pressed || hovered) && { backgroundColor: alpha(theme.ink, pressed ? 0.12 : 0.06) },
      ]}
    >
      <Icon name="chevron" size={16} color={theme.ink1} style={styles.mirrored} />
    </Press>
  )
}

/**
 * `minWidth: 0` on the titles lets a long title be cut short rather than push the controls out.
 * The negative margin makes up for part of the 9 points between the edge of the back button's box
 * and its 16 point icon.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingBottom: 12,
    paddingHorizontal: 18,
  },
  tightBar: { gap: 6, paddingLeft: 16, paddingRight: 12 },
  tightTrailing: { gap: 4 },
  back: {
    width: 34,
    height: 34,
    marginLeft: -6,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mirrored: { transform: [{ scaleX: -1 }] },
  titles: { flex: 1, minWidth: 0 },
  title: { letterSpacing: -0.21 },
  subtitle: { marginTop: 1 },
  trailing: { flexDirection: 'row', alignItems: 'center', gap: 8, marginLeft: 'auto' },
})
