/*
 * Draws the phone's side of a pairing and carries the person's answers back to it. A code arrives
 * either from the scanner through `pairing.take` or from the route's `c` through
 * `pairing.openCode`; the pairing then reports phases through `setPhase`, and the phase decides
 * what is drawn. The buttons call the same pairing with the code, offer or grant that the phase
 * carries. Requests and session changes reach the pairing as `dependencies`. Once it is done, a
 * short timer replaces this screen with the machines.
 */
import { router, useIsFocused, useNavigation } from 'expo-router'
import { lazy, type ReactNode, Suspense, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Appear } from '../controls/motion/Appear'
import { Spinner } from '../controls/Spinner'
import { Hint, Txt } from '../controls/Txt'
import { chooseNode } from '../data/preferredNode'
import { emptyQueryCache } from '../data/queryClient'
import { useT } from '../languages/useT'
import { Buddy } from '../mascot/Buddy'
import { deviceModel } from '../platform/device'
import { yieldToEventLoop } from '../platform/eventLoop'
import { openOutside } from '../platform/links'
import { APP_BASE_URL } from '../service/origins'
import { revokeOwnDeviceToken } from '../session/ownDeviceToken'
import { sameAccount } from '../session/sameAccount'
import { useSessionStore } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { createPairing, type PairDependencies, type Pairing, type PairPhase } from './pairing'
import { type PairPreview, peekPair, redeemPair } from './pairRequests'

/** How long the person sees that it worked. */
const DONE_MS = 900

// The camera comes with this screen and not with the app.
const Scanner = lazy(() => import('./Scanner').then((module) => ({ default: module.Scanner })))

/**
 * A link that fails to open is dropped silently; the `claim` phase offers a button with this same
 * function, so the person can try again.
 */
const openLink = (url: string) => void openOutside(url).catch(() => undefined)

/**
 * One object serves each mount of the screen. The session is read with `getState()` at the moment
 * of the call, so the pairing sees the current one and not that of some earlier render.
 */
const dependencies: PairDependencies = {
  peek: (code) => peekPair(APP_BASE_URL, code),
  redeem: (code) => redeemPair(APP_BASE_URL, code, deviceModel() ?? ''),
  // Nobody waits for the revocation, so declining or closing goes on at once.
  revoke: (token) => void revokeOwnDeviceToken(APP_BASE_URL, token),
  session: () => useSessionStore.getState(),
  signIn: (session) => useSessionStore.getState().signIn(session),
  signOut: () => useSessionStore.getState().signOut(),
  // The cache goes first, even when no machine is named, so that answers fetched for an earlier
  // account are not shown under the new one.
  async welcome(nodeId) {
    emptyQueryCache()
    if (!nodeId) return
    // The data port follows the new session with the next render, and deselects the machine as it does.
    await yieldToEventLoop()
    chooseNode(nodeId)
  },
  openLink,
  now: Date.now,
}

/** The sign-in form may lie beneath this screen, and Back must not lead to it any more. */
function openMachines(): void {
  // A screen opened straight from a link may have nothing beneath it to dismiss. The `replace`
  // that follows takes the remaining screen out of the history too.
  if (router.canDismiss()) router.dismissAll()
  router.replace('/machines')
}

/** Signs this phone in with the code that a signed-in computer shows. */
export function PairScreen() {
  const t = useT()
  const { c } = useRouteParams('c')
  const navigation = useNavigation<{ setParams(params: { c?: string }): void }>()
  const [phase, setPhase] = useState<PairPhase>({ kind: 'scan' })
  // The lazy initialiser keeps one pairing for the whole mount, and with it what the pairing
  // remembers of earlier codes. `setPhase` never changes its identity, so it can be handed over
  // once.
  const [pairing] = useState(() => createPairing(dependencies, setPhase))

  // Effects run in the order they are written, so the pairing is open before the next effect gives
  // it a code. Leaving the screen closes it, which revokes a token that nobody has agreed to yet.
  useEffect(() => {
    pairing.open()
    return pairing.close
  }, [pairing])
  // Clearing `c` runs this effect once more, and the guard ends that run. It also lets the same
  // link count as a change when it is opened again later.
  useEffect(() => {
    if (!c) return
    pairing.openCode(c)
    // The code is a secret while it lives: it leaves the address bar and the history.
    navigation.setParams({ c: undefined })
  }, [c, pairing, navigation])

  // The timer runs only while this screen is in front, because `openMachines` acts on the whole
  // stack and would take away whatever covers it. On return the full 900 ms start afresh.
  const isFocused = useIsFocused()
  const isOver = phase.kind === 'done' && isFocused
  useEffect(() => {
    if (!isOver) return
    const timer = setTimeout(openMachines, DONE_MS)
    return () => clearTimeout(timer)
  }, [isOver])

  const isAsking = phase.kind === 'offer' || phase.kind === 'ask' || phase.kind === 'confirm'
  // The scanner leaves during the other phases and is mounted anew after a failure or a refusal.
  // That matters because a scanner whose result was taken reads nothing more.
  const canScan = phase.kind === 'scan' || phase.kind === 'failed' || phase.kind === 'declined'
  // The body is keyed by the phase's kind: going from `looking` to `ask` mounts it anew and lets
  // it appear again, while a new phase of the same kind only updates it.
  return (
    <Screen title={t('pair.title')}>
      <Screen.Scroll gutter={20} gap={16} style={styles.column}>
        {(isAsking || phase.kind === 'done') && (
          <Appear>
            <Buddy
              size={72}
              mood="happy"
              state={isAsking ? 'listening' : 'idle'}
              style={[styles.centred, styles.mascot]}
            />
          </Appear>
        )}
        {!isAsking && <Words>{t('pair.lead')}</Words>}
        {canScan && (
          <Suspense fallback={null}>
            <Scanner onResult={pairing.take} />
          </Suspense>
        )}
        <Appear key={phase.kind} style={styles.phase}>
          <PhaseBody phase={phase} pairing={pairing} />
        </Appear>
      </Screen.Scroll>
    </Screen>
  )
}

