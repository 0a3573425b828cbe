import type { ReactNode } from 'react'
import { StyleSheet, type TextProps, View } from 'react-native'
import { alpha, darken, lighten } from '../controls/colour'
import { FixedText } from '../controls/FixedText'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Spinner } from '../controls/Spinner'
import { VGradient } from '../controls/VGradient'
import { type Theme, useTheme } from '../theme/useTheme'
import { Appear } from './Appear'

interface ActionProps {
  label: string
  onPress: () => void
  disabled?: boolean
}

/** The one button that goes on from here. */
export function GoButton({ label, onPress, disabled, busy }: ActionProps & { busy: boolean }) {
  const { primary, radii, type } = useTheme()
  const ink = darken(primary, 0.64)
  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled}
      busy={busy}
      onPress={onPress}
      style={[
        styles.go,
        {
          borderRadius: radii[14],
          backgroundColor: primary,
          borderColor: darken(primary, 0.26),
          boxShadow: disabled ? undefined : `0px 8px 22px ${alpha(primary, 0.35)}`,
        },
        disabled && !busy && styles.dimmed,
      ]}
    >
      <VGradient from={lighten(primary, 0.13)} to={darken(primary, 0.04)} radius={radii[14]} />
      {busy ? (
        <Spinner color={ink} />
      ) : (
        <FixedText
          numberOfLines={2}
          style={[styles.goText, { color: ink, fontFamily: type.weight.semibold }]}
        >
          {label}
        </FixedText>
      )}
      {!busy && <Icon name="chevron" size={14} color={ink} />}
    </Press>
  )
}

/** A way aside, as a line of text; a faint one for what hardly anybody needs. */
export function QuietButton({ label, onPress, disabled, faint }: ActionProps & { faint?: boolean }) {
  const { accentText, ink2, type } = useTheme()
  return (
    <Press aria-label={label} disabled={disabled} hitSlop={4} onPress={onPress} style={styles.quiet}>
      <FixedText
        style={[
          styles.quietText,
          { color: faint || disabled ? ink2 : accentText, fontFamily: type.weight.medium },
          disabled && styles.dimmed,
        ]}
      >
        {label}
      </FixedText>
    </Press>
  )
}

/** One choice of several: a tile or nothing before the name, and a chevron after it. */
export function ChoiceRow({ label, onPress, disabled, tile }: ActionProps & { tile?: string }) {
  const theme = useTheme()
  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={(state) => [
        styles.row,
        {
          backgroundColor: pressFill(theme, state),
          borderColor: theme.border,
          borderRadius: theme.radii[14],
        },
        disabled && styles.dimmed,
      ]}
    >
      {tile !== undefined && (
        <View style={[styles.tile, { backgroundColor: alpha(theme.accent, 0.12) }]}>
          <FixedText style={{ color: theme.accentText, fontFamily: theme.type.weight.bold, fontSize: 15 }}>
            {tile}
          </FixedText>
        </View>
      )}
      <FixedText
        numberOfLines={1}
        style={{ flex: 1, color: theme.ink, fontFamily: theme.type.weight.medium, fontSize: 15 }}
      >
        {label}
      </FixedText>
      <Icon name="chevron" size={14} color={theme.ink3} />
    </Press>
  )
}

export function Hint({ children, style, ...rest }: TextProps & { children: ReactNode }) {
  const { ink2, type } = useTheme()
  return (
    <FixedText {...rest} style={[styles.hint, { color: ink2, fontFamily: type.family.sans }, style]}>
      {children}
    </FixedText>
  )
}

/** The colour of a warning in words; on a light ground the tone itself is too pale to read. */
export const warningInk = ({ neg, scheme }: Theme): string => (scheme === 'light' ? darken(neg, 0.25) : neg)

/** What went wrong, said aloud to who cannot see it. */
export function Problem({ children }: { children: string }) {
  const theme = useTheme()
  const { neg, radii, type } = theme
  return (
    <Appear key={children}>
      <View
        role="alert"
        aria-live="assertive"
        style={[styles.problem, { backgroundColor: alpha(neg, 0.1), borderRadius: radii[10] }]}
      >
        <FixedText style={[styles.hint, { color: warningInk(theme), fontFamily: type.weight.medium }]}>
          {children}
        </FixedText>
      </View>
    </Appear>
  )
}

const styles = StyleSheet.create({
  go: {
    height: 52,
    paddingHorizontal: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    borderWidth: 1,
    overflow: 'hidden',
  },
  goText: { flexShrink: 1, fontSize: 15.5, lineHeight: 20, textAlign: 'center' },
  dimmed: { opacity: 0.5 },
  quiet: {
    alignSelf: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: 10,
    justifyContent: 'center',
  },
  quietText: { fontSize: 14, textAlign: 'center' },
  row: {
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 8,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    borderWidth: 1,
  },
  tile: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  hint: { fontSize: 13.5, lineHeight: 20 },
  problem: { paddingHorizontal: 14, paddingVertical: 10 },
})
