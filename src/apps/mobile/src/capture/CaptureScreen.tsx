/*
 * Collects text from the share sheet, route parameters, the clipboard and typing in one field, and
 * saves the links in it. A save writes to the device's queue first and only then tries to send, so
 * a failed send still counts as saved. A share is saved without a press once there is an owner,
 * while text from other ways waits for the button. Closing drops both the field and the share.
 */
import { CAPTURE_TEXT_MAX, captureLinks } from '@corvane/core/capture/links'
import { router } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Field } from '../controls/inputs/Field'
import { Hint } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useBackButton } from '../platform/backButton'
import { pasteText } from '../platform/clipboard'
import { sayFailure } from '../service/failure'
import { captureOwner, useCaptureOwner } from '../session/captureOwner'
import { useSession } from '../session/sessionStore'
import { useTyped } from '../session/typed'
import { captureQueue, flushCapture } from './captureQueue'
import { withoutText, withText } from './captureText'
import { ErrorLine, StatusLine } from './Outcome'
import { useSharedText } from './useSharedText'

/** Queues the links found in a text and gives their number. The text goes along, unless it is nothing but the link. */
async function queueLinks(owner: string, input: string): Promise<number> {
  const urls = captureLinks(input)
  await captureQueue.enqueue(owner, urls, input.trim() === urls[0] ? '' : input)
  return urls.length
}

/** Saves pasted or shared links: on the device first, then in the Library. */
export function CaptureScreen() {
  const t = useT()
  const params = useRouteParams('incoming', 'text', 'url')
  const { isSignedIn } = useSession()
  const hasOwner = useCaptureOwner() !== null
  const shared = useSharedText(params.incoming === '1')
  // The text parameter wins when the route carries both.
  const linked = params.text || params.url
  // The typed text outlives this screen, so `close` has to empty it explicitly.
  const [text, setText] = useTyped('capture', '')
  // A share may arrive while an earlier text is being saved.
  const [running, setRunning] = useState(0)
  const [status, setStatus] = useState('')
  const [error, setError] = useState('')
  const busy = running > 0

  /** Shared, linked and pasted text goes below what the field holds already, which may not be saved yet. */
  function add(more: string) {
    // Works from the current value, so two additions in a row both arrive. The old status and
    // error go, since they spoke of the earlier content.
    setText((now) => withText(now, more))
    setStatus('')
    setError('')
  }

  function save(input: string) {
    // Taken once, so that queueing and sending use the same owner even if the account changes on
    // the way.
    const owner = captureOwner()
    if (!owner) return
    setRunning((count) => count + 1)
    setStatus('')
    setError('')
    queueLinks(owner, input)
      .then(async (n) => {
        // Runs only after the links are queued, so a failed write leaves both the share and the
        // field as they were. It names the text known when the save began, which lets a share that
        // arrived meanwhile stay.
        await shared.clear(shared.text)
        // What stood or came beside it stays.
        setText((now) => withoutText(now, input))
        // Reports the local save before the network is tried. A flush that fails becomes `false`
        // here and leads to the offline message, not to the error line.
        setStatus(t('capture.savedHere', { n }))
        const isSent = await flushCapture(owner).then(
          () => true,
          () => false,
        )
        // After a change of account the result belongs to someone else, so it is not shown.
        if (captureOwner() === owner) setStatus(t(isSent ? 'capture.savedCloud' : 'capture.savedOffline'))
      })
      .catch((failure) => setError(sayFailure(failure, t, 'capture.failed', 'capture')))
      .finally(() => setRunning((count) => count - 1))
  }

  // The last share handed to `save`. It keeps a share from being saved again when the effect
  // reruns with the same text.
  const lastSaved = useRef('')
  // Effect events see the latest render without being dependencies, so the effects below run for
  // new text or a new owner, not for each render.
  const saveShared = useEffectEvent(save)
  const take = useEffectEvent(add)
  useEffect(() => {
    if (linked) take(linked)
  }, [linked])
  // Signed out, a share is put in the field but not noted in lastSaved, so the effect saves it
  // when an owner appears. An empty share resets the note, and the same link can then be shared
  // and saved once more.
  useEffect(() => {
    if (!shared.text) lastSaved.current = ''
    if (shared.text === lastSaved.current) return
    take(shared.text)
    if (!hasOwner) return
    lastSaved.current = shared.text
    saveShared(shared.text)
  }, [shared.text, hasOwner])

  const paste = () => pasteText().then(add, () => setError(t('capture.pasteFailed')))
  // Leaves only after the share has been cleared. The call names no text, unlike the one after a
  // save.
  const close = () => {
    setText('')
    return shared.clear().then(() => leaveScreen())
  }
  // A share that stayed behind would be saved at the next visit.
  useBackButton(close)

  return (
    <Screen title={t('capture.title')} onBack={close}>
      <Screen.Scroll>
        <Hint>{t('capture.hint')}</Hint>
        <Field
          multiline
          name={t('capture.field')}
          placeholder={t('capture.placeholder')}
          autoCapitalize="none"
          maxLength={CAPTURE_TEXT_MAX}
          value={text}
          onChangeText={setText}
        />
        <Button label={t('capture.paste')} disabled={busy} onPress={paste} />
        {isSignedIn ? (
          <Button
            variant="primary"
            label={t('capture.save')}
            disabled={busy || !text.trim()}
            loading={busy}
            onPress={() => save(text)}
            style={styles.wide}
          />
        ) : (
          <Button
            variant="primary"
            label={t('capture.signInSave')}
            onPress={() => router.push('/sign-in')}
            style={styles.wide}
          />
        )}
        <StatusLine text={status} />
        <ErrorLine text={error} />
        <View style={styles.ways}>
          <Button
            variant="ghost"
            label={t('capture.openLibrary')}
            onPress={() => router.replace('/library')}
          />
          <Button variant="ghost" label={t('capture.close')} onPress={close} />
        </View>
      </Screen.Scroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  wide: { alignSelf: 'stretch' },
  ways: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
})
