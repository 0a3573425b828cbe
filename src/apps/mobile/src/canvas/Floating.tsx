/*
 * Gives controls that lie over a canvas a common look, and builds a round button and a labelled
 * back pill on it. The look is a plain function of the theme, so panels that are not buttons can
 * use it too.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { flatten } from '../theme/flatten'
import { type Theme, useTheme } from '../theme/useTheme'

/** The look of what floats over a plane: opaque, so that no card shines through its words. */
export const floating = (theme: Theme) => ({
  backgroundColor: flatten(theme.surfaceStrong, theme.canvas),
  borderColor: theme.border,
  borderWidth: 1,
  boxShadow: '0px 4px 14px -4px rgba(0, 0, 0, 0.4)',
})

interface FloatingButtonProps {
  /** What a screen reader calls it. */
  name: string
  onPress(): void
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/**
 * The order of styles matters: the press fill must follow the look to replace its background, and
 * the caller's style comes last so that it can change the shape. The fill is given the opaque
 * background to start from.
 */
export function FloatingButton({ name, onPress, style, children }: FloatingButtonProps) {
  const theme = useTheme()
  const look = floating(theme)
  return (
    <Press
      aria-label={name}
      hitSlop={4}
      onPress={onPress}
      style={(state) => [
        styles.button,
        look,
        { backgroundColor: pressFill(theme, state, look.backgroundColor) },
        style,
      ]}
    >
      {children}
    </Press>
  )
}

/**
 * The name is for the screen reader and the label is what is seen. A long label shrinks and is cut
 * to one line.
 */
export function BackPill({
  label,
  children,
  ...button
}: Pick<FloatingButtonProps, 'name' | 'onPress'> & { label: string; children?: ReactNode }) {
  return (
    <FloatingButton {...button} style={styles.back}>
      <Icon name="chevron" size={14} style={styles.mirrored} />
      <Txt numberOfLines={1} fixed font="semibold" size={13.5} style={styles.label}>
        {label}
      </Txt>
      {children}
    </FloatingButton>
  )
}

/**
 * Height, least width and twice the radius are all 40, so a button with a lone icon is a circle.
 * With the hit slop of 4 on each side it takes touches over 48 points.
 */
const styles = StyleSheet.create({
  button: {
    height: 40,
    minWidth: 40,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
  },
  back: { flexShrink: 1, paddingLeft: 11, paddingRight: 15 },
  mirrored: { transform: [{ scaleX: -1 }] },
  label: { flexShrink: 1 },
})
