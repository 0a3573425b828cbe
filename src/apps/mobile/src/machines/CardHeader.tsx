/*
 * Draws the pressable head of a card: icon, name, tags and chevron in one row, with a small line
 * below. It holds no state of its own: the parent owns `expanded` and changes it in `onPress`, and
 * both the chevron and the accessible state follow that value.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { FixedText } from '../controls/FixedText'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { useTheme } from '../theme/useTheme'

interface CardHeaderProps {
  icon: string
  name: string
  /** What the machine is, in a small line below. */
  meta: string
  expanded: boolean
  onPress: () => void
  /** Tags before the chevron. */
  children: ReactNode
}

/** The head of a card that opens and closes. */
export function CardHeader({ icon, name, meta, expanded, onPress, children }: CardHeaderProps) {
  const theme = useTheme()
  // One chevron icon serves both states, turned by 90 degrees when closed and by -90 when open.
  return (
    <Press
      aria-expanded={expanded}
      onPress={onPress}
      hitSlop={8}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <View style={styles.line}>
        <Icon name={icon} size={18} color={theme.ink2} />
        <FixedText
          numberOfLines={1}
          style={[styles.name, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
        >
          {name}
        </FixedText>
        {children}
        <View style={{ transform: [{ rotate: expanded ? '-90deg' : '90deg' }] }}>
          <Icon name="chevron" size={14} color={theme.ink3} />
        </View>
      </View>
      <FixedText style={[styles.meta, { color: theme.ink3, fontFamily: theme.type.family.mono }]}>
        {meta}
      </FixedText>
    </Press>
  )
}

/**
 * `flex: 1` with `minWidth: 0` lets a long name shrink and be cut to its one line, instead of
 * pushing the tags and the chevron out of the row.
 */
const styles = StyleSheet.create({
  line: { minHeight: 28, flexDirection: 'row', alignItems: 'center', gap: 9 },
  pressed: { opacity: 0.7 },
  meta: { fontSize: 11, lineHeight: 16, marginTop: 5 },
  name: { flex: 1, minWidth: 0, fontSize: 15.5, letterSpacing: -0.1 },
})
