/*
 * Provides the head of a card that folds: a line with icon, name, tags and chevron, and a small
 * line of details below, all inside one pressable area. CardHeader composes CardName and CardMeta,
 * which are exported too and need no press handler. Nothing here remembers whether the card is
 * open.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { Txt } from '../Txt'

interface CardHeaderProps {
  icon: string
  name: string
  /** What the machine is, in a small line below. */
  meta: string
  /**
   * Owned by the parent: a press only calls `onPress`, and the chevron turns once this value comes
   * back changed.
   */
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
      <Txt numberOfLines={1} fixed font="semibold" size={15.5} style={styles.name}>
        {children}
      </Txt>
    </View>
  )
}

/** The small line below the name. */
export function CardMeta({ children }: { children: string }) {
  return (
    <Txt fixed font="mono" size={11} line={16} color="ink3" style={styles.meta}>
      {children}
    </Txt>
  )
}

/** The head of a card that opens and closes. */
export function CardHeader({ icon, name, meta, expanded, onPress, children }: CardHeaderProps) {
  // The chevron is one glyph turned by 90 degrees either way, so open and closed need no second
  // icon.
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

/**
 * `title` grows to take the free width, which pushes the tags and the chevron to the right end;
 * `name` shrinks, so a long one is cut instead of crowding them out.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  title: { flexGrow: 1, flexShrink: 1, minHeight: 28, flexDirection: 'row', alignItems: 'center', gap: 9 },
  pressed: { opacity: 0.7 },
  meta: { marginTop: 5 },
  name: { flexShrink: 1, letterSpacing: -0.1 },
})