function PhaseBody({ phase, pairing }: { phase: PairPhase; pairing: Pairing }) {
  const t = useT()
  const email = useSessionStore(({ status, email }) => (status === 'signedIn' ? email : null))
  // In `failed` the scanner is already back, and this makes the code just refused count again
  // without a wait. `claim` shows no scanner, so there the button is the way on.
  const scanAgain = <Button label={t('pair.again')} onPress={pairing.scanAgain} />
  switch (phase.kind) {
    case 'scan':
      return null
    case 'looking':
      return <Working>{t('pair.looking')}</Working>
    case 'busy':
      return <Working>{t('pair.busy')}</Working>
    // Nothing is known about the account yet, and the code is still unused. Going on uses it, and
    // the account is then asked about in `confirm`.
    case 'offer':
      return (
        <>
          <Words strong>{t('pair.offer')}</Words>
          {email && <Words>{t('pair.offerKeeps', { email })}</Words>}
          <Answers
            yes={t('pair.continue')}
            onYes={() => pairing.goOn(phase.code)}
            no={t('pair.notNow')}
            onNo={pairing.decline}
          />
        </>
      )
    // The code is still unused here, so a refusal leaves no token behind. The offer goes along
    // with the agreement because the grant may name another account, which has to be asked about
    // again.
    case 'ask':
      return (
        <Question
          details={phase.offer}
          onYes={() => void pairing.agreeToOffer(phase.code, phase.offer)}
          onNo={pairing.decline}
        />
      )
    // The code is used up and the grant already holds a token, so declining here has to revoke it.
    case 'confirm':
      return (
        <Question
          details={phase.grant}
          onYes={() => void pairing.agreeToGrant(phase.grant)}
          onNo={pairing.decline}
        />
      )
    case 'done':
      return (
        <>
          <Words strong>{t('pair.done')}</Words>
          {phase.email && <Words>{phase.email}</Words>}
        </>
      )
    case 'declined':
      return (
        <Words strong>
          {phase.keeps ? t('pair.declinedKept', { email: phase.keeps }) : t('pair.declined')}
        </Words>
      )
    case 'failed':
      return (
        <>
          <Words strong>{t(phase.text)}</Words>
          {scanAgain}
        </>
      )
    // The link was already opened once when this phase began; the button opens it again.
    case 'claim':
      return (
        <>
          <Words strong>{t('pair.claim')}</Words>
          <Button
            variant="ghost"
            label={t('pair.claimOpen')}
            onPress={() => openLink(phase.url)}
            style={styles.centred}
          />
          {scanAgain}
        </>
      )
  }
}

/** Whose account this phone would be signed in to, and what that changes. */
function Question({
  details: { email, from },
  onYes,
  onNo,
}: {
  /**
   * A `PairGrant` fits here as well, since it also has `email` and `from`; `ask` and `confirm` can
   * therefore share this question.
   */
  details: PairPreview
  onYes: () => void
  onNo: () => void
}) {
  const t = useT()
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  const current = useSessionStore((state) => state.email)
  // The text depends on which of the two details are known: no e-mail but a computer named
  // "Laptop" gives `pair.askNoEmail`, while an e-mail without a computer gives `pair.confirm` and
  // the extra line below it.
  const question = email
    ? from
      ? 'pair.ask'
      : 'pair.confirm'
    : from
      ? 'pair.askNoEmail'
      : 'pair.confirmNoEmail'
  return (
    <>
      <Words strong>{t(question, { email: email ?? '', computer: from ?? '' })}</Words>
      {!from && <Words>{t('pair.confirmFrom')}</Words>}
      <Words>{t('pair.confirmWarn')}</Words>
      {current && !sameAccount(current, email) && (
        <Words>{t('pair.confirmReplaces', { email: current })}</Words>
      )}
      <Answers
        yes={t('pair.agree')}
        onYes={onYes}
        no={t(isSignedIn ? 'pair.keep' : 'pair.notNow')}
        onNo={onNo}
      />
    </>
  )
}

function Answers({ yes, onYes, no, onNo }: { yes: string; onYes: () => void; no: string; onNo: () => void }) {
  return (
    <View style={styles.answers}>
      <Button variant="primary" label={yes} onPress={onYes} style={styles.wide} />
      <Button variant="ghost" label={no} onPress={onNo} style={styles.centred} />
    </View>
  )
}

function Working({ children }: { children: string }) {
  const { accentText } = useTheme()
  return (
    <View style={styles.working}>
      <Spinner color={accentText} size={28} />
      <Words>{children}</Words>
    </View>
  )
}

/**
 * The strong line is a polite live region, so a screen reader can speak the news of a phase
 * without cutting off what it is saying.
 */
function Words({ children, strong = false }: { children: ReactNode; strong?: boolean }) {
  return strong ? (
    <Txt aria-live="polite" font="semibold" size={18} line={26} align="center">
      {children}
    </Txt>
  ) : (
    <Hint size={14.5} line={21} align="center">
      {children}
    </Hint>
  )
}

const styles = StyleSheet.create({
  // 480 for the content, and the gutters.
  column: { alignSelf: 'center', width: '100%', maxWidth: 520 },
  phase: { gap: 16 },
  working: { alignItems: 'center', gap: 14, paddingVertical: 40 },
  answers: { gap: 8, marginTop: 8 },
  wide: { alignSelf: 'stretch' },
  centred: { alignSelf: 'center' },
  mascot: { marginVertical: 20 },
})
