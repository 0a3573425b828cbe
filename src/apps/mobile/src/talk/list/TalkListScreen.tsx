/*
 * Shows the conversations, or the reason why there are none. listState reduces the session and the
 * talk store to one word; 'rows' leads to the list with its filter, every other word to an
 * explanation, in some cases with a button that helps further. The chips in the header depend on
 * the session as well: a new conversation is offered to those who may start one, the message
 * search only when there are also rows.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { EmptyState } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { useSession } from '../../session/sessionStore'
import { noticeText } from '../noticeText'
import { talkMayStart } from '../talkMayStart'
import { useTalk } from '../talkStore'
import { useTalkRows } from '../useTalkRows'
import { type ListState, listState } from './listState'
import { NoOrganization } from './NoOrganization'
import { NoPeople } from './NoPeople'
import { Row } from './Row'

export function TalkListScreen() {
  const t = useT()
  const session = useSession()
  const isConnecting = useTalk(({ status }) => status === 'connecting')
  // The selector gives back a plain word, so a change in the store that leaves this word the same
  // does not redraw the screen through this subscription.
  const state = useTalk((talk) => listState(session, talk))
  return (
    <Screen
      title={t('talk.title')}
      subtitle={isConnecting ? t('talk.connecting') : null}
      trailing={
        session.isSignedIn &&
        talkMayStart(session) && (
          <>
            {state === 'rows' && (
              <Chip label={t('talk.find')} onPress={() => router.navigate('/talk/find')} />
            )}
            <Chip label={t('talk.new')} icon="plus" onPress={() => router.navigate('/talk/new')} />
          </>
        )
      }
    >
      {state === 'rows' ? (
        <Conversations />
      ) : (
        <Screen.Scroll>
          <Empty state={state} />
        </Screen.Scroll>
      )}
    </Screen>
  )
}

function Conversations() {
  const t = useT()
  // Lives as long as the rows are shown; when the state changes to another word, the filter is
  // gone. It narrows the loaded rows and is apart from the message search.
  const [query, setQuery] = useState('')
  const rows = useTalkRows(query)
  return (
    <>
      <Field
        value={query}
        onChangeText={setQuery}
        placeholder={t('talk.search')}
        autoCorrect={false}
        style={styles.filter}
      />
      <Screen.List
        data={rows}
        keyOf={({ id }) => id}
        row={(row) => <Row row={row} />}
        empty={<EmptyState text={t('nav.empty')} />}
        gap={8}
        bottom={28}
        recycle
      />
    </>
  )
}

/**
 * The type leaves out 'rows', and the switch has no default, so a new state needs its own case
 * here.
 */
function Empty({ state }: { state: Exclude<ListState, 'rows'> }) {
  const t = useT()
  const reason = useTalk(({ peopleError }) => peopleError ?? '')
  switch (state) {
    case 'loading':
      return <EmptyState title={t('talk.loading')} />
    case 'signedOut':
      return (
        <EmptyState
          icon="chat"
          tone="accent"
          title={t('talk.signedOut.title')}
          text={t('talk.signedOut.body')}
        >
          <Button variant="primary" label={t('talk.signIn')} onPress={() => router.push('/sign-in')} />
        </EmptyState>
      )
    // Also reached with an organisation in the session, when loading the people failed with
    // 'calls_require_org'.
    case 'noOrganization':
      return <NoOrganization />
    // The service gave a reason, such as 'calls_unconfigured', so the reason is shown and no retry
    // is offered.
    case 'refused':
      return <EmptyState icon="people" text={noticeText({ kind: 'error', reason }, t)} />
    // A failure without a reason. The retry in NoPeople resets peopleFailed, which brings the
    // screen back to loading.
    case 'failed':
      return <NoPeople />
    case 'alone':
      return (
        <EmptyState
          icon="people"
          tone="accent"
          title={t('talk.empty.alone.title')}
          text={t('talk.empty.alone.body')}
        />
      )
    // Teammates are known and the synced list holds no conversation. Before the list is synced the
    // state is 'loading', so nobody is told too early that there is nothing.
    case 'empty':
      return (
        <EmptyState icon="chat" tone="accent" title={t('talk.empty.title')} text={t('talk.empty.body')}>
          <Button
            variant="primary"
            label={t('talk.new.title')}
            onPress={() => router.navigate('/talk/new')}
          />
        </EmptyState>
      )
  }
}

const styles = StyleSheet.create({ filter: { marginHorizontal: 16, marginBottom: 4 } })
