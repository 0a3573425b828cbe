/*
 * Draws the header of the chat in two lines: mascot, chat title and profile above, the chat's
 * target and the action buttons below. The parent supplies working and waiting, which shape the
 * mascot; waiting also appears as a badge. The title, the session and the unread count come from
 * stores and hooks. Pressing the title opens ChatDrawer, whose open state is the only state held
 * here, while most other buttons push a route.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { NEW_CHAT, useChatStore } from '../../chat/chatStore'
import { WherePill } from '../../chatTarget/WherePill'
import { CountBadge } from '../../controls/CountBadge'
import { alpha } from '../../controls/colour'
import { links } from '../../controls/frame/links'
import { useIsNarrow } from '../../controls/frame/windowLayout'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { useLifePhase } from '../../mascot/lifePhase'
import { buddyPresence } from '../../mascot/presence'
import { useUnreadNotices } from '../../notify/notices'
import { useSession } from '../../session/sessionStore'
import { useTheme } from '../../theme/useTheme'
import { BokoMuteButton } from '../../voice/BokoMuteButton'
import { BokoSpeakingPill } from '../../voice/BokoSpeakingPill'
import { initialsOf } from '../feed/words'
import { ChatDrawer } from './ChatDrawer'

interface OneHeaderProps {
  /** An answer is being written. */
  working: boolean
  /** How many approvals wait. */
  waiting: number
}

export function OneHeader({ working, waiting }: OneHeaderProps) {
  const theme = useTheme()
  const t = useT()
  const isNarrow = useIsNarrow()
  const { email, isSignedIn } = useSession()
  const unread = useUnreadNotices(isSignedIn)
  // A waiting approval therefore shows twice: in the mascot's state or mood, as buddyPresence
  // decides, and as the number on the shield button.
  const { state, mood } = buddyPresence({ life: useLifePhase(), working, waiting })
  const newChat = useChatStore((chat) => chat.newChat)
  // The selector gives a string, null or undefined, so a streamed piece of an answer does not
  // redraw the header as long as the title stays the same. An empty thread gives null even if its
  // chat has a record, and an active id without a record gives undefined; both fall back to the
  // general title below, as does a title equal to NEW_CHAT.
  const saved = useChatStore(({ thread, chats, activeId }) =>
    thread.length ? chats.find(({ id }) => id === activeId)?.title : null,
  )
  // The drawer is mounted only while this is true, so the navigator's search and filter start
  // afresh at each opening.
  const [drawerOpen, setDrawerOpen] = useState(false)

  // newChat is wrapped in a function so that the press event is not passed on as its project
  // argument. The initials come from the part of the email before the @, and a dot stands in when
  // nobody is signed in or there is no email.
  return (
    <View style={[styles.header, { borderBottomColor: theme.hairline }]}>
      <View style={[styles.line, styles.first]}>
        <View style={[styles.tile, { backgroundColor: alpha(theme.accent, 0.16) }]}>
          <Buddy size={34} halo={false} motion="quiet" state={state} mood={mood} />
        </View>
        <View style={styles.titles}>
          <Press
            aria-label={t('one.chats')}
            hitSlop={6}
            onPress={() => setDrawerOpen(true)}
            style={styles.opener}
          >
            <Txt fixed numberOfLines={1} font="semibold" size={18} line={24} style={styles.title}>
              {saved && saved !== NEW_CHAT ? saved : t('one.title')}
            </Txt>
            <Icon name="chevron" size={13} color={theme.ink3} style={styles.down} />
          </Press>
          <BokoSpeakingPill />
        </View>
        <Press
          aria-label={t('one.profile')}
          hitSlop={4}
          onPress={() => router.push('/profile')}
          style={(press) => [
            styles.person,
            { backgroundColor: pressFill(theme, press), borderColor: theme.border },
          ]}
        >
          <Txt fixed font="semibold" size={12.5} color="ink1">
            {isSignedIn && email ? initialsOf(email.split('@')[0] ?? '') : '·'}
          </Txt>
        </Press>
      </View>
      <View style={[styles.line, isNarrow && styles.tight]}>
        <View style={styles.where}>
          <WherePill wide scope="chat" />
        </View>
        <BokoMuteButton />
        <HeadButton icon="plus" label={t('one.newChat')} onPress={() => newChat()} />
        <HeadButton
          icon="search"
          label={t('one.search')}
          onPress={() => router.push(links.switcher({ find: 1 }))}
        />
        <HeadButton
          icon="shield"
          label={t('ht.open')}
          badge={waiting}
          onPress={() => router.push('/zavivedod')}
        />
        <HeadButton
          icon="bell"
          label={t('one.notices')}
          badge={unread}
          onPress={() => router.push('/inbox')}
        />
      </View>
      {drawerOpen && <ChatDrawer onClose={() => setDrawerOpen(false)} />}
    </View>
  )
}

interface HeadButtonProps {
  icon: string
  label: string
  badge?: number
  onPress: () => void
}

/**
 * The count is added to the spoken label, because the badge alone is only seen: "Notices" with 3
 * becomes "Notices, 3", and with 0 it stays "Notices". The hit slop makes the 36 square react over
 * 42 by 44. Its 3 on each side exactly fill the usual gap of 6 between two buttons; in a narrow
 * window the gap is 4, so neighbouring areas overlap by 2.
 */
export function HeadButton({ icon, label, badge = 0, onPress }: HeadButtonProps) {
  const theme = useTheme()
  return (
    <Press
      aria-label={badge > 0 ? `${label}, ${badge}` : label}
      hitSlop={{ top: 4, bottom: 4, left: 3, right: 3 }}
      onPress={onPress}
      style={(state) => [
        styles.button,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <Icon name={icon} size={16} color={theme.ink1} />
      <CountBadge count={badge} size={16} fontSize={9.5} style={styles.badge} />
    </Press>
  )
}

/**
 * titles and where both take the free width of their line, and minWidth 0 lets them shrink below
 * their content, so the fixed-size buttons keep their place beside a long title. The badge is
 * placed absolutely and hangs over the button's corner, so a count does not change the button's
 * size.
 */
const styles = StyleSheet.create({
  header: {
    paddingHorizontal: 16,
    paddingTop: 6,
    paddingBottom: 10,
    gap: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  tight: { gap: 4 },
  first: { gap: 10, minHeight: 48 },
  tile: { width: 44, height: 44, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1, minWidth: 0, alignItems: 'flex-start' },
  opener: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { flexShrink: 1, letterSpacing: -0.18 },
  down: { transform: [{ rotate: '90deg' }] },
  person: {
    width: 36,
    height: 36,
    borderRadius: 18,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  where: { flex: 1, minWidth: 0 },
  button: {
    width: 36,
    height: 36,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  badge: { position: 'absolute', top: -6, right: -5 },
})
