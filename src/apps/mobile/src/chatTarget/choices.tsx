/*
 * Supplies the shared look and roles for lists in which one entry is chosen: a titled section, a
 * card that acts as the radio group, a row for a model and the fill colour of a row. Rows of
 * another shape, such as PlaceRow, sit in the same card and take their colour from choiceFill.
 * Selection is passed in by the caller; the card does not check that just one entry is marked.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Press, type PressState } from '../controls/Press'
import { Caption, Txt } from '../controls/Txt'
import { type Theme, useTheme } from '../theme/useTheme'

/** The colour of an entry, laid over that of its card. */
export function choiceFill(theme: Theme, { pressed, hovered }: PressState, selected: boolean): string {
  // Pressed outranks hovered. The touch adds to the tint of a selected entry, so selected and
  // pressed gives 0.12 + 0.09 = 0.21 of the accent. An unselected entry at rest has 0, which lets
  // the card show through.
  const touch = pressed ? 0.09 : hovered ? 0.04 : 0
  return selected ? alpha(theme.accent, 0.12 + touch) : alpha(theme.ink, touch)
}

/**
 * The style puts the title in capitals, so callers pass it in normal case.
 */
export function ModelSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <Caption role="heading" font="mono" size={11} style={styles.caption}>
        {title}
      </Caption>
      {children}
    </View>
  )
}

/** A card of entries of which one is chosen. */
export function ChoiceCard({ name, children }: { name: string; children: ReactNode }) {
  const { surface, hairline, radii } = useTheme()
  return (
    <View
      role="radiogroup"
      aria-label={name}
      style={[styles.card, { backgroundColor: surface, borderColor: hairline, borderRadius: radii.lg }]}
    >
      {children}
    </View>
  )
}

interface ModelRowProps {
  label: string
  /**
   * When it is missing or empty, no second line is drawn.
   */
  note?: string
  selected: boolean
  /**
   * Dims the row and stops presses, unlike PlaceRow, which stays pressable. A disabled row can
   * still be selected and then keeps its check mark.
   */
  disabled?: boolean
  onPress(): void
  testID?: string
}

export function ModelRow({ label, note, selected, disabled = false, onPress, testID }: ModelRowProps) {
  const theme = useTheme()
  return (
    <Press
      role="radio"
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={(state) => [
        styles.row,
        disabled && styles.faint,
        {
          borderRadius: theme.radii.md,
          backgroundColor: choiceFill(theme, state, selected),
        },
      ]}
    >
      <View style={styles.texts}>
        <Txt numberOfLines={1} font={selected ? 'semibold' : 'medium'} size={14.5}>
          {label}
        </Txt>
        {note ? (
          <Caption numberOfLines={1} color="ink2">
            {note}
          </Caption>
        ) : null}
      </View>
      {selected && <Icon name="check" color={theme.accentText} strokeWidth={2} />}
    </Press>
  )
}

const styles = StyleSheet.create({
  section: { gap: 10 },
  caption: { paddingHorizontal: 4, textTransform: 'uppercase', letterSpacing: 1 },
  card: { padding: 4, gap: 2, borderWidth: 1 },
  row: {
    minHeight: 52,
    paddingHorizontal: 12,
    paddingVertical: 7,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
  texts: { flex: 1, gap: 1 },
  faint: { opacity: 0.5 },
})
