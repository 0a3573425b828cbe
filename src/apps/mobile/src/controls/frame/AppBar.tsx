import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { FixedText } from '../FixedText'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { useInsets } from './insets'

interface AppBarProps {
  title: string
  subtitle?: string | null
  onBack?: () => void
  /** Controls at the right end. */
  trailing?: ReactNode
  /** Keeps clear of the status bar. */
  safeTop?: boolean
  style?: StyleProp<ViewStyle>
}

/** The header of a screen. */
export function AppBar({ title, subtitle, onBack, trailing, safeTop = true, style }: AppBarProps) {
  const theme = useTheme()
  const { top } = useInsets()
  return (
    <View style={[styles.bar, { paddingTop: safeTop ? 6 + top : 6 }, style]}>
      {onBack && <BackButton onPress={onBack} />}
      <View style={styles.titles}>
        <FixedText
          role="heading"
          numberOfLines={1}
          style={[styles.title, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
        >
          {title}
        </FixedText>
        {subtitle ? (
          <FixedText
            numberOfLines={1}
            style={[styles.subtitle, { color: theme.ink3, fontFamily: theme.type.family.mono }]}
          >
            {subtitle}
          </FixedText>
        ) : null}
      </View>
      {trailing ? <View style={styles.trailing}>{trailing}</View> : null}
    </View>
  )
}

function BackButton({ onPress }: { onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <Press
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

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingBottom: 12,
    paddingHorizontal: 18,
  },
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
  title: { fontSize: 21, letterSpacing: -0.21 },
  subtitle: { fontSize: 10, marginTop: 1 },
  trailing: { flexDirection: 'row', alignItems: 'center', gap: 8, marginLeft: 'auto' },
})
