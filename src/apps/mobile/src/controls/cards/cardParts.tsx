import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Button } from '../Button'
import { alpha, type Tone, toneColor } from '../colour'
import { Pill } from '../Pill'
import { Txt } from '../Txt'

// The small pieces that cards are made of.

type NoteTone = 'neutral' | 'pos' | 'warn' | 'neg'

interface NoteProps {
  tone?: NoteTone
  /** Says that something failed: a screen reader breaks off for it. */
  alert?: boolean
  children: ReactNode
}

/** A tinted box around a text that the person should not miss. */
export function Note({ tone = 'neutral', alert, children }: NoteProps) {
  const theme = useTheme()
  const color = tone === 'neutral' ? theme.ink3 : toneColor(theme, tone)
  return (
    <View
      role={alert ? 'alert' : undefined}
      aria-live={alert ? 'assertive' : 'polite'}
      collapsable={false}
      style={[styles.note, { backgroundColor: alpha(color, 0.1), borderColor: alpha(color, 0.32) }]}
    >
      <Txt size={13} line={19} color="ink1">
        {children}
      </Txt>
    </View>
  )
}

interface CardProps {
  accent?: boolean
  /** Tells a screen reader whose buttons these are, where several cards have the same ones. */
  name?: string
  /** A border colour of its own. */
  edge?: string
  testID?: string
  children: ReactNode
}

export function Card({ accent = false, name, edge, testID, children }: CardProps) {
  const theme = useTheme()
  return (
    <View
      testID={testID}
      role={name ? 'group' : undefined}
      aria-label={name}
      style={[
        styles.card,
        {
          backgroundColor: theme.surface,
          borderColor: edge ?? (accent ? alpha(theme.accent, 0.6) : theme.border),
        },
      ]}
    >
      {children}
    </View>
  )
}

/** A text to be taken elsewhere: it can be selected by hand. */
export function Copyable({ children }: { children: string }) {
  const theme = useTheme()
  return (
    <View style={[styles.copyable, { backgroundColor: theme.bg2, borderColor: theme.border }]}>
      <Txt selectable font="mono" size={12} line={18}>
        {children}
      </Txt>
    </View>
  )
}

/** The name of a group, in capitals. */
export function GroupName({ children }: { children: string }) {
  return (
    <Txt role="heading" aria-level={2} font="monoMedium" size={11} color="ink3" style={styles.caption}>
      {children}
    </Txt>
  )
}

/** A button that does not call for attention; it lines up with the texts of its card. */
export const QuietButton = (props: Omit<ComponentProps<typeof Button>, 'variant' | 'style'>) => (
  <Button {...props} variant="ghost" style={styles.quiet} />
)

/** For two buttons in a line: of equal width, or one below the other where a label needs more. */
export const pairStyles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { flexGrow: 1, minWidth: '48%', paddingHorizontal: 6 },
})

export function Tag({ label, tone, icon }: { label: string; tone: Tone; icon?: string }) {
  return <Pill label={label} tone={tone} icon={icon} style={styles.tag} textStyle={styles.tagText} />
}

const styles = StyleSheet.create({
  note: { borderWidth: 1, borderRadius: 12, paddingVertical: 10, paddingHorizontal: 12 },
  card: { borderWidth: 1, borderRadius: 18, padding: 16, gap: 12 },
  copyable: { borderWidth: 1, borderRadius: 12, paddingVertical: 10, paddingHorizontal: 12 },
  caption: { letterSpacing: 0.9, textTransform: 'uppercase' },
  quiet: { height: 40, paddingHorizontal: 10, marginHorizontal: -10, marginVertical: -4 },
  tag: { height: 26, paddingHorizontal: 10, alignSelf: 'center', boxShadow: 'none' },
  tagText: { fontSize: 11.5 },
})
