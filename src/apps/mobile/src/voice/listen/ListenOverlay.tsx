/*
 * Shows one recording from `createListening` and turns it, a suggestion or typed words into a
 * single submitted text. The recording opens on mount and its store drives what is drawn, while
 * typing is a local switch that leaves the recording's phase alone. The ways out by button or
 * backdrop meet in `submit`, which closes the recording first and goes on only if it was still
 * open; that is what keeps the callbacks from running twice. An unmount closes the recording too,
 * but calls neither callback.
 */
import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useStore } from 'zustand'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { KeyboardRoom } from '../../controls/frame/keyboard/KeyboardRoom'
import { SHORT_HEIGHT, useLayout } from '../../controls/frame/windowLayout'
import { Icon } from '../../controls/Icon'
import { Field } from '../../controls/inputs/Field'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { Caption, Txt } from '../../controls/Txt'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { permissions } from '../../permissions/permissions'
import { useTyped } from '../../session/typed'
import { useTheme } from '../../theme/useTheme'
import { voiceErrorText } from '../transcription'
import { createListening } from './listening'

const useCopy = defineCopy({
  en: { write: 'Write to BOKO', on: 'Microphone on', off: 'Microphone off' },
  ru: { write: 'Напиши BOKO', on: 'Микрофон включён', off: 'Микрофон выключен' },
})

interface ListenOverlayProps {
  /** Gets the text to send, trimmed and never empty. */
  onSubmit?: (text: string) => void
  /** Called once, however the overlay closes; after `onSubmit`. */
  onDismiss: () => void
  /**
   * Left out, three stock phrases are shown; an empty list shows none.
   */
  suggestions?: string[]
  style?: StyleProp<ViewStyle>
}

