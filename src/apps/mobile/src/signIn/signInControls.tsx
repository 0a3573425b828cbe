/*
 * Draws the buttons, the list choice and the error message of the sign-in form. The pressable
 * pieces keep no state: the caller passes the words, the handler and whether a press is allowed,
 * and `Press` carries them out. Colours come from the theme and are lightened, darkened or thinned
 * here, so a new theme colour reaches fills, edges and text together. `styles` holds the fixed
 * measures, and parts that depend on the theme or on being disabled are laid over it in style
 * arrays.
 */
import { StyleSheet, View } from 'react-native'
import { alpha, darken, lighten } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Appear } from '../controls/motion/Appear'
import { Press } from '../controls/Press'
import { VGradient } from '../controls/pictures/VGradient'
import { pressFill } from '../controls/pressFill'
import { Spinner } from '../controls/Spinner'
import { Hint, Txt } from '../controls/Txt'
import { type Theme, useTheme } from '../theme/useTheme'

/**
 * `label` is both the visible text and the accessible name, so a button keeps its name while a
 * spinner stands in for the text.
 */
interface ActionProps {
  label: string
  onPress: () => void
  disabled?: boolean
}

/** The one button that goes on from here. */
export function GoButton({ label, onPress, disabled, busy }: ActionProps & { busy: boolean }) {
  const { primary, radii } = useTheme()
  // Derived from the fill rather than taken from the theme's inks, so that words, spinner and
  // chevron stay dark against whatever `primary` is.
  const ink = darken(primary, 0.64)
  // While busy, the spinner takes the place of both words and chevron, and the button keeps its
  // full strength even if disabled; the shadow goes whenever it is disabled. The gradient comes
  // first because later children are painted over it.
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
        <Txt
          numberOfLines={2}
          fixed
          font="semibold"
          size={15.5}
          line={20}
          align="center"
          color={ink}
          style={styles.goText}
        >
          {label}
        </Txt>
      )}
      {!busy && <Icon name="chevron" size={14} color={ink} />}
    </Press>
  )
}

/** A secondary choice, drawn as a line of text; `faint` for what is rarely needed. */
export function QuietButton({ label, onPress, disabled, faint }: ActionProps & { faint?: boolean }) {
  // The minimum height of 36 and a slop of 4 above and below make a touch height of 44. A faint
  // and a disabled button share the same ink, so the halved opacity is what tells them apart.
  return (
    <Press aria-label={label} disabled={disabled} hitSlop={4} onPress={onPress} style={styles.quiet}>
      <Txt
        font="medium"
        color={faint || disabled ? 'ink2' : 'accentText'}
        align="center"
        style={disabled && styles.dimmed}
      >
        {label}
      </Txt>
    </Press>
  )
}

/** One choice of several: a tile or nothing before the name, and a chevron after it. */
export function ChoiceRow({ label, onPress, disabled, tile }: ActionProps & { tile?: string }) {
  const theme = useTheme()
  // The style is a function because the fill follows the press state. An empty `tile` still draws
  // its square, since just `undefined` leaves it out. The name takes the remaining width, which
  // keeps the chevron at the far edge.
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
          <Txt fixed font="bold" color="accentText" size={15}>
            {tile}
          </Txt>
        </View>
      )}
      <Txt numberOfLines={1} font="medium" size={15} style={{ flex: 1 }}>
        {label}
      </Txt>
      <Icon name="chevron" size={14} color={theme.ink3} />
    </Press>
  )
}

/** The colour of a warning in words; on a light ground the tone itself is too pale to read. */
export const warningInk = ({ neg, scheme }: Theme): string => (scheme === 'light' ? darken(neg, 0.25) : neg)

/** An error message, which a screen reader announces. */
export function Problem({ children }: { children: string }) {
  const theme = useTheme()
  const { neg, radii } = theme
  // The text is the key, so a different message mounts a new `Appear` and a new alert, while the
  // same message again leaves the old one in place. `collapsable={false}` keeps a native view for
  // the alert role to sit on.
  return (
    <Appear key={children}>
      <View
        role="alert"
        aria-live="assertive"
        collapsable={false}
        style={[styles.problem, { backgroundColor: alpha(neg, 0.1), borderRadius: radii[10] }]}
      >
        <Hint font="medium" color={warningInk(theme)}>
          {children}
        </Hint>
      </View>
    </Appear>
  )
}

/**
 * `go` has a fixed height, which its label's two lines of 20 fit into; `row` has a minimum and may
 * grow.
 */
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
  goText: { flexShrink: 1 },
  dimmed: { opacity: 0.5 },
  quiet: {
    alignSelf: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: 10,
    justifyContent: 'center',
  },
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
  problem: { paddingHorizontal: 14, paddingVertical: 10 },
})
