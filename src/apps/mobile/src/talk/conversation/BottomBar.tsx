/*
 * Draws the foot of a conversation: a text field with its send button and the people who may be
 * mentioned, or a banner in place of all that while the other person is blocked. The text lives
 * outside React, in a draft looked up by the conversation's id; the field writes into it, and the
 * subscription draws the bar anew. Suggestions are derived from that text on each draw, and a
 * picked person goes back into the same draft. A send asks the draft first, and the screen hears
 * of it only when the draft has accepted.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { Field } from '../../controls/inputs/Field'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useGoingBack } from '../../session/typed'
import { useTheme } from '../../theme/useTheme'
import type { TalkPerson } from '../talkRequests'
import { useTalk } from '../talkStore'
import { draftOf } from './draft'
import { conversationPeople, mentionMatches, mentionUnderCaret } from './mentions'

interface BottomBarProps {
  id: string
  /** Given while the other person is blocked: nothing can be written then, and the text waits. */
  onUnblock: (() => void) | null
  onSent: () => void
}

/** Holds the text itself, so that typing draws nothing else anew. */
export function BottomBar({ id, onUnblock, onSent }: BottomBarProps) {
  const t = useT()
  const theme = useTheme()
  const draft = draftOf(id)
  // Runs again whenever another draft object comes, so draftOf has to return the same object for
  // the same id from one draw to the next.
  useEffect(() => draft.enter(), [draft])
  // Going back drops what was typed, while a screen that a link takes down keeps it. An unmount
  // alone could not tell the two apart.
  useGoingBack(draft.leave)
  const { text } = useSyncExternalStore(draft.subscribe, draft.get)
  const input = useRef<TextInput>(null)
  const members = useTalk((talk) => talk.conversations.get(id)?.members)
  const roster = useTalk((talk) => talk.roster)
  const selfId = useTalk((talk) => talk.selfId)

  const bar = [styles.bar, { borderTopColor: theme.hairline }]
  // Stands below all the hooks, whose number must not change when a block is set or lifted.
  if (onUnblock) {
    return (
      <View style={[bar, styles.blocked]}>
        <Hint style={styles.fill}>{t('talk.blockedBanner')}</Hint>
        <Chip label={t('talk.unblock')} onPress={onUnblock} style={styles.unblock} />
      </View>
    )
  }

  const mention = mentionUnderCaret(text, text.length)
  const suggestions = mention
    ? mentionMatches(conversationPeople(members ?? [], roster, selfId), mention.term)
    : []
  const pick = (person: TalkPerson) => {
    draft.pick(person)
    input.current?.focus()
  }
  const send = () => {
    // Without a socket the draft refuses and keeps the text in the field; the feed then must not
    // scroll as if something had been added.
    if (!draft.send()) return
    onSent()
    input.current?.focus()
  }
  return (
    <>
      {suggestions.length > 0 && <MentionList people={suggestions} onPick={pick} />}
      <View style={bar}>
        <Field
          inputRef={input}
          multiline
          short
          value={text}
          onChangeText={draft.type}
          onSubmit={send}
          placeholder={t('talk.say')}
          style={styles.fill}
        />
        <Button
          variant="primary"
          label={t('talk.send')}
          disabled={!text.trim()}
          onPress={send}
          style={styles.send}
        />
      </View>
    </>
  )
}

function MentionList({ people, onPick }: { people: TalkPerson[]; onPick: (person: TalkPerson) => void }) {
  const t = useT()
  const theme = useTheme()
  return (
    <Appear>
      <View
        role="group"
        aria-label={t('talk.mention.pick')}
        style={[styles.people, { borderColor: theme.border }]}
      >
        {people.map((person) => (
          <Press
            key={person.userId}
            onPress={() => onPick(person)}
            style={(state) => [styles.person, { backgroundColor: pressFill(theme, state) }]}
          >
            <Txt numberOfLines={1} font="medium" size={15}>
              <Txt color="accentText">@</Txt>
              {person.name}
            </Txt>
          </Press>
        ))}
      </View>
    </Appear>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 8,
    paddingVertical: 10,
    paddingHorizontal: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  blocked: { alignItems: 'center', minHeight: 70, paddingHorizontal: 16 },
  unblock: { alignSelf: 'center' },
  send: { height: 50, alignSelf: 'flex-end' },
  people: { marginHorizontal: 12, marginBottom: 8, borderWidth: 1, borderRadius: 14, overflow: 'hidden' },
  person: { minHeight: 44, paddingHorizontal: 16, justifyContent: 'center' },
})
