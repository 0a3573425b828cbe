/*
 * Draws a row of segments and hands the value of a pressed one to `onChange`. It holds no choice
 * of its own: the parent keeps `value`, and a press shows as chosen only once the parent passes
 * the new value back.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Press } from '../Press'
import { Txt } from '../Txt'

interface SegProps<Value extends string | number> {
  /**
   * Values must differ within a row: they serve as React keys, and two equal ones would both be
   * drawn as chosen.
   */
  options: readonly { value: Value; label: string }[]
  /**
   * With null or undefined no segment is chosen, since no option can have such a value.
   */
  value: Value | null | undefined
  /**
   * Called for a press on the chosen segment as well.
   */
  onChange: (value: Value) => void
  /** For labels of very different lengths: a longer one gets more room. */
  fit?: boolean
  /** The segments switch what is shown below them, and are announced as tabs. */
  tabs?: boolean
  /**
   * Applied last, so it can override the track's own colours and spacing.
   */
  style?: StyleProp<ViewStyle>
}

/** A row of segments, one of them chosen. */
export function Seg<Value extends string | number>({
  options,
  value,
  onChange,
  fit,
  tabs,
  style,
}: SegProps<Value>) {
  const theme = useTheme()
  return (
    <View
      role={tabs ? 'tablist' : undefined}
      style={[
        styles.track,
        { backgroundColor: theme.bg2, borderColor: theme.hairline, borderRadius: theme.radii[10] + 2 },
        style,
      ]}
    >
      {options.map((option) => {
        const selected = option.value === value
        return (
          <Press
            key={option.value}
            role={tabs ? 'tab' : 'button'}
            selected={selected}
            onPress={() => onChange(option.value)}
            hitSlop={{ top: 6, bottom: 6 }}
            style={({ pressed, hovered }) => [
              styles.segment,
              fit ? styles.fitting : styles.equal,
              selected && [
                styles.selected,
                { backgroundColor: theme.surfaceStrong, borderColor: theme.border },
              ],
              !selected &&
                (pressed || hovered) && { backgroundColor: alpha(theme.ink, pressed ? 0.1 : 0.05) },
            ]}
          >
            <Txt
              numberOfLines={1}
              fixed
              font="medium"
              size={13}
              color={selected ? 'ink' : 'ink2'}
              style={styles.label}
            >
              {option.label}
            </Txt>
          </Press>
        )
      })}
    </View>
  )
}

/**
 * `equal` ignores the length of the labels, while `fitting` starts from each label's width and
 * shares out what is left. Both can shrink, and a label that is too long is cut to its one line.
 * The transparent border keeps a segment's size the same when it is chosen and the border gets a
 * colour.
 */
const styles = StyleSheet.create({
  track: { flexDirection: 'row', gap: 3, padding: 3, borderWidth: 1 },
  equal: { flex: 1 },
  fitting: { flexGrow: 1, flexShrink: 1 },
  segment: {
    minWidth: 0,
    height: 34,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: 'transparent',
    paddingHorizontal: 3,
    alignItems: 'center',
    justifyContent: 'center',
  },
  selected: { boxShadow: '0px 1px 3px rgba(0, 0, 0, 0.14)', elevation: 2 },
  label: { maxWidth: '100%' },
})
