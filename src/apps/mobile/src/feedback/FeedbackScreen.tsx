/*
 * Lets a signed-in person write a note to the team and read what became of earlier ones. The text
 * lives in component state and is copied to the device's draft store on each change, so it can
 * come back when the screen is next opened. Sending goes through the outbox, which gets a key, a
 * test that recognises the note and the request itself. The draft is deleted only after a send has
 * succeeded, so a failed one leaves the words in place.
 */
import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Card } from '../controls/cards/cardParts'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { Field } from '../controls/inputs/Field'
import { Caption, Heading, Hint } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useSessionStore } from '../session/sessionStore'
import { RequireAuth } from '../signIn/RequireAuth'
import { FeedbackCard } from './FeedbackCard'
import { createFeedbackClient, isOpenNote } from './feedbackClient'
import { type FeedbackDraft, loadFeedbackDraft, saveFeedbackDraft } from './feedbackDraft'
import { useFeedbackTool } from './feedbackTool'
import { EmptyLine, ErrorLine, ListHead } from './outboxParts'
import { NOTE_CHARS, useOutbox } from './useOutbox'

/**
 * These are the chips a person can pick. A stored draft may also hold 'other' or 'ticket', in
 * which case no chip is selected and the note is sent with that kind. 'feedback' is not among the
 * service's categories, so categoryOfKind sends it as 'other'.
 */
const KINDS = ['bug', 'idea', 'question', 'money', 'access', 'feedback'] as const

// The same in both languages.
const TOOL_LABEL = 'Скриншоты и видео · инструмент BOKO'
const PRIVACY_NOTE = 'Текст и вложения доступны вам и команде Corvane.'

/**
 * Only two kinds have a prompt of their own: 'bug' gives 'feedback.bugPrompt', while 'money' gets
 * the general one. The const assertion keeps the key a literal type instead of a plain string.
 */
const promptOf = (kind: string) =>
  kind === 'bug' || kind === 'idea' ? (`feedback.${kind}Prompt` as const) : 'feedback.generalPrompt'

/**
 * The screen is a child of the guard, so its hooks, and with them the loading of notes and draft,
 * start only once RequireAuth renders it.
 */
export const FeedbackRoute = () => (
  <RequireAuth>
    <FeedbackScreen />
  </RequireAuth>
)

/**
 * Leaves this screen first, then unfolds the tool with '/feedback' as the route its note is about.
 */
function openTool(): void {
  leaveScreen()
  useFeedbackTool.getState().show('/feedback')
}

/** A note to the team, and what became of the earlier ones. */
export function FeedbackScreen() {
  const t = useT()
  const email = useSessionStore((session) => session.email)
  // Without an e-mail in the session, mine() gets undefined and returns the service's list
  // unfiltered.
  const notes = useOutbox('feedback', () => createFeedbackClient().mine(email ?? undefined))
  const [draft, setDraft] = useState<FeedbackDraft>({ kind: 'feedback', text: '' })
  // Starts as true so that a draft loaded from the device counts as kept. A failed save turns it
  // false and hides the draft caption.
  const [isKept, setKept] = useState(true)
  const [isSent, setSent] = useState(false)
  // A ref, because send() reads it after waiting: a state value would still be the one from the
  // render in which the button was pressed.
  const isOpen = useRef(false)
  const words = draft.text.trim()

  useEffect(() => {
    isOpen.current = true
    // What was typed before the draft arrived is the newer.
    void loadFeedbackDraft().then((kept) => kept && setDraft((now) => (now.text ? now : kept)))
    return () => {
      isOpen.current = false
    }
  }, [])

  // The field updates at once and the save runs behind it. saveFeedbackDraft resolves to false
  // instead of rejecting, so no catch is needed here.
  function change(next: FeedbackDraft): void {
    setDraft(next)
    void saveFeedbackDraft(next).then(setKept)
  }

  // Typing also takes away the sent message and the last error. Picking a chip calls change()
  // directly and leaves both standing.
  function type(text: string): void {
    change({ kind: draft.kind, text })
    setSent(false)
    notes.clearError()
  }

  async function send(): Promise<void> {
    if (!words) return
    const { kind } = draft
    const request = () => createFeedbackClient().create(kind, words)
    // For kind 'bug' and the text ' Crash ', the key is 'bug Crash' and the matching open note has
    // the request '[bug] Crash'. A falsy result returns here, with text and draft untouched.
    if (!(await notes.send(`${kind} ${words}`, isOpenNote(kind, words), request))) return
    // The field is locked during a send but the chips are not, so the kind is taken from the
    // current state and only the text is cleared.
    setDraft(({ kind }) => ({ kind, text: '' }))
    setSent(true)
    // Once the screen has closed, the draft may be a newer one, or somebody else's.
    if (isOpen.current || (await loadFeedbackDraft())?.text.trim() === words) await saveFeedbackDraft(null)
  }

  const composer = (
    <Card>
      <View style={styles.ways}>
        <Button label={TOOL_LABEL} wraps onPress={openTool} style={styles.way} />
        <Button label={t('support.talk')} wraps onPress={() => router.push('/support')} style={styles.way} />
      </View>
      <Heading>{t('feedback.ask')}</Heading>
      <Hint>{t('feedback.context')}</Hint>
      <View style={styles.kinds}>
        {KINDS.map((kind) => (
          <Chip
            key={kind}
            label={t(`feedback.kind.${kind}`)}
            selected={kind === draft.kind}
            onPress={() => change({ kind, text: draft.text })}
          />
        ))}
      </View>
      <Field
        multiline
        numberOfLines={5}
        value={draft.text}
        onChangeText={type}
        placeholder={t(promptOf(draft.kind))}
        maxLength={NOTE_CHARS}
        editable={!notes.sending}
      />
      {words !== '' && isKept && <Caption>{t('feedback.draft')}</Caption>}
      <ErrorLine>{notes.error}</ErrorLine>
      {isSent && (
        <Hint role="alert" color="pos">
          {t('feedback.sent')}
        </Hint>
      )}
      <Button
        variant="primary"
        icon="chat"
        label={t(notes.sending ? 'feedback.sending' : 'feedback.send')}
        disabled={!words || notes.sending}
        loading={notes.sending}
        onPress={send}
        style={styles.send}
      />
      <Caption size={11.5} align="center">
        {PRIVACY_NOTE}
      </Caption>
    </Card>
  )

  // While loading, the list gets no rows, even if items already holds some; the count in the
  // header still follows items.
  return (
    <Screen title={t('feedback.title')} subtitle={t('feedback.subtitle')}>
      <Screen.List
        data={notes.loading ? [] : notes.items}
        keyOf={({ id }) => id}
        row={(note) => <FeedbackCard note={note} />}
        header={
          <>
            {composer}
            <ListHead title={t('feedback.mine')} count={notes.items.length} onRefresh={notes.refresh} />
          </>
        }
        empty={<EmptyLine>{notes.note}</EmptyLine>}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  ways: { gap: 8, marginBottom: 6 },
  way: { paddingHorizontal: 6 },
  kinds: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  send: { alignSelf: 'stretch' },
})
