/*
 * Draws the small rounded buttons of the note screens and the wrapping row that holds them. An
 * `Action` keeps no state: the caller says whether it is selected or disabled, and the styles are
 * layered so that later ones override the basic look.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'

interface ActionProps {
  label: string
  onPress: () => void
  disabled?: boolean
  /** For one of several choices; the chosen one is ticked. */
  selected?: boolean
  /** Shares the width of its row with the others. */
  fills?: boolean
}

/** A light button as wide as its words, which may take several lines. */
export function Action({ label, onPress, disabled, selected, fills }: ActionProps) {
  // The order of the style list matters: `fills` comes after `action`, so its side padding of 2
  // replaces 13 and leaves more room for the words.
  const theme = useTheme()
  return (
    <Press
      shrinks
      disabled={disabled}
      selected={selected}
      onPress={onPress}
      hitSlop={{ top: 4, bottom: 4 }}
      style={(state) => [
        styles.action,
        selected
          ? { backgroundColor: alpha(theme.accent, 0.18), borderColor: alpha(theme.accent, 0.55) }
          : { backgroundColor: pressFill(theme, state), borderColor: theme.border },
        fills && styles.fills,
        disabled && styles.disabled,
      ]}
    >
      <Txt font="medium" size={13.5} line={19} color={selected ? 'accentText' : 'ink1'}>
        {selected ? `✓ ${label}` : label}
      </Txt>
    </Press>
  )
}

export const Actions = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>

/**
 * With the hit slop of 4 above and below, the least height of 38 answers to touches over 46.
 */
const styles = StyleSheet.create({
  action: {
    maxWidth: '100%',
    minHeight: 38,
    paddingHorizontal: 13,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 19,
    justifyContent: 'center',
  },
  fills: { flexGrow: 1, paddingHorizontal: 2, alignItems: 'center' },
  disabled: { opacity: 0.5 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
