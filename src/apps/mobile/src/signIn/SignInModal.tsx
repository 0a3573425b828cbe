import { router, useNavigation } from 'expo-router'
import { KeyboardAvoidingView, ScrollView, StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { FixedText } from '../controls/FixedText'
import { DESKTOP_URL, DESKTOP_WIDTH } from '../controls/frame/desktopOffer'
import { useInsets } from '../controls/frame/insets'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { useLayout } from '../controls/frame/windowLayout'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { setLang, useLang } from '../languages/language'
import { openOutside } from '../platform/links'
import { logFailure } from '../service/failure'
import { useSessionStore } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { SignInSurface } from './SignInSurface'
import { QuietButton } from './signInControls'
import { BACK_SLOP, LANGUAGE_SLOP } from './touch'
import { WelcomeBoko } from './WelcomeBoko'

const COPY = {
  en: {
    back: 'Back',
    other: { lang: 'ru', code: 'RU', label: 'Переключить на русский' },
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
} as const

/** The tabs lie beneath every screen, and lead who is signed out straight back here. */
const TABS = '(tabs)'

/** Whether the person came from a screen that they can return to. */
function useCanReturn(): boolean {
  const { routes, index } = useNavigation<{
    getState(): { routes: { name: string }[]; index: number }
  }>().getState()
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  const beneath = routes[index - 1]?.name
  return beneath !== undefined && (isSignedIn || beneath !== TABS)
}

/** Where the body of the sign-in screen stands. */
export const scrollJustify = (tablet: boolean) => (tablet ? 'center' : 'flex-start')

export function SignInModal() {
  const theme = useTheme()
  const copy = COPY[useLang()]
  const { top, bottom } = useInsets()
  const { tablet, width } = useLayout()
  const canReturn = useCanReturn()
  const passEnded = useSessionStore((state) => state.passEnded)

  return (
    <KeyboardAvoidingView behavior="padding" style={{ flex: 1, backgroundColor: theme.bg }}>
      <View style={[styles.header, { paddingTop: top + 12 }]}>
        {canReturn ? (
          <Press aria-label={copy.back} hitSlop={BACK_SLOP} onPress={leaveScreen} style={styles.back}>
            <Icon name="chevron" size={16} color={theme.ink1} style={styles.turned} />
          </Press>
        ) : (
          <View style={[styles.dot, { backgroundColor: theme.accent }]} />
        )}
        <FixedText style={[styles.wordmark, { color: theme.ink2, fontFamily: theme.type.weight.monoMedium }]}>
          CORVANE
        </FixedText>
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
          <FixedText style={{ color: theme.ink1, fontFamily: theme.type.weight.monoMedium, fontSize: 12 }}>
            {copy.other.code}
          </FixedText>
        </Press>
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={[
          styles.body,
          { justifyContent: scrollJustify(tablet), paddingBottom: bottom + 24 },
        ]}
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
              <FixedText
                style={[styles.noticeText, { color: theme.ink1, fontFamily: theme.type.family.sans }]}
              >
                {copy.passEnded}
              </FixedText>
            </View>
          )}
          <SignInSurface onDone={leaveScreen} />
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
            <FixedText style={[styles.scanText, { color: theme.ink, fontFamily: theme.type.weight.medium }]}>
              {copy.scan}
            </FixedText>
          </Press>
          {width >= DESKTOP_WIDTH && (
            <QuietButton
              label={`${copy.desktop} ↗`}
              onPress={() => {
                openOutside(DESKTOP_URL).catch((failure) => logFailure('sign-in', failure))
              }}
            />
          )}
        </View>
      </ScrollView>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 20, paddingBottom: 8 },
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
  wordmark: { flex: 1, fontSize: 11, letterSpacing: 3.5 },
  language: {
    width: 40,
    height: 36,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flexGrow: 1, alignItems: 'center', paddingHorizontal: 20, paddingTop: 12 },
  column: { width: '100%', maxWidth: 420, gap: 24 },
  notice: { borderWidth: 1, borderRadius: 14, padding: 14 },
  noticeText: { fontSize: 13.5, lineHeight: 20 },
  scan: {
    alignSelf: 'center',
    minHeight: 46,
    paddingHorizontal: 22,
    borderRadius: 23,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  scanText: { fontSize: 14, textAlign: 'center' },
})
