/*
 * Draws the sign-in screen: a header with the way back and the language switch, then the mascot, a
 * notice if a connection has ended, the form and the QR button. Two hooks hold the logic. One
 * looks at the navigation stack to decide whether a way back makes sense; the other closes the
 * screen once after a sign-in, whether the form reports it or the session store shows it. Both
 * rest on the session status, so a change there can alter the header and close the screen.
 */
import { router, useIsFocused, useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { DESKTOP_URL, DESKTOP_WIDTH } from '../controls/frame/desktopOffer'
import { useInsets } from '../controls/frame/insets'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useLayout } from '../controls/frame/windowLayout'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { type Lang, setLang } from '../languages/language'
import { openOutside } from '../platform/links'
import { logFailure } from '../service/failure'
import { useSessionStore } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { wasLedHere } from './ledHere'
import { SignInSurface } from './SignInSurface'
import { QuietButton } from './signInControls'
import { BACK_SLOP, LANGUAGE_SLOP } from './touch'
import { WelcomeBoko } from './WelcomeBoko'

/**
 * The entry "other" describes the language to switch to, and its label is written in that
 * language, for whoever cannot read the present one.
 */
const useCopy = defineCopy({
  en: {
    back: 'Back',
    other: { lang: 'ru' as Lang, code: 'RU', label: 'Переключить на русский' },
    passEnded:
      'This phone was signed out: a QR connection ends after two weeks without use, after three months at most, or when it is removed in Device Center. Show the QR on your computer to connect this phone again.',
    scan: 'Sign in with a QR from your computer',
    desktop: 'Open the desktop workspace',
  },
  ru: {
    back: 'Назад',
    other: { lang: 'en', code: 'EN', label: 'Switch to English' },
    passEnded:
      'Этот телефон вышел из аккаунта: подключение по QR заканчивается после двух недель без использования, через три месяца в любом случае или если его убрали в Device Center. Покажи QR на компьютере и подключи телефон снова.',
    scan: 'Войти по QR с компьютера',
    desktop: 'Открыть версию для компьютера',
  },
})

/** The tabs lie beneath every screen, and lead who is signed out straight back here. */
const TABS = '(tabs)'

/** Whether the person came from a screen that they can return to. */
function useCanReturn(): boolean {
  const { routes, index } = useNavigation<{
    getState(): { routes: { name: string }[]; index: number }
  }>().getState()
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  // With the stack ["(tabs)", "sign-in"] the index is 1 and this gives "(tabs)". For the lowest
  // screen it looks at -1 and gives undefined, which means no way back.
  const beneath = routes[index - 1]?.name
  // A signed-in person is not led back here by the tabs, so for them the tabs are a place to
  // return to.
  return beneath !== undefined && (isSignedIn || beneath !== TABS)
}

/**
 * Gives what closes the form after a sign-in. It also closes by itself when the person was signed in some other way:
 * on the screen that lay over it, or in another tab.
 */
function useLeaveSignedIn(): () => void {
  const status = useSessionStore((session) => session.status)
  const isFocused = useIsFocused()
  // Remembers that the person was signed out while this screen was there. Without it, somebody who
  // opens the screen while signed in would be sent away at once.
  const [wasSignedOut, noteSignedOut] = useState(false)
  // Sets state during the render, which React answers by rendering again; the check of
  // wasSignedOut is what ends that loop.
  if (status === 'signedOut' && !wasSignedOut) noteSignedOut(true)
  // Another tab may have signed somebody in before this screen was there.
  useEffect(() => {
    // In that case the status may never be "signedOut" here, so having been led to the sign-in
    // counts as proof instead.
    if (wasLedHere()) noteSignedOut(true)
  }, [])
  // One sign-in can arrive twice, from the form and from the store. A second leave would also
  // close the screen beneath, so the first one locks it for as long as this screen is mounted.
  const hasLeft = useRef(false)
  const leave = () => {
    if (hasLeft.current) return
    hasLeft.current = true
    leaveScreen()
  }
  // Waits for focus, because leaving while another screen lies on top could close that one
  // instead. When this screen comes into view again, the value turns true and the effect runs.
  const isOver = wasSignedOut && status === 'signedIn' && isFocused
  // leave is a new function on each render; as an effect event it stays out of the dependencies,
  // so the effect follows isOver alone.
  const leaveNow = useEffectEvent(leave)
  useEffect(() => {
    if (isOver) leaveNow()
  }, [isOver])
  return leave
}

