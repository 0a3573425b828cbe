/*
 * Draws one notice as a card: a line with its kind and origin, the title, a short body and up to
 * three action buttons. It holds no notice state of its own; pressing the words or an action hands
 * the notice back through the callbacks, and the card changes when the inbox passes in a new
 * notice or busy flag.
 */
import { StyleSheet, View } from 'react-native'
import { Small } from '../../controls/cards/Small'
import { alpha } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { Hint, Txt } from '../../controls/Txt'
import { defineCopy } from '../../languages/defineCopy'
import { type StringKey, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { type InboxNotice, isNoticeKind, type NoticeKind } from '../notices'

const KIND_KEYS: Record<NoticeKind, StringKey> = {
  message: 'inbox.kind.message',
  'missed-call': 'inbox.kind.missedCall',
  'channel-post': 'inbox.kind.post',
  ask: 'inbox.kind.ask',
  run: 'inbox.kind.run',
  system: 'inbox.kind.system',
  reminder: 'inbox.kind.reminder',
}

const useCopy = defineCopy({ en: { unread: 'Unread' }, ru: { unread: 'Не прочитано' } })

interface NoticeCardProps {
  notice: InboxNotice
  /** One of its actions is on its way. */
  busy: boolean
  onOpen: (notice: InboxNotice) => void
  /**
   * Buttons stay pressable while busy, as the card only dims them. The inbox's act() drops a
   * second reminder answer for a notice that is still being answered.
   */
  onAction: (notice: InboxNotice, href: string) => void
}

export function NoticeCard({ notice, busy, onOpen, onAction }: NoticeCardProps) {
  const t = useT()
  const copy = useCopy()
  const theme = useTheme()
  // An empty readAt counts as unread too, the same test as in unreadCount, so the cards and the
  // badge agree.
  const isUnread = !notice.readAt
  // The kind is free text from the service. One that the app does not know gives false here and is
  // left out of the line below, so the card still shows its origin, title and body.
  const kind = isNoticeKind(notice.kind) && KIND_KEYS[notice.kind]
  const kindLine = [kind && t(kind), notice.origin].filter(Boolean).join(' · ')
  const actions = notice.actions?.slice(0, 3) ?? []
  return (
    <View
      style={[
        styles.card,
        isUnread
          ? { borderColor: alpha(theme.accent, 0.55), backgroundColor: alpha(theme.accent, 0.08) }
          : { borderColor: theme.border, backgroundColor: theme.surface },
      ]}
    >
      <Press
        onPress={() => onOpen(notice)}
        style={({ pressed, hovered }) => [
          styles.words,
          (pressed || hovered) && { backgroundColor: alpha(theme.ink, pressed ? 0.08 : 0.03) },
        ]}
      >
        {kindLine ? (
          <Txt numberOfLines={1} font="mono" size={11.5} color={isUnread ? 'accentText' : 'ink2'}>
            {kindLine}
          </Txt>
        ) : null}
        <Txt font="semibold" size={15} line={21} color={isUnread ? 'ink' : 'ink1'}>
          {notice.title}
        </Txt>
        {notice.body ? <Hint numberOfLines={2}>{notice.body}</Hint> : null}
        {isUnread && (
          <View role="img" aria-label={copy.unread} style={[styles.dot, { backgroundColor: theme.accent }]} />
        )}
      </Press>
      {actions.length > 0 && (
        <View aria-busy={busy} style={[styles.actions, busy && styles.busy]}>
          {actions.map(({ label, href }) => (
            <Small key={`${label} ${href}`} label={label} onPress={() => onAction(notice, href)} />
          ))}
        </View>
      )}
    </View>
  )
}

/**
 * The dot covers 16 to 24 from the right edge (right 16 plus width 8), so the right padding of 32
 * keeps the text 8 clear of it. The hidden overflow clips the pressed background to the card's
 * round corners.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, overflow: 'hidden' },
  words: { gap: 4, paddingVertical: 13, paddingLeft: 16, paddingRight: 32 },
  dot: { position: 'absolute', top: 17, right: 16, width: 8, height: 8, borderRadius: 4 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 16, paddingBottom: 14 },
  busy: { opacity: 0.5 },
})
