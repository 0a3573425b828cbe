/*
 * Lets the person choose a photo, add a phrase and start or stop the answer. `pick` stores a
 * checked photo in `unsent`, and `show` hands it to `send` of `useScene` with the phrase and its
 * language. The phase that comes back decides whether the main button sends or stops, and the rest
 * of that state goes to `SceneAnswer`. Problems with picking or dictation stay here in `error`,
 * apart from failures of the answer.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { Image, type ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { Hint, Txt } from '../../controls/Txt'
import { keyInBrowser, useInPlace } from '../../controls/useInPlace'
import { useLang, useT } from '../../languages/useT'
import { personKeyNow } from '../../session/personKey'
import { useSession } from '../../session/sessionStore'
import { useGoingBack, useTyped } from '../../session/typed'
import { unsent } from '../../session/unsent'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { Dictate } from '../Dictate'
import { useGutter } from '../gutter'
import { SceneAnswer } from './SceneAnswer'
import { pickScenePhoto, type ScenePhoto, type ScenePick } from './scenePhoto'
import { pickLanguage } from './sceneRules'
import { useScene } from './useScene'

/**
 * `pick` looks the text up by the problem's name, so a new problem in `ScenePick` needs an entry
 * here.
 */
const PROBLEMS = {
  camera_permission: 'show.cameraPermission',
  image_type: 'show.imageType',
  image_too_big: 'show.imageTooBig',
  image_unreadable: 'show.imageUnreadable',
} as const

const UNREADABLE: ScenePick = { kind: 'problem', problem: 'image_unreadable' }

/**
 * Kept outside the component, so the photo is still there when a link has replaced the screen and
 * the person returns.
 */
const { useValue: usePhoto, change: changePhoto } = unsent<ScenePhoto | null>(null)
const setPhoto = (photo: ScenePhoto | null) => changePhoto(() => photo)

/** The person shows the mascot a photo, and hears what it makes of it. */
export function ShowScreen() {
  const t = useT()
  const lang = useLang()
  const theme = useTheme()
  const gutter = useGutter()
  const animated = !useStill()
  const { isSignedIn } = useSession()
  // Without `send` and `stop`, what remains is the state that `SceneAnswer` takes as its props.
  const { send, stop, ...answer } = useScene()
  const photo = usePhoto()
  const [phrase, setPhrase] = useTyped('show', '')
  const [error, setError] = useState('')
  const column = useRef<ScrollView>(null)
  // Covers the time until the last clip has ended, not just the request, so no other photo can be
  // picked while the answer is still heard.
  const isBusy = answer.phase === 'sending' || answer.phase === 'talking'
  const box = { backgroundColor: theme.surface, borderColor: theme.border }

  // Going back gives the attempt up. Other ways off the screen keep the phrase and the photo.
  useGoingBack(() => {
    setPhrase('')
    setPhoto(null)
  })

  // A cancelled pick matches neither branch: the earlier photo stays, and only the old error is
  // gone.
  async function pick(from: 'camera' | 'library'): Promise<void> {
    setError('')
    // The picker can stay open while the session changes. The key is read before the wait and
    // compared after it, so one person's photo does not end up with the next.
    const person = personKeyNow()
    // A rejection at any step of picking is told as an unreadable photo, so `pick` does not reject
    // for it.
    const picked = await pickScenePhoto(from).catch(() => UNREADABLE)
    if (person !== personKeyNow()) return
    if (picked.kind === 'photo') setPhoto(picked.photo)
    else if (picked.kind === 'problem') setError(t(PROBLEMS[picked.problem]))
  }

  // The second tap of a double tap on "Show" would stop the answer.
  const inPlace = useInPlace([isBusy ? 'stop' : 'show'])
  // The field's submit comes here too, past the disabled state of the button, so the photo is
  // checked again.
  function show(): void {
    if (!photo) return
    setError('')
    // `send` turns a failed request into its own state, so nothing is awaited here. "Что это?" is
    // answered in Russian under any interface language; an empty phrase keeps the interface's.
    void send(photo, phrase, pickLanguage(phrase, lang))
  }

  // While busy the main button is never disabled, so that the answer can be stopped; otherwise it
  // needs a photo and a session. Dictated words join the typed ones with one space: "What is " and
  // "this" give "What is this", and an empty field gives just "this".
  return (
    <Screen title={t('show.title')} subtitle={t('show.subtitle')}>
      <Screen.Scroll
        ref={column}
        gutter={gutter}
        // The answer grows below the window's edge.
        onContentSizeChange={() => isBusy && column.current?.scrollToEnd({ animated })}
      >
        {!isSignedIn && (
          <View style={[styles.card, box]}>
            <Hint>{t('show.signIn')}</Hint>
            <Button
              variant="primary"
              label={t('show.signInButton')}
              onPress={() => router.push('/sign-in')}
            />
          </View>
        )}
        <View style={[styles.photo, box]}>
          {photo ? (
            <Image
              source={{ uri: photo.uri }}
              resizeMode="cover"
              accessible
              accessibilityLabel={t('show.photoA11y')}
              style={StyleSheet.absoluteFill}
            />
          ) : (
            <Hint align="center">{t('show.hint')}</Hint>
          )}
        </View>
        <View style={styles.row}>
          <Button
            variant={photo ? 'ghost' : 'primary'}
            icon="plus"
            label={t(photo ? 'show.retake' : 'show.camera')}
            disabled={isBusy}
            onPress={() => pick('camera')}
            style={styles.grows}
          />
          <Button
            variant="ghost"
            icon="attach"
            label={t('show.library')}
            disabled={isBusy}
            onPress={() => pick('library')}
            style={styles.grows}
          />
        </View>
        <View style={styles.row}>
          <Field
            multiline
            blurOnSubmit
            value={phrase}
            onChangeText={setPhrase}
            placeholder={t('show.ph')}
            onSubmit={show}
            style={styles.fills}
          />
          <Dictate
            compact
            onText={(words) => setPhrase((old) => `${old.trim()} ${words}`.trim())}
            onError={setError}
          />
        </View>
        {!!error && (
          <Txt role="alert" size={13.5} line={19} color="neg">
            {error}
          </Txt>
        )}
        <Button
          key={keyInBrowser(isBusy ? 'stop' : 'show')}
          variant={isBusy ? 'block' : 'primary'}
          icon={isBusy ? 'stop' : 'ai'}
          label={t(isBusy ? 'show.stop' : 'show.send')}
          disabled={!isBusy && !(photo && isSignedIn)}
          onPress={inPlace ? (isBusy ? stop : show) : undefined}
          style={styles.main}
        />
        <SceneAnswer {...answer} />
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Colours come from `box`, as they change with the theme. `overflow` cuts the image, which fills
 * its frame absolutely, to the rounded corners.
 */
const styles = StyleSheet.create({
  card: { padding: 16, gap: 12, borderWidth: 1, borderRadius: 18 },
  photo: {
    height: 220,
    padding: 24,
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 20,
    overflow: 'hidden',
  },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  grows: { flexGrow: 1, flexShrink: 1, paddingHorizontal: 8 },
  fills: { flex: 1 },
  main: { alignSelf: 'stretch' },
})
