/*
 * Shows the capacity of the selected machine as a bordered chip and opens the limits route on a
 * press. The hook supplies the reading, the groups, the pin and the clock; `capacityChip` turns
 * them into words, a percent and an attention flag, which also decide the colours.
 */
import { LOW_PERCENT } from '@corvane/core/quota/pools'
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { capacityChip } from './sections'
import { useCapacity } from './useCapacity'

/** What the AI accounts have left, in one line that opens the limits. */
export function CapacityButton() {
  const theme = useTheme()
  const { data, groups, pinnedKey, now } = useCapacity()
  const { text, percent, attention } = capacityChip(data, groups, pinnedKey, now)
  // A null percent means that no window is live. It has to be ruled out first, because null would
  // compare as 0 and turn the chip to its warning colour.
  const warns = attention || (percent !== null && percent <= LOW_PERCENT)
  return (
    <Press
      aria-label={`AI limits, ${text}`}
      onPress={() => router.push('/limits')}
      style={({ pressed }) => [
        styles.chip,
        { borderColor: warns ? theme.warn : theme.border, opacity: pressed ? 0.7 : 1 },
      ]}
    >
      <Txt numberOfLines={1} font="mono" size={11} color={warns ? 'warn' : 'accentText'}>
        {text}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  chip: {
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
