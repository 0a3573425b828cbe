import type { TodoKind } from '@corvane/core/board/cards'
import { oneOf } from '@corvane/core/read'
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Chip } from '../controls/Chip'
import { Field } from '../controls/inputs/Field'
import { PlusButton } from '../controls/PlusButton'
import { Press } from '../controls/Press'
import { Caption, Txt } from '../controls/Txt'
import { type StringKey, useT } from '../languages/useT'
import { localTaskFromMessage, localTaskSkillReady } from '../models/localLLM'
import { captureOwner } from '../session/captureOwner'
import { ownerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { useGoingBack, useTyped } from '../session/typed'
import { addTodoFromMessage, goesToSkill, type TodoSkill } from './addTodoFromMessage'
import { addTodo, todoKept } from './todoStore'

const STATUS_MS = 2600

/** The model takes a while. If somebody else has signed in by then, nothing is added. */
function skillOfOwner(): TodoSkill {
  // Has to be read here, at the time of submitting: read later, it would already be the new
  // person's.
  const owner = captureOwner()
  return {
    ready: localTaskSkillReady,
    skill: localTaskFromMessage,
    add: (title, options) => (captureOwner() === owner ? addTodo(title, options) : null),
  }
}

interface TodoQuickAddProps {
  autoFocus?: boolean
  /** Shows a link to the list beside the status line. */
  showOpen?: boolean
  /**
   * Called once a card is there and the text has been cut, but before it is known whether the
   * device kept it.
   */
  onAdded?: () => void
  style?: StyleProp<ViewStyle>
}

/** The line that takes a new todo or decision. */
export function TodoQuickAdd({ autoFocus, showOpen, onAdded, style }: TodoQuickAddProps) {
  const t = useT()
  const signedIn = useSessionStore((session) => session.status === 'signedIn')
  const [text, setText] = useTyped('todo', '')
  const [kind, setKind] = useTyped<TodoKind>('todo kind', 'todo', oneOf('todo', 'decision'))
  // Puts back the same values that `useTyped` starts with above; a changed default has to be
  // changed in both places.
  useGoingBack(() => {
    setText('')
    setKind('todo')
  })
  // An object, so that showing the same status again restarts its timer.
  const [status, setStatus] = useState<{ key: StringKey } | null>(null)
  // Blocks a second submission while the first is under way; the text can still be edited.
  const [busy, setBusy] = useState(false)

  // A new status first clears the timer of the old one, so a message is not cut short by its
  // predecessor. Unmounting clears it too.
  useEffect(() => {
    if (!status) return
    const timer = setTimeout(() => setStatus(null), STATUS_MS)
    return () => clearTimeout(timer)
  }, [status])

  // Stands below the hooks, which have to run in the same order on every render, signed in or not.
  if (!signedIn) return null
  const canAdd = !busy && text.trim() !== ''

  // `text` stays the submitted one throughout, even when the field changes meanwhile. With "buy
  // milk" submitted and "buy milk and call" in the field by the end, "and call" remains; if the
  // beginning was edited, the whole field stays.
  function submit() {
    // Needed besides the disabled button, because the field can submit as well.
    if (!canAdd) return
    const skill = skillOfOwner()
    setBusy(true)
    // Without the model there is nothing to wait for, so an earlier message is just cleared.
    setStatus(goesToSkill(text, { kind }, skill) ? { key: 'todo.reading' } : null)
    void addTodoFromMessage(text, { kind }, skill, ownerScope().signal)
      .then(async ({ card, bySkill }) => {
        // Nothing was added: the text stays in the field for another try, and `onAdded` is not
        // called.
        if (!card) return setStatus(null)
        // What was typed while the model was reading stays.
        setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now))
        onAdded?.()
        // An addition by the model has its own message, whichever kind was chosen.
        const key = bySkill ? 'todo.addedBySkill' : kind === 'decision' ? 'todo.addedDecision' : 'todo.added'
        // When the device could not keep it, the screen shows a warning instead.
        await todoKept().then(
          () => setStatus({ key }),
          () => setStatus(null),
        )
      })
      .finally(() => setBusy(false))
  }

  return (
    <View style={[styles.stack, style]}>
      <View style={styles.row}>
        <Chip label={`☐ ${t('todo.kind.todo')}`} selected={kind === 'todo'} onPress={() => setKind('todo')} />
        <Chip
          label={`? ${t('todo.kind.decision')}`}
          selected={kind === 'decision'}
          onPress={() => setKind('decision')}
        />
      </View>
      <View style={styles.row}>
        <Field
          value={text}
          onChangeText={setText}
          placeholder={t(kind === 'todo' ? 'todo.placeholder' : 'todo.placeholderDecision')}
          autoFocus={autoFocus}
          wraps
          onSubmit={submit}
          style={styles.grow}
        />
        <PlusButton label={t('todo.add')} size={48} disabled={!canAdd} onPress={submit} />
      </View>
      <View style={[styles.row, styles.status]}>
        <Caption aria-live="polite" color="accentText" style={styles.grow}>
          {status ? t(status.key) : ''}
        </Caption>
        {showOpen && status && (
          <Press role="link" hitSlop={12} onPress={() => router.push('/todo')}>
            <Txt font="medium" size={12} color="accentText">
              {t('todo.open')}
            </Txt>
          </Press>
        )}
      </View>
    </View>
  )
}

/**
 * `grow` gives the field and the status text the width that the button or link beside them leaves.
 */
const styles = StyleSheet.create({
  stack: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grow: { flex: 1 },
  // Keeps its room while it is empty, so that the list does not jump.
  status: { minHeight: 16, marginTop: -2, marginBottom: -6, paddingHorizontal: 4 },
})
