import { filled, list } from '@corvane/core/read'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { EmptyState } from '../../controls/Loaded'
import { Appear } from '../../controls/motion/Appear'
import { Heading, Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useSession } from '../../session/sessionStore'
import { useGoingBack, useTyped } from '../../session/typed'
import { SignInGate } from '../../signIn/SignInGate'
import { talkMayStart } from '../talkMayStart'
import type { TalkPerson } from '../talkRequests'
import { useTalk } from '../talkStore'
import { NoOrganization } from './NoOrganization'
import { NoPeople } from './NoPeople'
import { useNewConversation } from './useNewConversation'

/** Starts a conversation with one teammate, or a named group with several. */
export function NewConversationScreen() {
  const t = useT()
  const people = useTalk((talk) => talk.people)
  const peopleFailed = useTalk((talk) => talk.peopleFailed)
  const selfId = useTalk((talk) => talk.selfId)
  const session = useSession()
  // The hooks stand above this return because React needs them called in the same order on each
  // render.
  if (!session.isSignedIn) return <SignInGate title={t('talk.new.title')} text={t('talk.signedOut.body')} />
  const lacksOrganization = !talkMayStart(session)
  // The person is taken out, so a list with nobody else counts as being alone. It is also empty
  // while people are not loaded, which is why the screen tests people before this length.
  const others = people?.filter(({ userId }) => userId !== selfId) ?? []
  return (
    <Screen kind="modal" title={t('talk.new.title')} onBack={() => leaveScreen('/talk')}>
      <Screen.Scroll gap={16}>
        {lacksOrganization ? (
          <NoOrganization />
        ) : !people ? (
          peopleFailed ? (
            <NoPeople />
          ) : (
            <EmptyState text={t('talk.loading')} />
          )
        ) : others.length === 0 ? (
          <EmptyState icon="people" tone="accent" text={t('talk.empty.alone.body')} />
        ) : (
          <Form others={others} />
        )}
      </Screen.Scroll>
    </Screen>
  )
}

const NOBODY: readonly string[] = []

function Form({ others }: { others: TalkPerson[] }) {
  const t = useT()
  // May still hold ids that are not among the others, so the rest of the form works with picked.
  const [wanted, setPicked] = useTyped<readonly string[]>('new conversation people', NOBODY, list(filled))
  // Another organisation has other people.
  const picked = wanted.filter((id) => others.some(({ userId }) => userId === id))
  // The name stays when the group shrinks to one person and its field disappears; it is there
  // again with the second person.
  const [name, setName] = useTyped('new conversation name', '')
  const forget = () => {
    setPicked(NOBODY)
    setName('')
  }
  const { start, isPending, failed } = useNewConversation(forget)
  // Going back drops the choice and the name. A screen that is taken down in another way keeps
  // them for the next form.
  useGoingBack(forget)
  const isGroup = picked.length > 1
  // Two people with the name "  " may not start, with " Film " they may, and the name is passed on
  // untrimmed. One person needs no name.
  const mayStart = isGroup ? name.trim() !== '' : picked.length === 1
  // Built from picked and not from wanted, so the next tap also drops ids that are no longer
  // offered: with a and b wanted and b gone, tapping c stores a and c.
  const toggle = (id: string) =>
    setPicked(picked.includes(id) ? picked.filter((one) => one !== id) : [...picked, id])
  const submit = () => {
    // The name field submits too, past the disabled button, so the condition is checked here
    // again.
    if (mayStart) start(picked, name)
  }
  return (
    <>
      <Heading>{t('talk.pick')}</Heading>
      <View style={styles.people}>
        {others.map(({ userId, name }) => (
          <Chip
            key={userId}
            label={name || t('talk.teammate')}
            selected={picked.includes(userId)}
            onPress={() => toggle(userId)}
            style={styles.person}
          />
        ))}
      </View>
      {isGroup && (
        <Appear>
          <Field
            label={t('talk.groupName')}
            placeholder={t('talk.groupName')}
            value={name}
            onChangeText={setName}
            onSubmit={submit}
          />
        </Appear>
      )}
      {failed && (
        <Hint role="alert" color="warn">
          {t('talk.new.failed')}
        </Hint>
      )}
      <Button
        variant="primary"
        label={t(isPending ? 'talk.opening' : isGroup ? 'talk.createGroup' : 'talk.message')}
        disabled={!mayStart}
        loading={isPending}
        style={styles.start}
        onPress={submit}
      />
    </>
  )
}

const styles = StyleSheet.create({
  people: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  start: { alignSelf: 'stretch' },
  person: { height: 40, maxWidth: '100%' },
})
