/*
 * Shows a person's notices as cards under tabs, with an unread count and a button that marks them
 * all read. Nothing is loaded while the session is being restored; after that the inner component
 * mounts, creates one inbox store and keeps it open until it unmounts. Rendering reads that store,
 * and presses on cards and buttons call its methods, so only the chosen tab is local state. When
 * there are no cards, the list's empty slot chooses between failure, loading, connecting and plain
 * emptiness.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { Chip } from '../../controls/Chip'
import { Note, Tag } from '../../controls/cards/cardParts'
import { Small } from '../../controls/cards/Small'
import { Screen } from '../../controls/frame/Screen'
import { EmptyState, Failed, Loading } from '../../controls/Loaded'
import { type StringKey, useT } from '../../languages/useT'
import { useOwnerScope } from '../../session/ownerScope'
import { useSessionStore } from '../../session/sessionStore'
import { type InboxTab, noticesOfTab, unreadCount } from '../notices'
import { ConnectCard } from './ConnectCard'
import { createInbox, type Inbox, type InboxProblem } from './inboxStore'
import { NoticeCard } from './NoticeCard'

const TABS: InboxTab[] = ['all', 'talk', 'work']

const PROBLEMS: Record<InboxProblem, StringKey> = {
  unreachable: 'inbox.offBody',
  expired: 'inbox.codeExpired',
  connect: 'inbox.cantConnect',
  start: 'inbox.cantStart',
  reminder: 'inbox.reminderOpen',
}

/** What happened while the person was away. */
export function InboxScreen() {
  const t = useT()
  const { id } = useOwnerScope()
  const isRestoring = useSessionStore(({ status }) => status === 'loading')
  // The key remounts the inbox when the owner's id changes, so the store, its notices and the
  // chosen tab of the former owner are dropped.
  if (!isRestoring) return <Notices key={id} />
  return (
    <Screen title={t('inbox.title')}>
      <Loading />
    </Screen>
  )
}

function Notices() {
  const t = useT()
  const [store] = useState(() => createInbox((path) => router.navigate(path)))
  const inbox = useStore(store)
  const [tab, setTab] = useState<InboxTab>('all')
  // The function that open() returns becomes the effect's cleanup: it stops the poll timer and the
  // listening for cleared reminders.
  useEffect(() => store.getState().open(), [store])

  const { notices, problem, unreachable } = inbox
  const unread = unreadCount(notices)
  // A failed load leaves the earlier notices in the store, so their count alone would keep showing
  // them. With unreachable set the list gets no rows and its empty slot shows the failure.
  const hasList = !unreachable && notices.length > 0
  // A count of 0 is falsy and is filtered out: three unread talk notices give the label "… · 3",
  // none gives the bare label.
  const tabLabel = (one: InboxTab) =>
    [t(`inbox.tab.${one}`), unreadCount(noticesOfTab(notices, one))].filter(Boolean).join(' · ')

  return (
    <Screen
      title={t('inbox.title')}
      trailing={unread > 0 && <Tag label={String(unread)} tone="pos" />}
      // Outside the list, so that it is seen also from a card far down.
      header={
        problem &&
        !unreachable && (
          <View style={styles.problem}>
            <Note alert tone="warn">
              {t(PROBLEMS[problem])}
            </Note>
          </View>
        )
      }
    >
      <Screen.List
        data={hasList ? noticesOfTab(notices, tab) : []}
        keyOf={({ id }) => id}
        onRefresh={inbox.reload}
        header={
          hasList && (
            <View style={styles.tabs}>
              {TABS.map((one) => (
                <Chip key={one} label={tabLabel(one)} selected={one === tab} onPress={() => setTab(one)} />
              ))}
              {unread > 0 && (
                <View style={styles.readAll}>
                  <Small label={t('inbox.readAll')} onPress={inbox.readAll} />
                </View>
              )}
            </View>
          )
        }
        empty={<WithoutCards inbox={inbox} />}
        row={(notice) => (
          <NoticeCard
            notice={notice}
            busy={inbox.answering.includes(notice.id)}
            onOpen={inbox.follow}
            onAction={inbox.act}
          />
        )}
      />
    </Screen>
  )
}

/**
 * The order of the checks matters: a first load that fails leaves connected null, so unreachable
 * has to be tested before it or the spinner would stay. Null still means no answer, while false
 * means the service refused this phone.
 */
function WithoutCards({ inbox }: { inbox: Inbox }) {
  const t = useT()
  if (inbox.unreachable) {
    return (
      <Failed
        title={t('inbox.offTitle')}
        text={t('inbox.offBody')}
        retryLabel={t('inbox.retry')}
        busy={inbox.loading}
        onRetry={inbox.reload}
      />
    )
  }
  if (inbox.connected === null) return <Loading />
  if (!inbox.connected) return <ConnectCard handoff={inbox.handoff} connect={inbox.connect} />
  return <EmptyState icon="inbox" text={t(inbox.notices.length > 0 ? 'inbox.emptyTab' : 'inbox.empty')} />
}

const styles = StyleSheet.create({
  problem: { paddingHorizontal: 16, paddingVertical: 6 },
  tabs: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  readAll: { marginLeft: 'auto' },
})
