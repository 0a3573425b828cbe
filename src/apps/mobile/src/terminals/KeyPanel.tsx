/*
 * Draws a row of terminal keys, and a button that inserts a draft if there is one. It keeps no
 * state and writes to no terminal itself: each press goes to the parent, which decides where the
 * text ends up. One mouse handler on the outer view serves all the buttons, since their events
 * bubble up to it.
 */
import { StyleSheet, View, type ViewProps } from 'react-native'
import { alpha } from '../controls/colour'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'

/** Keys that a phone's keyboard lacks. Their labels are the same in every language. */
const KEYS = [
  ['Esc', '\x1b'],
  ['Tab', '\t'],
  ['↑', '\x1b[A'],
  ['↓', '\x1b[B'],
  ['^C', '\x03'],
  ['Enter', '\r'],
] as const

// A browser moves the focus to what is pressed, and the on-screen keyboard would go with it.
const keepFocus = { onMouseDown: (event: { preventDefault(): void }) => event.preventDefault() } as ViewProps

interface KeyPanelProps {
  /**
   * Gets the characters a terminal expects, not the label: "↑" hands over an escape followed by
   * "[A".
   */
  onKey: (text: string) => void
  /** Types the draft that the terminal was opened with. */
  onInsert: (() => void) | null
}

/**
 * `onInsert` is null when there is nothing to insert, and its button is then left out.
 */
export function KeyPanel({ onKey, onInsert }: KeyPanelProps) {
  const t = useT()
  const theme = useTheme()
  return (
    <View {...keepFocus} style={[styles.panel, { backgroundColor: theme.bg2, borderColor: theme.hairline }]}>
      {KEYS.map(([label, text]) => (
        <Press
          key={label}
          shrinks
          aria-label={label}
          onPress={() => onKey(text)}
          style={(state) => [
            styles.key,
            { backgroundColor: pressFill(theme, state), borderColor: theme.border },
          ]}
        >
          <Txt fixed font="monoMedium" size={13}>
            {label}
          </Txt>
        </Press>
      ))}
      {onInsert && (
        <Press
          shrinks
          aria-label={t('term.insert')}
          accessibilityHint={t('term.insertHint')}
          onPress={onInsert}
          style={({ pressed, hovered }) => [
            styles.key,
            {
              backgroundColor: alpha(theme.accent, pressed ? 0.3 : hovered ? 0.22 : 0.16),
              borderColor: alpha(theme.accent, 0.5),
            },
          ]}
        >
          <Txt fixed font="semibold" size={13} color="accentText">
            {t('term.insert')}
          </Txt>
        </Press>
      )}
    </View>
  )
}

/**
 * Keys grow to fill their row and wrap when it is full. Six keys of the least width take 240,
 * their five gaps 30 and the padding 20, so one row needs a width of at least 290.
 */
const styles = StyleSheet.create({
  panel: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 6,
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  key: {
    flexGrow: 1,
    minWidth: 40,
    maxWidth: 140,
    height: 42,
    paddingHorizontal: 8,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 10,
  },
})
