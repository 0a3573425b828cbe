/*
 * Draws the places where the account is signed in, each with its own sign-out, and one button that
 * signs out all the others. The query and the refresh belong to the parent; the tab turns the
 * records into rows and ignores the query's result while nobody is signed in. Both kinds of
 * sign-out hand their mutation to AskFirst, which puts a question before the change. Outcomes are
 * drawn by the component that owns the mutation, because AskFirst swallows the rejection.
 */
import type { UseMutationResult, UseQueryResult } from '@tanstack/react-query'
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  REVOKE_TAIL,
  type SessionRecord,
  type SessionRow,
  sessionRows,
  UNRECOGNISED_HINT,
} from '../account/signedInSessions'
import { Button } from '../controls/Button'
import { CardMeta, CardName } from '../controls/cards/CardHeader'
import { Confirm } from '../controls/cards/Confirm'
import { Card, Note, QuietButton, Tag } from '../controls/cards/cardParts'
import { Screen } from '../controls/frame/Screen'
import { useRowState } from '../controls/frame/scrolling/rowMemory'
import { Loaded } from '../controls/Loaded'
import { Hint } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import { mayHaveArrived } from '../service/failure'
import { useSession } from '../session/sessionStore'
import { COPY } from './devicesCopy'
import { errorText, TAB_EMPTY } from './devicesModel'
import { useSignOutDevice, useSignOutEverywhere } from './sessionQueries'

const CLOCK_MS = 30_000

interface SessionsTabProps {
  /**
   * Null and undefined differ here: null brings up the sign-in prompt, undefined means that no
   * list has been read yet.
   */
  list: UseQueryResult<SessionRecord[] | null>
  /** The screen's own note, which stands first. */
  note: ReactNode
  onRefresh: () => Promise<unknown>
}

/** The places where the account is signed in, and the way to sign them out. */
export function SessionsTab({ list, note, onRefresh }: SessionsTabProps) {
  const { isSignedIn } = useSession()
  const now = useClock(CLOCK_MS)
  // Signed out, the list is forced to null even if the query still holds data, so old rows vanish
  // and the prompt appears. The error is hidden likewise.
  const sessions = isSignedIn ? list.data : null
  const error = isSignedIn ? list.error : null
  // Null and undefined both give no rows, so the empty slot looks at sessions again to tell them
  // apart. Its failed case draws nothing, because the header already shows the error.
  const rows = sessionRows(sessions ?? [], now)
  return (
    <Screen.List
      gap={12}
      top={4}
      data={rows}
      keyOf={({ id }) => id}
      row={(row) => <SessionCard row={row} />}
      header={error ? <Note tone="neg">{errorText(error)}</Note> : note}
      empty={
        sessions === null ? (
          <SignInPrompt />
        ) : (
          <Loaded query={list} failed={() => null} empty={<Note>{TAB_EMPTY.sessions}</Note>} />
        )
      }
      footer={
        rows.length > 0 && (
          <>
            <Hint>{REVOKE_TAIL}</Hint>
            <Hint>{UNRECOGNISED_HINT}</Hint>
            <EverywhereDoor others={rows.filter(({ current }) => !current).length} />
          </>
        )
      }
      onRefresh={onRefresh}
    />
  )
}

const SignInPrompt = () => (
  <View style={styles.prompt}>
    <Note>{COPY.noSessions}</Note>
    <Button variant="primary" label={COPY.signIn} onPress={() => router.push('/sign-in')} />
  </View>
)

function SessionCard({ row }: { row: SessionRow }) {
  // Each card has its own mutation, so progress and failure stay with the row they concern. The
  // failure note stands outside AskFirst and therefore outlives the question.
  const signOut = useSignOutDevice(row.id)
  return (
    <Card name={row.title}>
      <View>
        <View style={styles.head}>
          <CardName icon="shield">{row.title}</CardName>
          <View style={styles.tags}>
            {row.current && <Tag tone="accent" label={COPY.thisPhone} />}
            <Tag tone={row.active ? 'pos' : 'neutral'} label={row.active ? COPY.active : COPY.idle} />
          </View>
        </View>
        <CardMeta>{row.detail}</CardMeta>
      </View>
      {row.canRevoke ? (
        <AskFirst
          change={signOut}
          icon="x"
          action={COPY.signOut}
          doing={COPY.revoking}
          question={COPY.signOutAsk}
        />
      ) : (
        <Hint>{COPY.ownSession}</Hint>
      )}
      {signOut.isError && <Note tone="warn">{errorText(signOut.error)}</Note>}
    </Card>
  )
}

function EverywhereDoor({ others }: { others: number }) {
  const signOut = useSignOutEverywhere()
  // Only the answer was lost: the list shows that nobody else is left.
  const isDone = others === 0 && mayHaveArrived(signOut.error)
  return (
    <>
      {signOut.isSuccess && (
        <Hint role="status" color="pos">
          {COPY.everywhereDone}
        </Hint>
      )}
      {signOut.isError && !isDone && (
        <Hint role="status" color="warn">
          {errorText(signOut.error)}
        </Hint>
      )}
      <AskFirst
        change={signOut}
        action={COPY.everywhere}
        doing={COPY.signingOut}
        question={COPY.everywhereAsk(others)}
      />
    </>
  )
}

interface AskFirstProps {
  /**
   * Only the parts that are used are asked for. mutateAsync takes no argument, so a device's id
   * has to be bound in its hook beforehand, and both sign-outs fit the same button.
   */
  change: Pick<UseMutationResult<void, Error, void>, 'isPending' | 'reset'> & {
    mutateAsync: () => Promise<void>
  }
  icon?: string
  action: string
  /** The action's label while it is under way. */
  doing: string
  question: string
}

/** A button that carries its change out only after a question. */
function AskFirst({ change, icon, action, doing, question }: AskFirstProps) {
  const [asking, setAsking] = useRowState('asking', false)
  // The question stays up, marked busy, until the change settles, and closes after success and
  // failure alike. The empty catch prevents an unhandled rejection; the mutation itself still
  // holds the error for its owner to show.
  if (asking) {
    return (
      <Confirm
        cancelLabel={COPY.keep}
        question={question}
        action={change.isPending ? doing : action}
        busy={change.isPending}
        onConfirm={() =>
          void change
            .mutateAsync()
            .catch(() => {})
            .finally(() => setAsking(false))
        }
        onCancel={() => setAsking(false)}
      />
    )
  }
  // The owner draws its notes from the mutation's state, so without the reset an old outcome would
  // stand beside the new question. It stays cleared even if the person then declines.
  const ask = () => {
    // Clears the outcome of the last try.
    change.reset()
    setAsking(true)
  }
  return <QuietButton icon={icon} label={action} onPress={ask} />
}

const styles = StyleSheet.create({
  prompt: { gap: 12 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 9, rowGap: 6 },
  tags: { flexDirection: 'row', gap: 6 },
})
