/*
 * Takes a person's request to have their account deleted; the deletion itself is left to the team.
 * AccountDeletionRoute reads the session, works out whether it may act for an e-mail, and hands
 * both to the screen. The request is an ordinary feedback note with a fixed text, and that same
 * text is used to find an open one among the person's notes. DeletionRequest therefore checks
 * first, opens its button after a successful check, asks for confirmation, and sends. The returned
 * note goes into the query cache under the key of the check, and this turns the page to its saved
 * state.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useRouter } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { Button } from '../controls/Button'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { Heading, Txt, type TxtProps } from '../controls/Txt'
import { createFeedbackClient, isOpenNote } from '../feedback/feedbackClient'
import { defineCopy } from '../languages/defineCopy'
import { openOutside } from '../platform/links'
import { logFailure } from '../service/failure'
import { APP_BASE_URL, currentAppOrigin } from '../service/origins'
import { useOwnerScope } from '../session/ownerScope'
import { useSession } from '../session/sessionStore'
import { warningInk } from '../signIn/signInControls'
import { useTheme } from '../theme/useTheme'

/**
 * The text goes into the note that is sent and into the predicate that looks for it, so both uses
 * must keep sharing this constant. It stands outside the translated copy: a request made in
 * Russian carries the same words as one made in English.
 */
export const DELETION_REQUEST =
  '[account-deletion] Please delete my Corvane account and associated personal data. Explain any legally required retention and shared-workspace exceptions before completion.'

const KIND = 'feedback'

/**
 * Built once and handed to find() as the test for a request that is still open.
 */
const isOpenRequest = isOpenNote(KIND, DELETION_REQUEST)

const useCopy = defineCopy({
  en: {
    title: 'Delete account',
    heading: 'Delete your Corvane account',
    how: 'Request deletion of your account and associated personal data here. The team handles requests manually and responds within one month. Only you and Corvane operators can see your request.',
    first:
      'Export notes and files you need first. Legally required records and shared-workspace data may need separate retention: the team will explain exceptions and deletion timing. Copies on your devices or held by other recipients need separate removal.',
    policy: 'Privacy Policy',
    signedOut:
      'Sign in with the email of the account to delete. You can use this page in a browser without installing the app.',
    signIn: 'Sign in',
    request: 'Request account deletion',
    question: 'Confirm requesting deletion of this account and personal data?',
    confirm: 'Confirm deletion request',
    cancel: 'Cancel',
    saved: 'Request saved. Your account has not been deleted yet.',
    reply: 'Request and team reply',
    checkFailed: 'Could not check requests. Please retry.',
    sendFailed: 'No response received. Check requests before sending again.',
    check: 'Check requests',
  },
  ru: {
    title: 'Удаление аккаунта',
    heading: 'Удаление аккаунта Corvane',
    how: 'Здесь можно подать заявку на удаление аккаунта и связанных личных данных. Команда обрабатывает её вручную и отвечает в течение месяца. Заявка доступна вам и операторам Corvane.',
    first:
      'Сначала сохраните нужные заметки и файлы. Юридически обязательные записи и данные общих рабочих пространств могут требовать отдельного хранения: команда объяснит исключения и срок удаления. Копии на ваших устройствах и у других получателей удаляются отдельно.',
    policy: 'Политика конфиденциальности',
    signedOut:
      'Войдите по почте аккаунта, который хотите удалить. Устанавливать приложение для этой страницы не требуется.',
    signIn: 'Войти',
    request: 'Запросить удаление аккаунта',
    question: 'Подтверждаете заявку на удаление этого аккаунта и личных данных?',
    confirm: 'Подтвердить заявку',
    cancel: 'Отмена',
    saved: 'Заявка сохранена. Аккаунт ещё не удалён.',
    reply: 'Заявка и ответ команды',
    checkFailed: 'Не удалось проверить заявки. Повторите проверку.',
    sendFailed: 'Ответ не получен. Проверьте заявки перед повторной отправкой.',
    check: 'Проверить заявки',
  },
})

/** Only who is signed in with their e-mail may ask: a connected phone or an API token may not. */
const mayAct = ({ status, mode, email }: Pick<ReturnType<typeof useSession>, 'status' | 'mode' | 'email'>) =>
  status === 'signedIn' && mode === 'cookie' && !!email

/**
 * A missing e-mail becomes an empty string for the prop, but mayAct refuses it too, so from this
 * route the request part is not drawn without an address.
 */
export function AccountDeletionRoute() {
  const session = useSession()
  const { mode, email } = session
  const { id } = useOwnerScope()
  // The key starts the screen afresh for each session: what one person began must not go on for the next.
  return <AccountDeletionScreen key={`${id} ${mode}`} email={email ?? ''} signedIn={mayAct(session)} />
}

interface AccountDeletionProps {
  email: string
  /** The page may act for this e-mail. */
  signedIn: boolean
}

/**
 * The explanation and the policy link are shown to everyone, signed in or not. Just the last part
 * depends on signedIn: the request itself, or the way to the sign-in.
 */
