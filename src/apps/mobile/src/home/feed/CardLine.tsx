import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { useTheme } from '../../theme/useTheme'

interface CardLineProps {
  href: string
  /** In place of opening `href`. */
  onPress?: () => void
  label?: string
  first?: boolean
  children: ReactNode
}

/** A line of a timeline card that leads somewhere. */
export function CardLine({ href, onPress, label, first = false, children }: CardLineProps) {
  const theme = useTheme()
  return (
    <Press
      aria-label={label}
      // Not `push`: conversations have a stack of their own, in which a double tap would open one twice.
      onPress={onPress ?? (() => router.navigate(href))}
      style={(state) => [
        styles.line,
        !first && { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: theme.hairline },
        (state.pressed || state.hovered) && { backgroundColor: pressFill(theme, state, theme.surfaceStrong) },
      ]}
    >
      {children}
    </Press>
  )
}

const styles = StyleSheet.create({
  line: {
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 9,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    outlineOffset: -2,
  },
})
