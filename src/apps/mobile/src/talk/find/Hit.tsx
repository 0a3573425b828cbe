/*
 * Draws one search hit as a pressable card: the conversation's title and the message's time on
 * top, the snippet with its matched parts coloured beneath, and the sender last. The hit comes in
 * as a prop, while titles and names are read from the talk store, so the card follows changes
 * there. A press first asks the store to jump to the hit and changes the route only when that is
 * accepted.
 */
import { router } from 'expo-router'
import { Keyboard, StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { links } from '../../controls/frame/links'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Caption, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { snippetParts } from '../searchText'
import type { TalkSearchHit } from '../talkRequests'
import { hitStampOf, titleOf } from '../talkRows'
import { useTalk } from '../talkStore'
import { useTalkLabels } from '../useTalkLabels'

export function Hit({ hit }: { hit: TalkSearchHit }) {
  const theme = useTheme()
  const t = useT()
  const labels = useTalkLabels()
  // The hit may belong to a conversation the store does not hold; the general teammate label then
  // stands in for its title.
  const where = useTalk(({ conversations, selfId, roster }) => {
    const conversation = conversations.get(hit.conversationId)
    return conversation ? titleOf(conversation, selfId, roster, labels) : labels.teammate
  })
  // An empty name in the roster gives way to the label too, which ?? would not do.
  const who = useTalk(({ selfId, roster }) =>
    hit.from === selfId ? labels.you : roster.get(hit.from) || labels.teammate,
  )
  const open = () => {
    // A refused jump leaves keyboard and route as they are, so the person stays with the results.
    if (!useTalk.getState().jumpTo(hit)) return
    Keyboard.dismiss()
    router.navigate(links.talk(hit.conversationId))
  }
  const marked = { color: theme.accentText, backgroundColor: alpha(theme.accent, 0.16) }
  return (
    <Press
      onPress={open}
      style={(state) => [
        styles.card,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <View style={styles.top}>
        <Txt numberOfLines={1} font="semibold" size={13} style={styles.where}>
          {hit.parentId ? `${where} · ${t('talk.find.inThread')}` : where}
        </Txt>
        <Txt font="mono" size={10.5} color="ink3">
          {hitStampOf(hit.sentAt)}
        </Txt>
      </View>
      <Txt size={14.5} line={21} color="ink1">
        {snippetParts(hit.snippet).map((part, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have only their order
          <Txt key={at} style={part.hit && marked}>
            {part.text}
          </Txt>
        ))}
      </Txt>
      <Caption>{who}</Caption>
    </Press>
  )
}

const styles = StyleSheet.create({
  card: { gap: 5, paddingVertical: 12, paddingHorizontal: 14, borderWidth: 1, borderRadius: 16 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  where: { flex: 1 },
})