export function AccountDeletionScreen({ email, signedIn }: AccountDeletionProps) {
  const copy = useCopy()
  const router = useRouter()
  // An empty APP_BASE_URL falls back to the origin the app currently uses. A link that fails to
  // open is logged, and the page stays as it is.
  const openPolicy = () => {
    openOutside(`${APP_BASE_URL || currentAppOrigin()}/legal/privacy`).catch((failure) =>
      logFailure('account-deletion', failure),
    )
  }
  return (
    <Screen title={copy.title} onBack={() => leaveScreen('/profile')}>
      <Screen.Scroll gutter={20} gap={16} style={styles.column}>
        <Heading font="bold" size={24} line={30}>
          {copy.heading}
        </Heading>
        <Paragraph>{copy.how}</Paragraph>
        <Paragraph>{copy.first}</Paragraph>
        <Button variant="ghost" label={copy.policy} onPress={openPolicy} style={styles.policy} />
        {signedIn ? (
          <DeletionRequest email={email} />
        ) : (
          <>
            <Paragraph>{copy.signedOut}</Paragraph>
            <Button label={copy.signIn} onPress={() => router.push('/sign-in')} />
          </>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Shows one of three states, tested in this order: a saved request, the question, the first
 * button. A request that is found wins over an open question, so a person who already has one is
 * not asked to confirm another.
 */
function DeletionRequest({ email }: { email: string }) {
  const theme = useTheme()
  const copy = useCopy()
  const router = useRouter()
  const cache = useQueryClient()
  const [confirming, setConfirming] = useState(false)
  // One key serves the check, the mutation and the cache write in confirm(), so they must stay the
  // same. With the e-mail in it, the answer for one address is not taken for that of another.
  const queryKey = ['account-deletion', email]
  // Without retries a failed check is reported at once, with a button to repeat it. A gcTime of 0
  // drops the answer when the screen goes away, so the next visit asks the service again and does
  // not show an old state.
  const check = useQuery({
    queryKey,
    // The null matters: find() gives undefined when there is no open request, and React Query
    // treats an undefined result as a failure. With null the check succeeds and the button opens.
    queryFn: async () => (await createFeedbackClient().mine(email)).find(isOpenRequest) ?? null,
    retry: false,
    gcTime: 0,
  })
  const request = check.data
  // The key on the mutation is what lets confirm() find a send that is still running.
  const send = useMutation({
    mutationKey: queryKey,
    mutationFn: () => createFeedbackClient().create(KIND, DELETION_REQUEST, { path: '/account-deletion' }),
  })
  // One that failed may have reached the service all the same: only a fresh check lets the person ask again.
  const ready = check.isSuccess && !check.isFetching && !send.isError
  // A failed send comes first, since it must be cleared up before anything else. A failed check is
  // hidden while it is being repeated: isError with isFetching false gives 'checkFailed', and once
  // the repeat starts the result is null. The value is also the key of the text in the copy.
  const problem = send.isError ? 'sendFailed' : check.isError && !check.isFetching ? 'checkFailed' : null

  function confirm(): void {
    // Asks the cache at the moment of the press. send.isPending reaches the button with the next
    // drawing, so a quick second press could otherwise still get through and create a second note.
    if (cache.isMutating({ mutationKey: queryKey })) return
    send.mutate(undefined, {
      // The new note becomes check.data, so the saved state appears without another reading of the
      // list.
      onSuccess: (note) => cache.setQueryData(queryKey, note),
      // Closes the question after a failure too. The first button then comes back disabled,
      // because ready is false while send.isError holds.
      onSettled: () => setConfirming(false),
    })
  }

  function checkAgain(): void {
    // Clears the failed send first. Without this, send.isError would keep the warning up and the
    // button shut even after a good check.
    send.reset()
    // refetch() reports a failure through check.isError and does not reject by default, so its
    // promise can be dropped.
    void check.refetch()
  }

  return (
    <>
      <Paragraph selectable>{email}</Paragraph>
      {request ? (
        <>
          <Paragraph role="alert">{copy.saved}</Paragraph>
          <Paragraph selectable>{request.id}</Paragraph>
          <Button label={copy.reply} onPress={() => router.push('/feedback')} />
        </>
      ) : confirming ? (
        <>
          <Paragraph>{copy.question}</Paragraph>
          <Button
            variant="primary"
            tone="neg"
            label={copy.confirm}
            disabled={send.isPending}
            loading={send.isPending}
            style={styles.wide}
            onPress={confirm}
          />
          <Button label={copy.cancel} disabled={send.isPending} onPress={() => setConfirming(false)} />
        </>
      ) : (
        <Button
          variant="primary"
          tone="neg"
          label={copy.request}
          disabled={!ready}
          style={styles.wide}
          onPress={() => setConfirming(true)}
        />
      )}
      {problem && (
        <>
          <Paragraph role="alert" color={warningInk(theme)}>
            {copy[problem]}
          </Paragraph>
          <Button label={copy.check} disabled={send.isPending} onPress={checkAgain} />
        </>
      )}
    </>
  )
}

/**
 * The props come after the defaults, so a caller can override them, as the warning does with its
 * colour.
 */
const Paragraph = (props: TxtProps) => <Txt size={15} line={23} color="ink1" {...props} />

/**
 * The width of column follows the gutter given to Screen.Scroll: 640 + 2 × 20 = 680. Change one
 * with the other.
 */
const styles = StyleSheet.create({
  // 640 for the content, and the gutters.
  column: { alignSelf: 'center', width: '100%', maxWidth: 680 },
  // In line with the text above it, with its touch area reaching beyond.
  policy: { marginLeft: -20 },
  wide: { alignSelf: 'stretch' },
})
