/*
 * Lets a signed-in person search messages. The typed text is kept locally and, after 300 ms
 * without a change, handed to the talk store's searchFor; the store's search state then decides
 * the subtitle, the rows and the text shown when there are none. Submitting skips the wait, and
 * unmounting clears the search in the store.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { EmptyState } from '../../controls/Loaded'
import { Caption } from '../../controls/Txt'
import { type Translate, useT } from '../../languages/useT'
import { useOwnerScope } from '../../session/ownerScope'
import { SignInGate } from '../../signIn/SignInGate'
import type { TalkSearch } from '../talkState'
import { useTalk } from '../talkStore'
import { Hit } from './Hit'

const TYPING_PAUSE_MS = 300

export function TalkFindScreen() {
  const t = useT()
  const { owner } = useOwnerScope()
  // Find is a component of its own so that its timer and its clean-up do not run for someone who
  // is signed out.
  return owner ? <Find /> : <SignInGate title={t('talk.find.title')} text={t('talk.signedOut.body')} />
}

function Find() {
  const t = useT()
  const search = useTalk((talk) => talk.search)
  const searchFor = useTalk((talk) => talk.searchFor)
  const clearSearch = useTalk((talk) => talk.clearSearch)
  // Taken from the store once, on mount; afterwards the field leads and the store hears of a text
  // only through searchFor.
  const [query, setQuery] = useState(search.query)
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)

  useEffect(() => {
    // A new letter runs the clean-up below first, which stops the timer of the text before. The
    // effect runs on mount as well, so the first text also reaches searchFor after the pause.
    pause.current = setTimeout(() => void searchFor(query), TYPING_PAUSE_MS)
    return () => clearTimeout(pause.current)
  }, [query, searchFor])
  // Not on losing the focus: the hits are still there on the way back from one of them.
  useEffect(() => clearSearch, [clearSearch])

  const submit = () => {
    // Without this a timer still waiting would call searchFor a second time with the same text.
    clearTimeout(pause.current)
    void searchFor(query)
  }

  return (
    <Screen
      title={t('talk.find.title')}
      subtitle={subtitleOf(search, t)}
      onBack={() => leaveScreen('/talk')}
      header={
        <Field
          value={query}
          onChangeText={setQuery}
          onSubmit={submit}
          placeholder={t('talk.find.placeholder')}
          autoFocus
          autoCorrect={false}
          style={styles.field}
        />
      }
    >
      <Screen.List
        data={search.hits}
        keyOf={({ messageId }) => messageId}
        row={(hit) => <Hit hit={hit} />}
        header={search.more && <Caption line={18}>{t('talk.find.more')}</Caption>}
        empty={<Say status={search.status} />}
        gap={8}
        bottom={28}
        dismissKeyboard
      />
    </Screen>
  )
}

/**
 * One hit with more to come reads "Found 1+". The busy and failed states build their text key from
 * the status itself, so a renamed status needs a renamed text.
 */
function subtitleOf({ status, hits, more }: TalkSearch, t: Translate): string | null {
  if (status === 'done') return `${t('talk.find.results')} ${hits.length}${more ? '+' : ''}`
  return status === 'idle' ? null : t(`talk.find.${status}`)
}

/**
 * There is no default case, so a new status needs its own text here.
 */
function Say({ status }: Pick<TalkSearch, 'status'>) {
  const t = useT()
  switch (status) {
    case 'idle':
      return <EmptyState icon="search" text={t('talk.find.hint')} />
    case 'busy':
      return <EmptyState icon="search" title={t('talk.find.busy')} />
    case 'failed':
      return (
        <EmptyState
          icon="search"
          tone="warn"
          title={t('talk.find.failed')}
          text={t('talk.find.failedBody')}
        />
      )
    case 'done':
      return <EmptyState icon="search" title={t('talk.find.none')} text={t('talk.find.noneBody')} />
  }
}

const styles = StyleSheet.create({ field: { marginHorizontal: 16, marginBottom: 4 } })
