/*
 * Draws the app's labelled button in three variants, with an optional icon and a loading state.
 * The tone and the theme give one base colour, from which the frame, the gradient and the ink of a
 * primary button are derived. Press takes the touches and reports hover back to the style
 * function. It also refuses presses while the button is disabled or loading, so the code here only
 * has to show those states.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type Theme, useTheme } from '../theme/useTheme'
import { alpha, darken, inkOn, lighten } from './colour'
import { Icon } from './Icon'
import { Press, type PressState } from './Press'
import { VGradient } from './pictures/VGradient'
import { Spinner } from './Spinner'
import { Txt } from './Txt'

export type ButtonTone = 'pos' | 'neg' | 'cyber' | 'warn'

interface ButtonProps {
  label: string
  onPress?: () => void
  variant?: 'block' | 'primary' | 'ghost'
  /** The colour of a primary button; the others look the same whatever their tone. */
  tone?: ButtonTone | null
  icon?: string
  disabled?: boolean
  loading?: boolean
  /** Stands beside the spinner, which is alone unless this is given. */
  loadingLabel?: string
  /** Shows a long label whole, on as many lines as it takes. */
  wraps?: boolean
  style?: StyleProp<ViewStyle>
}

/**
 * The tone names double as keys of the theme, so a new tone needs a theme colour of the same name
 * and a case here. Null and undefined fall to the theme's primary colour.
 */
function baseColour(theme: Theme, tone: ButtonProps['tone']): string {
  switch (tone) {
    case 'pos':
    case 'neg':
    case 'cyber':
    case 'warn':
      return theme[tone]
    default:
      return theme.primary
  }
}

/**
 * Press reports no hover while the button is disabled or loading, so such a button keeps its
 * resting frame.
 */
function frameOf(
  theme: Theme,
  variant: ButtonProps['variant'],
  base: string,
  { hovered }: PressState,
): ViewStyle {
  switch (variant) {
    case 'primary':
      // The shadow and the border come from the base colour, so a toned button casts a shadow of
      // its own tone.
      return {
        alignSelf: 'flex-start',
        backgroundColor: base,
        borderWidth: 1,
        borderColor: darken(base, 0.26),
        boxShadow: `0px 8px 22px ${alpha(base, 0.45)}`,
      }
    case 'ghost':
      return { alignSelf: 'flex-start', backgroundColor: hovered ? alpha(theme.ink, 0.06) : undefined }
    // Takes in both 'block' and an undefined variant. The base colour is not used, which is why a
    // tone has no effect here.
    default:
      return {
        alignSelf: 'stretch',
        backgroundColor: theme.surface,
        borderWidth: 1,
        borderColor: hovered ? theme.borderStrong : theme.border,
        boxShadow: `0px 1px 1.5px ${alpha(theme.ink, 0.06)}`,
      }
  }
}

/**
 * On a primary button the ink is worked out from the base, since a tone can be light or dark; the
 * other variants use fixed theme inks.
 */
function inkOf(theme: Theme, variant: ButtonProps['variant'], base: string): string {
  if (variant === 'primary') return inkOn(base)
  return variant === 'ghost' ? theme.ink2 : theme.ink
}

export function Button({
  label,
  onPress,
  variant = 'block',
  tone,
  icon,
  disabled = false,
  loading = false,
  loadingLabel,
  wraps = false,
  style,
}: ButtonProps) {
  const theme = useTheme()
  const base = baseColour(theme, tone)
  const ink = inkOf(theme, variant, base)
  // Undefined while loading without a `loadingLabel`: the spinner then stands alone and the
  // aria-label falls back to `label`. With label "Save" and loadingLabel "Saving…", both the text
  // and the spoken name become "Saving…".
  const shown = loading ? loadingLabel : label
  // The order of the styles matters: the caller's `style` overrides the frame, but `tall` comes
  // last, so a wrapping button grows with its text even if the caller sets a height. The gradient
  // is the first child, so that the icon and the label are painted over it.
  return (
    <Press
      shrinks
      aria-label={shown ?? label}
      disabled={disabled}
      busy={loading}
      onPress={onPress}
      style={(state) => [
        styles.frame,
        { borderRadius: theme.radii[14] },
        frameOf(theme, variant, base, state),
        disabled && styles.disabled,
        style,
        wraps && styles.tall,
      ]}
    >
      {variant === 'primary' && (
        <>
          <VGradient from={lighten(base, 0.13)} to={darken(base, 0.04)} radius={theme.radii[14]} />
          <View style={styles.highlight} />
        </>
      )}
      {loading ? <Spinner color={ink} /> : icon != null && <Icon name={icon} size={18} color={ink} />}
      {shown !== undefined && (
        <Txt
          numberOfLines={wraps ? undefined : 1}
          align={wraps ? 'center' : undefined}
          fixed
          font={variant === 'ghost' ? 'medium' : 'semibold'}
          size={15.5}
          color={ink}
          style={styles.label}
        >
          {shown}
        </Txt>
      )}
    </Press>
  )
}

/**
 * The hidden overflow keeps the highlight line inside the rounded corners. `tall` has to undo the
 * fixed height of `frame`, or a second line of text would be cut off.
 */
const styles = StyleSheet.create({
  frame: {
    height: 50,
    paddingHorizontal: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 9,
    overflow: 'hidden',
  },
  tall: { height: 'auto', minHeight: 46, paddingVertical: 12 },
  disabled: { opacity: 0.5 },
  highlight: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    height: StyleSheet.hairlineWidth,
    backgroundColor: 'rgba(255, 255, 255, 0.45)',
    pointerEvents: 'none',
  },
  label: { flexShrink: 1, letterSpacing: -0.08 },
})
