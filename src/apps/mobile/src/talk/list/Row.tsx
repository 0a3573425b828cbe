/*
 * Draws one line of the conversation list from a prepared TalkRow: a presence dot, title and
 * preview, and on the right the time with the counts below it. It holds no state of its own except
 * the clock that keeps the time label true. A press opens the conversation by its id.
 */
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../../controls/cards/ListItem'
import { Txt } from '../../controls/Txt'
import { useClock } from '../../controls/useClock'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { showConversation } from '../showConversation'
import { badgeOf, stampOf, type TalkRow } from '../talkRows'

export function Row({ row }: { row: TalkRow }) {
  const theme = useTheme()
  const t = useT()
  // Ticks once a minute, so that after midnight a stamp like 23:50 becomes 04.03 without a new
  // message.
  const now = useClock(60_000)
  const { id, kind, title, preview, lastAt, unread, mentions, online } = row
  // Offline leaves an empty ring; the border is there in both cases, so the dot keeps its size.
  const dot = online
    ? { backgroundColor: theme.pos, borderColor: theme.pos }
    : { borderColor: theme.borderStrong }
  // The mention badge sits inside the unread check, so mentions without unread messages show
  // nothing. Badges are shortened, 150 to 99+, while the label for screen readers carries the full
  // number of mentions.
  return (
    <ListItem
      title={kind === 'group' ? `# ${title}` : title}
      subtitle={preview}
      leading={<View style={[styles.dot, dot]} />}
      trailing={
        <View style={styles.trailing}>
          <Txt fixed font="mono" size={10.5} color="ink3">
            {stampOf(lastAt, now)}
          </Txt>
          {unread > 0 && (
            <View style={styles.badges}>
              {mentions > 0 && (
                <View
                  role="img"
                  aria-label={`${mentions} ${t('talk.mention.badge')}`}
                  style={[styles.badge, { borderColor: theme.accent }]}
                >
                  <Txt fixed font="bold" size={11} color="accentText">{`@${badgeOf(mentions)}`}</Txt>
                </View>
              )}
              <View style={[styles.badge, { borderColor: theme.accent, backgroundColor: theme.accent }]}>
                <Txt fixed font="bold" size={11} color="accentInk">
                  {badgeOf(unread)}
                </Txt>
              </View>
            </View>
          )}
        </View>
      }
      onPress={() => showConversation(id)}
      style={styles.row}
    />
  )
}

/**
 * A badge is 20 high with a radius of 10 and at least 20 wide: one digit sits in a circle, longer
 * text stretches it.
 */
const styles = StyleSheet.create({
  // High enough for the badges, so that no row moves when one comes.
  row: { minHeight: 64 },
  dot: { width: 10, height: 10, borderRadius: 5, borderWidth: 1.5 },
  trailing: { alignItems: 'flex-end', gap: 4 },
  badges: { flexDirection: 'row', gap: 4 },
  badge: {
    height: 20,
    minWidth: 20,
    paddingHorizontal: 5,
    borderRadius: 10,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