/** Lies over a screen and listens at once. A suggestion or a typed text goes the same way as a spoken one. */
export function ListenOverlay({ onSubmit, onDismiss, suggestions, style }: ListenOverlayProps) {
  const theme = useTheme()
  const t = useT()
  const copy = useCopy()
  const insets = useInsets()
  // On a phone that lies on its side, the buttons would be below the window's edge.
  const { landscape, height } = useLayout()
  // Puts the figure beside the panel instead of above it.
  const isLow = landscape && height < SHORT_HEIGHT
  // The function itself is passed, so one recording is made per mount and not one per render.
  const [listening] = useState(createListening)
  const { phase, failure, live } = useStore(listening.store)
  const [typing, setTyping] = useState(false)
  // Outlives the overlay: a draft is still there after an unmount, until `submit` or `leaveTyping`
  // empties it.
  const [draft, setDraft] = useTyped('listen', '')

  // Closing here after `submit` has already closed does nothing, as `close` answers false the
  // second time.
  useEffect(() => {
    void listening.open()
    return () => void listening.close()
  }, [listening])

  // A call may open over it; what was said until then can still be sent.
  useFocusEffect(useCallback(() => listening.letGo, [listening]))

  // The order matters. `close` comes first, so a second press, or words that arrive after a
  // cancel, stop at this line. The draft is then emptied even when another text is sent. Blank
  // text is not submitted but still dismisses, which is how `dismiss` works.
  function submit(text: string): void {
    if (!listening.close()) return
    setDraft('')
    if (text.trim()) onSubmit?.(text.trim())
    onDismiss()
  }
  const dismiss = () => submit('')
  // Null means that transcription failed or the overlay was closed meanwhile. After a failure the
  // overlay stays open, and the store's phase "error" supplies the message.
  async function finish(): Promise<void> {
    const words = await listening.done()
    if (words) submit(words)
  }
  // The microphone goes off before the field appears, but the recording is kept: after a cancel,
  // "done" can still transcribe it. If the microphone was not open yet, `open` ends in the phase
  // "error" instead.
  function type(): void {
    listening.letGo()
    setTyping(true)
  }
  // Returns to the listening view without turning the microphone on again, since `letGo` is final
  // for this recording.
  function leaveTyping(): void {
    setTyping(false)
    setDraft('')
  }

  // Picks the line above the figure and the panel's main text by phase. "recording" covers a
  // microphone that is already off, through the time limit or `letGo`: the status then says so,
  // and "done" is still offered.
  const [status, message] = {
    starting: [t('listen.starting'), t('listen.starting')],
    recording: [live ? copy.on : copy.off, t('listen.tapDone')],
    transcribing: [t('listen.transcribing'), t('listen.transcribingHint')],
    error: [t('listen.couldNotHear'), voiceErrorText(failure, t)],
  }[phase]
  const failed = phase === 'error'
  const panel = { backgroundColor: theme.bg1, borderColor: theme.border }

  // The settings button depends on the shown message being equal to the permission text, so a
  // change to either wording must keep the two the same. A chip submits its own label, which drops
  // whatever was recorded. While recording there is no cancel button; a press beside the panel
  // closes the overlay then.
  const listeningView = (
    <>
      <Icon name="mic" size={22} color={live ? theme.cyber : theme.ink3} style={styles.centred} />
      <Txt
        role={failed ? 'alert' : undefined}
        font={failed ? 'medium' : 'semibold'}
        size={failed ? 14 : 18}
        line={failed ? 20 : 24}
        color={failed ? 'neg' : 'ink'}
        align="center"
      >
        {message}
        {phase === 'recording' && <Txt color="accentText">{'\u00a0▍'}</Txt>}
      </Txt>
      <Caption font="mono" size={11} align="center" style={styles.caption}>
        {t('listen.trySaying')}
      </Caption>
      <View style={styles.row}>
        {(suggestions ?? [t('listen.try1'), t('listen.try2'), t('listen.try3')]).map((text) => (
          <Chip key={text} icon="mic" label={text} onPress={() => submit(text)} />
        ))}
      </View>
      <View style={[styles.row, styles.buttons]}>
        {failed && message === t('listen.permission') && (
          <Button
            variant="primary"
            label={t('listen.openSettings')}
            onPress={() => void permissions().openSettings()}
            style={styles.wholeRow}
          />
        )}
        {phase === 'recording' && (
          <Button
            variant="primary"
            icon="mic"
            label={t('listen.done')}
            onPress={finish}
            style={styles.button}
          />
        )}
        <Button icon="code" label={t('listen.type')} onPress={type} style={styles.button} />
        {phase !== 'recording' && (
          <Button variant="ghost" label={t('listen.cancel')} onPress={dismiss} style={styles.button} />
        )}
      </View>
    </>
  )

  // The keyboard's submit and the button do the same. With an empty draft both close the overlay
  // without sending anything, while cancel only goes back to listening.
  const typingView = (
    <>
      <Field
        multiline
        autoFocus
        blurOnSubmit
        value={draft}
        onChangeText={setDraft}
        placeholder={t('listen.ph')}
        onSubmit={() => submit(draft)}
      />
      <View style={styles.row}>
        <Button variant="ghost" label={t('listen.cancel')} onPress={leaveTyping} style={styles.button} />
        <Button
          variant="primary"
          icon="mic"
          label={t('listen.sendA11y')}
          onPress={() => submit(draft)}
          style={styles.button}
        />
      </View>
    </>
  )

  // The closing area is drawn first and so lies beneath the figure and the panel; the figure lets
  // touches between its children through to it. Taps are handled even with the keyboard open, so a
  // button needs one press and not two.
  return (
    <View style={[StyleSheet.absoluteFill, style]}>
      <Appear style={[StyleSheet.absoluteFill, { backgroundColor: alpha(theme.bg, 0.55) }]}>{null}</Appear>
      <ScrollView
        keyboardShouldPersistTaps="always"
        contentContainerStyle={[styles.middle, isLow && styles.sideBySide, { paddingTop: insets.top + 16 }]}
      >
        <Press aria-label={t('listen.closeA11y')} onPress={dismiss} style={StyleSheet.absoluteFill} />
        <View style={styles.figure}>
          <View aria-live="polite" collapsable={false} style={[styles.status, panel]}>
            {live && <View style={[styles.dot, { backgroundColor: theme.cyber }]} />}
            <Txt font="semibold" size={13.5}>
              {typing ? copy.write : status}
            </Txt>
          </View>
          <Buddy
            size={150}
            halo
            blink
            mood="calm"
            state={live ? 'listening' : phase === 'transcribing' ? 'thinking' : 'idle'}
          />
        </View>
        <View style={[styles.panel, isLow && styles.beside, panel]}>
          {typing ? typingView : listeningView}
        </View>
      </ScrollView>
      <KeyboardRoom least={insets.bottom} />
    </View>
  )
}

/**
 * `flexGrow` on `middle` centres short content and still lets tall content scroll. A `minWidth` of
 * 40% puts two buttons on a row and wraps a third.
 */
const styles = StyleSheet.create({
  middle: { flexGrow: 1, padding: 16, alignItems: 'center', justifyContent: 'center', gap: 24 },
  sideBySide: { flexDirection: 'row', gap: 32 },
  figure: { alignItems: 'center', gap: 24, pointerEvents: 'box-none' },
  beside: { flexShrink: 1 },
  status: {
    minHeight: 36,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 18,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  panel: { width: '100%', maxWidth: 440, padding: 18, gap: 10, borderWidth: 1, borderRadius: 24 },
  centred: { alignSelf: 'center' },
  caption: { marginTop: 6 },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8 },
  buttons: { marginTop: 10 },
  button: { flexGrow: 1, minWidth: '40%' },
  wholeRow: { width: '100%' },
})
