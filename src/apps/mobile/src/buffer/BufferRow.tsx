/*
 * Draws one buffer entry as a card with its text, a caption and, where the parent passes actions,
 * buttons to copy and to forget it. It holds no state: the clock, the copied mark and both
 * callbacks come in as props, and a press hands the entry back to the parent.
 */
import type { BufferItem } from '@corvane/core/buffer/contract'
import { bufferAge, bufferWho, isLink } from '@corvane/core/buffer/rules'
import { StyleSheet, View } from 'react-native'
import { Press } from '../controls/Press'
import { Caption, type Ink, Txt } from '../controls/Txt'
import { openOutside } from '../platform/links'
import { useTheme } from '../theme/useTheme'

interface BufferRowProps {
  entry: BufferItem
  now: number
  copied: boolean
  /** Missing for an entry of the log. */
  actions?: { copy(entry: BufferItem): void; forget(entry: BufferItem): void }
}

export function BufferRow({ entry, now, copied, actions }: BufferRowProps) {
  const theme = useTheme()
  // The kind is the sender's word. Only a web address is handed to the system, which would open any scheme.
  const opens = entry.kind === 'link' && isLink(entry.text)
  // Placed either inside the link press or bare below. Four lines at most are shown, while copying
  // passes the entire entry.
  const text = (
    <Txt numberOfLines={4} size={14.5} line={21} color={opens ? 'accentText' : 'ink'}>
      {entry.text}
    </Txt>
  )
  return (
    <View
      testID="buffer-row"
      style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}
    >
      {opens ? (
        <Press role="link" onPress={() => openOutside(entry.text.trim()).catch(() => undefined)}>
          {text}
        </Press>
      ) : (
        text
      )}
      <View style={styles.foot}>
        <Caption style={styles.who}>{`${bufferWho(entry)} · ${bufferAge(entry.at, now)}`}</Caption>
        {actions && (
          <>
            <Action
              label={copied ? 'Copied' : 'Copy'}
              color={copied ? 'pos' : 'accentText'}
              onPress={() => actions.copy(entry)}
            />
            <Action label="Forget" color="ink2" onPress={() => actions.forget(entry)} />
          </>
        )}
      </View>
    </View>
  )
}

/**
 * The slop reaches 9 to each side and the foot leaves a gap of 18, so the touch areas of the two
 * neighbours meet in the middle (9 + 9) without overlapping. A smaller gap needs a smaller slop.
 */
function Action({ label, color, onPress }: { label: string; color: Ink; onPress(): void }) {
  return (
    <Press shrinks hitSlop={{ top: 12, bottom: 12, left: 9, right: 9 }} onPress={onPress}>
      <Txt font="semibold" size={13} color={color}>
        {label}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, padding: 14, borderWidth: 1, borderRadius: 16 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 18 },
  who: { flex: 1 },
})
