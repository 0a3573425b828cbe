/*
 * Draws the profile behind RequireAuth: the person on top, then rows that lead to other screens or
 * change a setting in place, and the sign-out at the end. Rows with a state of their own are
 * separate components that read it through hooks, so Profile passes them nothing. The settings are
 * kept by the modules those hooks come from; the one state held here is whether a sign-out is
 * running.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { ListItem } from '../controls/cards/ListItem'
import { setLayoutPref, useResolvedLayout } from '../controls/frame/layoutPref'
import { Screen } from '../controls/frame/Screen'
import { Avatar } from '../controls/pictures/Avatar'
import { Txt } from '../controls/Txt'
import { useNodes } from '../data/portQueries'
import { buildLabel } from '../feedback/buildInfo'
import { defineCopy } from '../languages/defineCopy'
import { setLang, useLang, useLangAsk } from '../languages/language'
import { useT } from '../languages/useT'
import { toggleIsland, useIsland } from '../notify/island'
import { useGuideText } from '../permissions/permissionCopy'
import { logFailure } from '../service/failure'
import { useSession } from '../session/sessionStore'
import { RequireAuth } from '../signIn/RequireAuth'
import { useThemeControls } from '../theme/useTheme'
import { InstallHint } from './InstallHint'
import { PublicPageRows } from './PublicPageRows'
import { PushRow } from './PushRow'
import { WorkspaceRows } from './WorkspaceRows'

const useCopy = defineCopy({
  en: {
    buffer: 'Buffer',
    bufferHint: 'Text and links between this phone and your computer, shared log',
    permissionsHint: 'Microphone, camera, notifications: what is on and how to turn it on',
    island: 'BOKO in the Dynamic Island',
    islandOn: 'your Mac agents on the island and lock screen',
    islandOff: 'off',
    language: 'English · tap for Русский',
    deletion: 'Delete account',
  },
  ru: {
    buffer: 'Буфер',
    bufferHint: 'Текст и ссылки между телефоном и компьютером, общий лог',
    permissionsHint: 'Микрофон, камера, уведомления: что включено и как включить',
    island: 'BOKO в Dynamic Island',
    islandOn: 'агенты мака на островке и экране блокировки',
    islandOff: 'выключено',
    language: 'Русский · нажмите для English',
    deletion: 'Удаление аккаунта',
  },
})

/** For a person whose device speaks neither language. */
const LANGUAGE_ASK = 'Your device language is not available yet. English for now, tap to switch to Русский.'

/** Who is signed in, and what belongs to the account and to this phone. Signing out leads to the sign-in. */
export const ProfileScreen = () => (
  <RequireAuth>
    <Profile />
  </RequireAuth>
)

/**
 * InstallHint draws nothing where no controller is provided, so it can stand here without a check
 * for the platform.
 */
