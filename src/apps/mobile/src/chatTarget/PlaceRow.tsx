/*
 * Draws one place as a radio entry with its icon, title, a note on its state and a round mark that
 * is filled when the place is selected. Pressing the entry hands the choice to the caller; a
 * machine that can be woken gets a second pressable, laid over room that the entry leaves free for
 * it. The two are siblings in one frame and line up only through the sizes they share. No state is
 * kept here: selection, trouble and waking all arrive as props.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '../controls/Icon'
import { Pill } from '../controls/Pill'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Caption, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { choiceFill } from './choices'
import type { PlaceOption } from './placeOptions'
import { useWhereWords } from './whereWords'

const ICONS = { auto: 'ai', node: 'compute', phone: 'generic', cloud: 'integ' } as const

interface PlaceRowProps {
  place: PlaceOption
  title: string
  onPress(): void
  onWake?: (nodeId: string) => void
  /**
   * While true, the wake button is disabled and changes its word, but it stays in place, so the
   * row does not shift.
   */
  isWaking: boolean
}

export function PlaceRow({ place, title, onPress, onWake, isWaking }: PlaceRowProps) {
  const theme = useTheme()
  const { w, why } = useWhereWords()
  const { kind, key, nodeId, presence, reason, selected, available, canWake, isRevoked } = place
  // A reason outranks the plain state. Without one, a machine shows its presence, or 'online' when
  // none is given, and another kind uses a word key built from its name: 'phone' looks up
  // 'phoneNote'. A new kind therefore needs such a word too. For a revoked machine the caption
  // replaces this note.
  const note = reason ? why(reason) : w(kind === 'node' ? (presence ?? 'online') : `${kind}Note`)
  // Null unless the place can be woken, has an id and the caller handles waking. The one value
  // decides both the button and the room kept for it, so neither appears alone. That room takes
  // the place of the presence pill.
  const wake = canWake && nodeId && onWake ? () => onWake(nodeId) : null
  // Dims the icon and the texts only. The entry stays pressable, so a place that is not available
  // can still be chosen.
  const faint = !available && styles.faint
  return (
    <View style={styles.frame}>
      <Press
        role="radio"
        aria-checked={selected}
        onPress={onPress}
        testID={`where-place-${key}`}
        style={(state) => [
          styles.row,
          {
            borderRadius: theme.radii.md,
            backgroundColor: choiceFill(theme, state, selected),
          },
        ]}
      >
        <View style={faint}>
          <Icon name={ICONS[kind]} size={20} color={selected ? theme.accentText : theme.ink2} />
        </View>
        <View style={[styles.texts, faint]}>
          <Txt numberOfLines={1} font="semibold" size={15}>
            {title}
          </Txt>
          <Caption numberOfLines={2} color={available ? 'ink2' : 'ink'} line={16}>
            {isRevoked ? w('revoked') : note}
          </Caption>
        </View>
        {wake ? (
          <View style={styles.wakeRoom} />
        ) : presence && reason !== 'node_not_approved' ? (
          <Pill
            label={w(presence)}
            tone={presence === 'online' ? 'pos' : 'neutral'}
            style={styles.presence}
            textStyle={styles.presenceText}
          />
        ) : null}
        <View style={[styles.mark, { borderColor: selected ? theme.accentText : theme.borderStrong }]}>
          {selected && <View style={[styles.markDot, { backgroundColor: theme.accentText }]} />}
        </View>
      </Press>
      {/* Laid over the entry, not put into it: a screen reader does not reach a control inside another. */}
      {wake && (
        <Press
          disabled={isWaking}
          onPress={wake}
          hitSlop={8}
          testID={`where-wake-${nodeId}`}
          style={(state) => [
            styles.wake,
            { borderColor: theme.border, backgroundColor: pressFill(theme, state, theme.surfaceStrong) },
          ]}
        >
          <Txt fixed numberOfLines={1} font="semibold" size={12} color={isWaking ? 'ink3' : 'accentText'}>
            {w(isWaking ? 'waking' : 'wake')}
          </Txt>
        </Press>
      )}
    </View>
  )
}

/**
 * Shared by the row and the wake button. Counted from the right edge, the row has 12 padding, the
 * 18 wide mark and a 12 gap, so the free room begins at 42, which is MARK + 2 * GAP. Changing the
 * row's padding or gap by itself would slide the button off its room.
 */
const [GAP, MARK, WAKE_WIDTH] = [12, 18, 84]

/**
 * The wake button is absolute and sets no top, so the frame's justifyContent is what centres it on
 * a row of any height.
 */
const styles = StyleSheet.create({
  frame: { justifyContent: 'center' },
  row: {
    minHeight: 60,
    paddingHorizontal: GAP,
    paddingVertical: 9,
    flexDirection: 'row',
    alignItems: 'center',
    gap: GAP,
  },
  texts: { flex: 1, gap: 2 },
  faint: { opacity: 0.5 },
  presence: { height: 24, paddingHorizontal: 9, alignSelf: 'center', boxShadow: [] },
  presenceText: { fontSize: 11 },
  mark: {
    width: MARK,
    height: MARK,
    borderRadius: MARK / 2,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  markDot: { width: 9, height: 9, borderRadius: 4.5 },
  wakeRoom: { width: WAKE_WIDTH },
  wake: {
    position: 'absolute',
    right: MARK + 2 * GAP,
    width: WAKE_WIDTH,
    height: 30,
    borderRadius: 15,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
