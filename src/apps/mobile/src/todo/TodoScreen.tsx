import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Hint } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useCaptureOwner } from '../session/captureOwner'
import { SignInGate } from '../signIn/SignInGate'
import { TodoList } from './TodoList'
import { TodoQuickAdd } from './TodoQuickAdd'
import type { TodoActions } from './TodoRow'
import { archiveTodo, NO_TODOS, syncOwnTodo, updateTodo, useTodo } from './todoStore'

const GATE_NOTES = { offline: 'todo.offline', auth: 'todo.gate', refused: 'todo.refused' } as const

/**
 * Made once, outside the components, so the callbacks stay the same functions from draw to draw.
 * Unticking sends null, which removes `doneAt`.
 */
const ACTIONS: TodoActions = {
  onToggleDone: ({ id }, done) => updateTodo(id, { doneAt: done ? Date.now() : null }),
  onDecide: ({ id }, resolution) => updateTodo(id, { resolution, doneAt: Date.now() }),
  onSetArea: ({ id }, area) => updateTodo(id, { area }),
  onSetWhen: ({ id }, whenBucket) => updateTodo(id, { whenBucket }),
  onArchive: ({ id }) => archiveTodo(id),
}

/**
 * The key mounts `OwnTodos` afresh for each owner, so no local state passes to the next person and
 * the sync on mount runs again.
 */
export function TodoScreen() {
  const t = useT()
  const owner = useCaptureOwner()
  if (!owner)
    return <SignInGate title={t('todo.title')} subtitle={t('todo.subtitle')} text={t('todo.gate')} />
  return (
    <Screen title={t('todo.title')} subtitle={t('todo.subtitle')}>
      <OwnTodos key={owner} owner={owner} />
    </Screen>
  )
}

function OwnTodos({ owner }: { owner: string }) {
  const t = useT()
  const { compose } = useRouteParams('compose')
  // Until this person's list is read, the store still holds that of the one before.
  const { cards, pending, syncing, pulledAt, gate, refusal, unkept } = useTodo((list) =>
    list.owner === owner ? list : NO_TODOS,
  )
  // Changes that wait but are not kept must not be counted as held on the device. With three of
  // them the list is told 0, and the alert speaks instead, ahead of any refusal.
  const isAtRisk = unkept && pending.length > 0
  useEffect(() => void syncOwnTodo(), [])

  return (
    <TodoList
      {...ACTIONS}
      cards={cards}
      pendingCount={isAtRisk ? 0 : pending.length}
      refreshing={syncing}
      unread={pulledAt === null && (syncing || gate === 'refused')}
      onRefresh={syncOwnTodo}
      header={
        <>
          <TodoQuickAdd autoFocus={compose === '1'} />
          {gate && (
            <Hint size={13} color={gate === 'offline' ? 'ink3' : 'warn'} style={styles.note}>
              {t(GATE_NOTES[gate])}
            </Hint>
          )}
          {isAtRisk || refusal ? (
            <Hint role="alert" size={13} color="warn" style={styles.note}>
              {isAtRisk ? t('todo.unkept') : refusal}
            </Hint>
          ) : null}
        </>
      }
    />
  )
}

const styles = StyleSheet.create({ note: { paddingHorizontal: 4 } })