function Profile() {
  const t = useT()
  const copy = useCopy()
  const guide = useGuideText()
  return (
    <Screen kind="modal" title={t('profile.title')}>
      <Screen.Scroll gutter={18} gap={0} bottom={40}>
        <Person />
        <View style={styles.rows}>
          <View>
            <WorkspaceRows />
            <PublicPageRows />
          </View>
          <ListItem
            title={t('profile.ai')}
            subtitle={t('profile.aiSub')}
            leading="grid"
            onPress={() => router.push('/ai-accounts')}
          />
          <ComputerRow />
          <ListItem
            title={copy.buffer}
            subtitle={copy.bufferHint}
            leading="link"
            onPress={() => router.push('/buffer')}
          />
          <PushRow />
          <ListItem
            title={guide('guide.badge')}
            subtitle={copy.permissionsHint}
            leading="shield"
            onPress={() => router.push('/permissions')}
          />
          <IslandRow />
          <LayoutRow />
          <LanguageRow />
          <ThemeRow />
          <ListItem
            title={t('feedback.title')}
            subtitle={t('nav.hint.feedback')}
            leading="chat"
            tone="accent"
            onPress={() => router.push('/feedback')}
          />
        </View>
        <InstallHint />
        <Button
          variant="ghost"
          label={copy.deletion}
          onPress={() => router.push('/account-deletion')}
          style={styles.deletion}
        />
        <SignOut />
        <Txt selectable font="mono" size={10.5} align="center" color="ink3" style={styles.build}>
          {buildLabel()}
        </Txt>
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * An empty e-mail is treated like a missing one, as with a token that has no address. A mode other
 * than 'token' is described as a cookie sign-in.
 */
function Person() {
  const t = useT()
  const { email, mode } = useSession()
  return (
    <View style={styles.person}>
      <Avatar email={email} size={92} />
      <Txt numberOfLines={1} font="monoMedium" size={14.5} style={styles.email}>
        {email || t('profile.noEmail')}
      </Txt>
      <Txt font="mono" size={11} color="ink3" style={styles.mode}>
        {t(mode === 'token' ? 'profile.viaToken' : 'profile.viaCookie')}
      </Txt>
    </View>
  )
}

/**
 * Prefers the first machine that is online, and otherwise takes the first of the list: with a
 * asleep and b online it shows b in the positive tone, with both asleep it shows a in the neutral
 * one.
 */
function ComputerRow() {
  const t = useT()
  const { data: machines } = useNodes()
  const online = machines?.find((machine) => machine.online)
  const machine = online ?? machines?.[0]
  // The subtitle has three cases: the machine's name or, failing that, its id; the words for no
  // machine when the list is empty; and nothing while the list is undefined, so that a list not
  // yet read is not called empty.
  return (
    <ListItem
      title={t('profile.machine')}
      subtitle={machine ? machine.name || machine.id : machines && t('profile.noMachine')}
      leading="grid"
      tone={online ? 'pos' : 'neutral'}
      onPress={() => router.push('/machine')}
    />
  )
}

function IslandRow() {
  const copy = useCopy()
  const { supported, on, trouble } = useIsland()
  // Trouble keeps the row visible even where the island is not supported, because the row is where
  // the reason is told. It also takes the place of the on or off words.
  if (!supported && !trouble) return null
  return (
    <ListItem
      title={copy.island}
      subtitle={trouble || (on ? copy.islandOn : copy.islandOff)}
      leading="grid"
      tone={on ? 'pos' : 'neutral'}
      onPress={toggleIsland}
    />
  )
}

function LayoutRow() {
  const t = useT()
  const isDesktop = useResolvedLayout() === 'desktop'
  // isDesktop holds the layout from before the press, also after the preference is set. A change
  // to desktop therefore opens its screen as well, while a change to phone just stores the choice.
  const change = () => {
    setLayoutPref(isDesktop ? 'phone' : 'desktop')
    if (!isDesktop) router.push('/desktop')
  }
  return (
    <ListItem
      title={t('layout.title')}
      subtitle={
        isDesktop
          ? `${t('layout.nowDesktop')}. ${t('layout.toPhone')}`
          : `${t('layout.nowPhone')}. ${t('layout.toDesktop')}`
      }
      leading="code"
      onPress={change}
    />
  )
}

/**
 * While the app still asks about the language, the row takes the accent tone and shows the fixed
 * English question. Otherwise copy.language names the current language and, in the other one, what
 * a tap does.
 */
function LanguageRow() {
  const t = useT()
  const lang = useLang()
  const copy = useCopy()
  const asks = useLangAsk()
  return (
    <ListItem
      title={t('profile.language')}
      subtitle={asks ? LANGUAGE_ASK : copy.language}
      leading="form"
      tone={asks ? 'accent' : 'neutral'}
      onPress={() => setLang(lang === 'en' ? 'ru' : 'en')}
    />
  )
}

function ThemeRow() {
  const t = useT()
  const { scheme, toggleScheme } = useThemeControls()
  return (
    <ListItem
      title={t('profile.theme')}
      subtitle={t(scheme === 'dark' ? 'profile.themeDark' : 'profile.themeLight')}
      leading="canvas"
      onPress={toggleScheme}
    />
  )
}

function SignOut() {
  const t = useT()
  const { signOut } = useSession()
  const [leaving, setLeaving] = useState(false)

  // Does not navigate by itself. The failure is caught and logged here, since nobody awaits a
  // press handler and it would otherwise end as an unhandled rejection.
  const onPress = async () => {
    setLeaving(true)
    try {
      await signOut()
    } catch (failure) {
      logFailure('profile', failure)
    }
    // Reached after a failure too, because the catch does not throw again. The button then gets
    // its first label back and the person can try once more.
    setLeaving(false)
  }

  return (
    <>
      <Button
        icon="x"
        label={t(leaving ? 'profile.signingOut' : 'profile.signOut')}
        loading={leaving}
        onPress={onPress}
      />
      <Txt font="mono" size={10.5} line={16} align="center" color="ink3" style={styles.note}>
        {t('profile.signOutNote')}
      </Txt>
    </>
  )
}

/**
 * The gap in rows lies between its direct children. WorkspaceRows and PublicPageRows share one
 * plain View, so it puts no space between those two.
 */
const styles = StyleSheet.create({
  person: { alignItems: 'center', paddingTop: 8, paddingBottom: 28 },
  email: { maxWidth: '100%', marginTop: 16 },
  mode: { marginTop: 5 },
  rows: { gap: 10 },
  deletion: { alignSelf: 'center', marginTop: 20, marginBottom: 8 },
  note: { opacity: 0.9, marginTop: 14 },
  build: { opacity: 0.65, marginTop: 10 },
})
