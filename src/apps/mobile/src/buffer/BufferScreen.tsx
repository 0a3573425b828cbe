/*
 * Shows the buffer as two tabs, the sent entries and the shared log, under a field for sending new
 * text. The data and the requests come from useBuffer, while the typed text lives in useTyped,
 * outside the component, and so survives an unmount. Submitting is the delicate part: the answer
 * may come after the text was edited, the person went back or the owner changed, and each case
 * treats the field differently.
 */
import { PHONE_POLL_MS } from '@corvane/core/buffer/phoneBuffer'
import { BUFFER_TEXT_LIMIT } from '@corvane/core/buffer/rules'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { Field } from '../controls/inputs/Field'
import { Seg } from '../controls/inputs/Seg'
import { EmptyState } from '../controls/Loaded'
import { Hint } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import { pasteText } from '../platform/clipboard'
import { ownerScope, useOwnerScope } from '../session/ownerScope'
import { useGoingBack, useTyped, withUnsent } from '../session/typed'
import { BufferRow } from './BufferRow'
import { type BufferStatus, useBuffer } from './useBuffer'

const NOTES: Record<BufferStatus, string | null> = {
  idle: 'Reading the buffer…',
  ok: null,
  offline: 'The buffer is not reachable right now. What you see stays, and it retries by itself.',
  'signed-out': 'Sign in to carry text between your phone and your computer.',
}

/**
 * The keys double as the names of the tabs, so a new tab needs its text here.
 */
const EMPTY = {
  items: 'Nothing here yet. Send a line from the computer (status bar › Buffer) or from here.',
  log: 'No events yet: what your computer and this phone do with the buffer appears here.',
}

/** Carries texts and links between the phone and the computer. It starts afresh for each owner. */
export function BufferScreen() {
  // A new key unmounts the old OwnBuffer, and the list, tab and status of the former owner go with
  // it.
  return <OwnBuffer key={useOwnerScope().id} />
}

function OwnBuffer() {
  const { view, isRead, status, sending, copiedId, refresh, send, copy, forget } = useBuffer()
  const now = useClock(PHONE_POLL_MS)
  const [tab, setTab] = useState<keyof typeof EMPTY>('items')
  const [text, setText] = useTyped('buffer', '')
  // A ref and not state, because a submit that is still waiting reads it after its screen is gone,
  // when no render could give it a newer value.
  const hasGoneBack = useRef(false)
  useGoingBack(() => {
    hasGoneBack.current = true
    setText('')
  })
  const note = NOTES[status]

  async function submit() {
    // Taken before the wait. Asked for afterwards, it would be the scope of the next person, and a
    // failed text could land in their field.
    const mine = ownerScope()
    const isSent = await send(text)
    if (mine.ended) return
    // What was changed while the request was out stays, and whoever has gone back finds a text that failed again.
    setText((typed) => {
      // Having sent 'A' while the field now holds 'AB', a success leaves 'AB', and a field that
      // still holds 'A' is emptied. After a failure the edited text stays, and 'A' returns to an
      // empty field; once the person has gone back, both texts are kept.
      if (isSent) return typed === text ? '' : typed
      return hasGoneBack.current ? withUnsent(text, typed) : typed || text
    })
  }

  async function paste() {
    // An unreadable or empty clipboard leaves the field as it was; anything else replaces its
    // text. The cut is made here because setText does not pass through the field's maxLength.
    const pasted = await pasteText().catch(() => '')
    if (pasted) setText(pasted.slice(0, BUFFER_TEXT_LIMIT))
  }

  // The send button rests during a request, so this screen has one text under way at a time.
  // Entries of the log get no actions, and the empty state waits for a first successful read.
  return (
    <Screen title="Buffer" subtitle="between your phone and your computer">
      <Screen.List
        data={tab === 'items' ? view.items : view.events}
        keyOf={(entry) => entry.id}
        row={(entry) => (
          <BufferRow
            entry={entry}
            now={now}
            copied={entry.id === copiedId}
            actions={tab === 'items' ? { copy, forget } : undefined}
          />
        )}
        bottom={48}
        onRefresh={async () => refresh()}
        empty={isRead && <EmptyState icon={tab === 'items' ? 'link' : 'clock'} text={EMPTY[tab]} />}
        header={
          <>
            <Field
              multiline
              testID="buffer-input"
              name="Text or link for your computer"
              placeholder="A text or a link for your computer"
              maxLength={BUFFER_TEXT_LIMIT}
              value={text}
              onChangeText={setText}
            />
            <View style={styles.buttons}>
              <Button variant="ghost" label="Paste" onPress={paste} />
              <Button
                variant="primary"
                label="Send to computer"
                disabled={sending || !text.trim()}
                onPress={submit}
              />
            </View>
            {note && (
              <Hint aria-live="polite" color={status === 'idle' ? 'ink3' : 'warn'}>
                {note}
              </Hint>
            )}
            <Seg
              tabs
              value={tab}
              onChange={setTab}
              options={[
                { value: 'items', label: `Sent (${view.items.length})` },
                { value: 'log', label: `Shared log (${view.events.length})` },
              ]}
              style={styles.tabs}
            />
          </>
        }
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8 },
  tabs: { marginTop: 8 },
})
