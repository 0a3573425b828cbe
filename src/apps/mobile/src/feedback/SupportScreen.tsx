/*
 * Shows a person's support threads and sends either a new message or a reply. One piece of state,
 * the open thread's id, decides between the two: with no thread open the form starts a new one and
 * the list stands below it, otherwise the messages and a reply form are shown. Both forms share
 * one send path through the outbox. Unsent text is filed under the open thread's id, and after a
 * send the code checks that the session's owner is still the same before touching it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Card } from '../controls/cards/cardParts'
import { Small } from '../controls/cards/Small'
import { Screen } from '../controls/frame/Screen'
import { Field } from '../controls/inputs/Field'
import { Caption, Heading, Hint, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useBackButton } from '../platform/backButton'
import { ownerScope } from '../session/ownerScope'
import { useGoingBack, useTyped, withUnsent } from '../session/typed'
import { RequireAuth } from '../signIn/RequireAuth'
import { useTheme } from '../theme/useTheme'
import { EmptyLine, ErrorLine, ListHead } from './outboxParts'
import { createSupportClient, type SupportThread, statusKey } from './supportClient'
import { NOTE_CHARS, useOutbox } from './useOutbox'

export const SupportRoute = () => (
  <RequireAuth>
    <SupportScreen />
  </RequireAuth>
)

/**
 * The newest message the person wrote, taking messages as ordered oldest first. It is undefined
 * when the thread holds none of theirs.
 */
const ownLast = ({ messages }: SupportThread) => messages.findLast(({ from }) => from === 'you')

/** Writing to a person on the team, and reading the answers. */
export function SupportScreen() {
  const t = useT()
  // The third argument joins the thread's id with that of the person's last message, such as 't1
  // m3'. It changes when they write again, but not when the team answers.
  const threads = useOutbox(
    'support',
    () => createSupportClient().mine(),
    (one) => `${one.id} ${ownLast(one)?.id}`,
  )
  const [openId, setOpenId] = useState<string | null>(null)
  // The name follows the open thread: 'support t1' inside thread t1, and 'support ' for a new
  // message. A reply begun in one thread is thus kept apart from the others.
  const [text, setText] = useTyped(`support ${openId ?? ''}`, '')
  useGoingBack(() => setText(''))
  // Looked up again on each render, so a refreshed list also updates the open thread. An id that
  // is no longer in the list gives undefined, and the screen falls back to the new message form.
  const thread = threads.items.find(({ id }) => id === openId)
  const words = text.trim()

  // Back closes an open thread first. With none open there is no handler.
  useBackButton(thread ? () => setOpenId(null) : null)

  async function send(): Promise<void> {
    if (!words) return
    // Taken before the first wait, so that it belongs to the person who pressed the button.
    const mine = ownerScope()
    const client = createSupportClient()
    // A reply is recognised by the person's last message in that same thread, a new thread by its
    // first message. Both compare with the trimmed words, which are also what is sent.
    const isIt = (one: SupportThread) =>
      thread ? one.id === thread.id && ownLast(one)?.body === words : one.messages[0]?.body === words
    // The key tells equal words in different places apart: 'Hello' is 'null Hello' as a new thread
    // and 't1 Hello' as a reply.
    const kept = await threads.send(`${openId} ${words}`, isIt, () =>
      thread ? client.reply(thread.id, words) : client.open(words),
    )
    // Must come before the state changes below, or the result of one person's message would alter
    // the text and open thread of the next.
    if (mine.ended) return
    // Nothing can be written here while a message goes: whatever else stands there was begun after going back.
    if (!kept) return setText((now) => withUnsent(text, now))
    // Opens the new thread, or stays in the one replied to.
    setOpenId(kept.id)
    // Compared with the untrimmed text as it stood on sending: anything different was written
    // since and stays.
    setText((now) => (now === text ? '' : now))
  }

  const sendLabel = thread ? 'support.reply' : 'support.send'
  // Only a closed thread hides the form. With no thread the status is undefined, which is not
  // 'closed', so the form for a new message still appears.
  return (
    <Screen
      title={t('support.title')}
      subtitle={t('support.subtitle')}
      onBack={thread && (() => setOpenId(null))}
    >
      <Screen.Scroll bottom={40}>
        <Card>
          <Heading>{thread ? thread.subject : t('support.ask')}</Heading>
          <Hint>{t(thread ? statusKey(thread.status) : 'support.context')}</Hint>
          {thread?.messages.map((message) => (
            <Message key={message.id} {...message} />
          ))}
        </Card>
        {thread?.status !== 'closed' && (
          <Card>
            <Field
              multiline
              numberOfLines={4}
              value={text}
              onChangeText={setText}
              placeholder={t(thread ? 'support.replyPrompt' : 'support.prompt')}
              maxLength={NOTE_CHARS}
              editable={!threads.sending}
            />
            <ErrorLine>{threads.error}</ErrorLine>
            <Button
              variant="primary"
              icon="chat"
              label={t(threads.sending ? 'feedback.sending' : sendLabel)}
              disabled={!words || threads.sending}
              loading={threads.sending}
              onPress={send}
              style={styles.send}
            />
          </Card>
        )}
        {!thread && (
          <>
            <ListHead title={t('support.mine')} onRefresh={threads.refresh} />
            {threads.loading || threads.items.length === 0 ? (
              <EmptyLine>{threads.note}</EmptyLine>
            ) : (
              threads.items.map(({ id, subject, status }) => (
                <Card key={id} name={subject}>
                  <View style={styles.row}>
                    <View style={styles.words}>
                      <Txt font="semibold" size={14.5} numberOfLines={2}>
                        {subject}
                      </Txt>
                      <Caption color={status === 'waiting_user' ? 'accentText' : 'ink3'}>
                        {t(statusKey(status))}
                      </Caption>
                    </View>
                    <Small label={t('support.openThread')} onPress={() => setOpenId(id)} />
                  </View>
                </Card>
              ))
            )}
          </>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Takes text or milliseconds since the epoch. An unreadable time, such as an empty string, gives
 * an empty string here, so the words 'Invalid Date' never reach the caption.
 */
function timeOf(at: string | number): string {
  const date = new Date(at)
  if (Number.isNaN(date.getTime())) return ''
  return date.toLocaleString(undefined, {
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
  })
}

/**
 * The team's messages stand at the end side and the person's own at the start side. Any sender
 * other than 'team' is labelled as the person.
 */
function Message({ from, at, body }: SupportThread['messages'][number]) {
  const t = useT()
  const theme = useTheme()
  const isTeam = from === 'team'
  return (
    <View
      style={[
        styles.message,
        { borderColor: theme.border },
        isTeam
          ? { alignSelf: 'flex-end', backgroundColor: theme.accentGlow }
          : { alignSelf: 'flex-start', backgroundColor: theme.surface },
      ]}
    >
      <Caption
        size={11.5}
        color="ink1"
      >{`${t(isTeam ? 'support.team' : 'support.you')} · ${timeOf(at)}`}</Caption>
      <Txt selectable size={14.5} line={21}>
        {body}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  send: { alignSelf: 'stretch' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 4 },
  message: {
    maxWidth: '92%',
    gap: 4,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
  },
})
