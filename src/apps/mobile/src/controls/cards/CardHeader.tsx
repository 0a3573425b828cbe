import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { FixedText } from '../FixedText'
import { Icon } from '../Icon'
import { Press } from '../Press'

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

/** What a card is about, in one line. */
export function CardName({ icon, children }: { icon: string; children: string }) {
  const theme = useTheme()
  return (
    <View style={styles.title}>
      <Icon name={icon} size={18} color={theme.ink2} />
      <FixedText
        numberOfLines={1}
        style={[styles.name, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
      >
        {children}
      </FixedText>
    </View>
  )
}

/** The small line below the name. */
export function CardMeta({ children }: { children: string }) {
  const theme = useTheme()
  return (
    <FixedText style={[styles.meta, { color: theme.ink3, fontFamily: theme.type.family.mono }]}>
      {children}
    </FixedText>
  )
}

/** The head of a card that opens and closes. */
export function CardHeader({ icon, name, meta, expanded, onPress, children }: CardHeaderProps) {
  const theme = useTheme()
  return (
    <Press
      aria-expanded={expanded}
      onPress={onPress}
      hitSlop={8}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <View style={styles.line}>
        <CardName icon={icon}>{name}</CardName>
        {children}
        <View style={{ transform: [{ rotate: expanded ? '-90deg' : '90deg' }] }}>
          <Icon name="chevron" size={14} color={theme.ink3} />
        </View>
      </View>
      <CardMeta>{meta}</CardMeta>
    </Press>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  title: { flexGrow: 1, flexShrink: 1, minHeight: 28, flexDirection: 'row', alignItems: 'center', gap: 9 },
  pressed: { opacity: 0.7 },
  meta: { fontSize: 11, lineHeight: 16, marginTop: 5 },
  name: { flexShrink: 1, fontSize: 15.5, letterSpacing: -0.1 },
})