/** Where the body of the sign-in screen stands. */
export const scrollJustify = (tablet: boolean) => (tablet ? 'center' : 'flex-start')

export function SignInModal() {
  const theme = useTheme()
  const copy = useCopy()
  const { bottom } = useInsets()
  const { tablet, width } = useLayout()
  const passEnded = useSessionStore((state) => state.passEnded)
  // Goes to the form as onDone, and works by itself as well when the form is not the one that
  // signed the person in.
  const leaveSignedIn = useLeaveSignedIn()

  return (
    <Screen header={<Header />}>
      <Screen.Scroll
        dismissKeyboard
        gutter={20}
        top={12}
        style={[styles.body, { justifyContent: scrollJustify(tablet), paddingBottom: bottom + 24 }]}
      >
        <View style={styles.column}>
          <WelcomeBoko />
          {passEnded && (
            <View
              testID="pass-ended"
              style={[
                styles.notice,
                { backgroundColor: alpha(theme.accent, 0.12), borderColor: alpha(theme.accent, 0.45) },
              ]}
            >
              <Txt size={13.5} line={20} color="ink1">
                {copy.passEnded}
              </Txt>
            </View>
          )}
          <SignInSurface onDone={leaveSignedIn} />
          <Press
            testID="scan-qr"
            shrinks
            onPress={() => router.push('/pair')}
            style={({ pressed, hovered }) => [
              styles.scan,
              { borderColor: theme.borderStrong },
              (pressed || hovered) && { backgroundColor: alpha(theme.ink, 0.06) },
            ]}
          >
            <Txt font="medium" size={14} align="center">
              {copy.scan}
            </Txt>
          </Press>
          {width >= DESKTOP_WIDTH && (
            <QuietButton
              label={`${copy.desktop} ↗`}
              onPress={() => {
                // A failure to open is only logged; the sign-in screen stays usable as it is.
                openOutside(DESKTOP_URL).catch((failure) => logFailure('sign-in', failure))
              }}
            />
          )}
        </View>
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Without a way back, a dot in the accent colour takes the place of the arrow. The language button
 * changes the language for the app through setLang, not just for this screen's copy.
 */
function Header() {
  const theme = useTheme()
  const copy = useCopy()
  const canReturn = useCanReturn()
  return (
    <View style={styles.header}>
      {canReturn ? (
        <Press aria-label={copy.back} hitSlop={BACK_SLOP} onPress={leaveScreen} style={styles.back}>
          <Icon name="chevron" size={16} color={theme.ink1} style={styles.turned} />
        </Press>
      ) : (
        <View style={[styles.dot, { backgroundColor: theme.accent }]} />
      )}
      <Txt fixed font="monoMedium" size={11} color="ink2" style={styles.wordmark}>
        CORVANE
      </Txt>
      <Press
        aria-label={copy.other.label}
        hitSlop={LANGUAGE_SLOP}
        onPress={() => setLang(copy.other.lang)}
        style={({ pressed, hovered }) => [
          styles.language,
          { borderColor: theme.border },
          (pressed || hovered) && { backgroundColor: alpha(theme.ink, 0.06) },
        ]}
      >
        <Txt fixed font="monoMedium" color="ink1" size={12}>
          {copy.other.code}
        </Txt>
      </Press>
    </View>
  )
}

/**
 * The wordmark takes the free width and so pushes the language button to the right edge. The body
 * grows to fill the scroll area, without which centring it on a tablet would have no spare height
 * to work with. The chevron is turned by 180 degrees to serve as the back arrow.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 20,
    paddingTop: 12,
    paddingBottom: 8,
  },
  back: {
    width: 32,
    height: 40,
    marginLeft: -8,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  turned: { transform: [{ rotate: '180deg' }] },
  dot: { width: 8, height: 8, borderRadius: 4 },
  wordmark: { flex: 1, letterSpacing: 3.5 },
  language: {
    width: 40,
    height: 36,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flexGrow: 1, alignItems: 'center' },
  column: { width: '100%', maxWidth: 420, gap: 24 },
  notice: { borderWidth: 1, borderRadius: 14, padding: 14 },
  scan: {
    alignSelf: 'center',
    minHeight: 46,
    paddingHorizontal: 22,
    borderRadius: 23,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
