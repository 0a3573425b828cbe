/*
 * Turns what the camera reads, or a pasted link, into one result for the owner of the scanner. The
 * state of the camera access picks what is drawn: an empty frame, the picture, an offer to change
 * the access, or a field for the link. Both ways in meet in `read`, which shows a hint for a
 * foreign code and hands anything else it recognises to `onResult`. If that returns true, the
 * scanner stays silent until it is mounted anew; after false it reads on.
 */
import { type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Field } from '../controls/inputs/Field'
import { Hint } from '../controls/Txt'
import { useFilming } from '../filming/filming'
import { defineCopy } from '../languages/defineCopy'
import { type StringKey, useT } from '../languages/useT'
import { openAppSettings } from '../platform/links'
import { QrCamera, useCameraAccess } from '../platform/media/camera'
import { logFailure } from '../service/failure'
import { useTheme } from '../theme/useTheme'
import { readScanned, type Scanned } from './pairLink'

const useCopy = defineCopy({
  en: { noCamera: 'No camera that reads a QR is available here.' },
  ru: { noCamera: 'Здесь нет камеры, чтобы прочитать QR-код.' },
})

interface ScannerProps {
  /** Tells whether the result was taken; a scanner gives away only one. */
  onResult: (result: Scanned, isTyped: boolean) => boolean
}

/** Reads the code of a computer with the camera or, without one, from the pasted link. */
export function Scanner({ onResult }: ScannerProps) {
  const t = useT()
  const copy = useCopy()
  const [permitted, requestAccess] = useCameraAccess()
  const [hasFailed, setHasFailed] = useState(false)
  // A camera that failed to start counts as absent even though access was granted, which brings up
  // the paste field. Nothing resets this before the next mount.
  const access = hasFailed ? 'absent' : permitted
  const [isForeign, setIsForeign] = useState(false)
  // A ref and not state, because the camera may report the same code again before a render; the
  // next call of `read` has to see the change at once.
  const done = useRef(false)
  // Android takes the camera from this picture when the feedback tool films above it, and never gives it back.
  const isFilming = useFilming() !== null

  const read = (text: string, isTyped = false) => {
    if (done.current) return
    const result = readScanned(text)
    if (!result) return
    // A foreign code leaves `done` unset, so the right one can still be read after it.
    if (result.kind === 'foreign') setIsForeign(true)
    else done.current = onResult(result, isTyped)
  }

  // The paste field comes only with `denied` and `absent`; while access can still be asked for,
  // the camera is offered alone.
  return (
    <View style={styles.column}>
      {access === null && <ScannerFrame />}
      {access === 'granted' && (
        <ScannerFrame>
          {!isFilming && <QrCamera onText={read} onFailure={() => setHasFailed(true)} />}
        </ScannerFrame>
      )}
      {access === 'askable' && (
        <CameraOffer text="pair.camera" action="pair.cameraAllow" onPress={requestAccess} />
      )}
      {access === 'denied' && (
        <CameraOffer text="pair.cameraDenied" action="pair.cameraSettings" onPress={openAppSettings} />
      )}
      {access === 'absent' && <Line>{copy.noCamera}</Line>}
      {(access === 'denied' || access === 'absent') && <PastedLink onText={(text) => read(text, true)} />}
      {isForeign && <Line>{t('pair.foreign')}</Line>}
    </View>
  )
}

/** The square in which the camera's picture appears. */
function ScannerFrame({ children }: { children?: ReactNode }) {
  const theme = useTheme()
  // During filming the child is `false`, so the frame gets the plain border, as it does while
  // access is unknown.
  const borderColor = children ? theme.accent : theme.border
  return <View style={[styles.frame, { borderColor, backgroundColor: theme.bg1 }]}>{children}</View>
}

function CameraOffer({
  text,
  action,
  onPress,
}: {
  text: StringKey
  action: StringKey
  onPress: () => Promise<void>
}) {
  const t = useT()
  return (
    <View style={styles.column}>
      <Line>{t(text)}</Line>
      <Button label={t(action)} onPress={() => onPress().catch((failure) => logFailure('camera', failure))} />
    </View>
  )
}

function PastedLink({ onText }: { onText: (text: string) => void }) {
  const t = useT()
  const [link, setLink] = useState('')
  // The keyboard can submit a blank field although the button is disabled then; `readScanned`
  // gives null for it and nothing happens.
  const submit = () => onText(link)
  return (
    <View style={styles.column}>
      <Field
        label={t('pair.paste')}
        value={link}
        onChangeText={setLink}
        placeholder="https://…"
        keyboardType="url"
        autoCapitalize="none"
        autoCorrect={false}
        onSubmit={submit}
      />
      <Button label={t('pair.connect')} disabled={!link.trim()} onPress={submit} />
    </View>
  )
}

function Line({ children }: { children: string }) {
  return (
    <Hint role="status" size={14.5} line={21} color="ink1" align="center">
      {children}
    </Hint>
  )
}

const styles = StyleSheet.create({
  column: { gap: 14, alignSelf: 'stretch' },
  frame: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 340,
    aspectRatio: 1,
    borderRadius: 28,
    borderWidth: 2,
    overflow: 'hidden',
  },
})
