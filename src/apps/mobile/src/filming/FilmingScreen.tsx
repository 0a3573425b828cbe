/*
 * Shows the camera over the app and makes one recording for the request in `filming`. The shutter
 * starts `record`, which waits for the camera; stopping only asks the camera to stop, and the film
 * then arrives through that same wait and leaves through `end`. The close button, the loss of
 * audio focus and a change of route share `close`, which stops a running recording or else ends
 * without a film. After `end` the request is cleared, and the overlay takes this screen away.
 */
import { stopwatch } from '@corvane/core/text/clock'
import { usePathname } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { alpha } from '../controls/colour'
import { useInsets } from '../controls/frame/insets'
import { Press } from '../controls/Press'
import { Layer } from '../controls/sheets/Layer'
import { Hint, Txt } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import { defineCopy } from '../languages/defineCopy'
import { useT } from '../languages/useT'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import { VideoCamera, type VideoCameraHandle } from '../platform/media/videoCamera'
import { keepScreenOn } from '../platform/screenOn'
import { sayFailure } from '../service/failure'
import { useTheme } from '../theme/useTheme'
import { FILM_SECONDS, type Filming, pictureBitRate } from './filming'

const useCopy = defineCopy({
  en: {
    title: 'Camera',
    record: 'Start recording',
    stop: 'Stop recording',
    silent: 'No sound will be recorded: the app may not use the microphone.',
    failed: 'The camera did not start. Another app may be using it, or access to it is blocked.',
  },
  ru: {
    title: 'Камера',
    record: 'Начать запись',
    stop: 'Остановить запись',
    silent: 'Видео запишется без звука: микрофон для приложения закрыт.',
    failed: 'Камера не запустилась. Возможно, её занимает другое приложение или доступ к ней закрыт.',
  },
})

export function FilmingScreen({ filming }: { filming: Filming }) {
  const { lens, round = false, maxBytes, hasSound, end } = filming
  const t = useT()
  const copy = useCopy()
  const theme = useTheme()
  const insets = useInsets()
  const camera = useRef<VideoCameraHandle>(null)
  const [isReady, setReady] = useState(false)
  // In milliseconds, and null while nothing is recorded, so it serves both as the flag and as the
  // start of the clock.
  const [startedAt, setStartedAt] = useState<number | null>(null)
  const [error, setError] = useState('')
  const isRecording = startedAt !== null
  // Passed as the effect itself, so what it returns is the cleanup when the screen goes.
  useEffect(keepScreenOn, [])

  async function record() {
    if (!camera.current) return
    setError('')
    // Set before the camera is asked, so that from here on the shutter and `close` stop this
    // recording, and a second press cannot start another.
    setStartedAt(Date.now())
    try {
      // Stays pending for the whole recording. A stop from elsewhere does not end the request by
      // itself; it makes this line go on.
      const film = await camera.current.record({ bytes: maxBytes, seconds: FILM_SECONDS })
      end(film)
    } catch (failure) {
      // `end` is not called here: the screen stays open with the message, and the person can begin
      // again.
      setStartedAt(null)
      setError(sayFailure(failure, t, 'note.err.recording', 'camera'))
    }
  }
  // What has been recorded is never thrown away.
  const close = () => (isRecording ? camera.current?.stop() : end(null))

  // A notification or an accepted call has led to another screen.
  const path = usePathname()
  // The state keeps its first value, so later paths are compared with the one over which the
  // camera opened.
  const [openedAt] = useState(path)
  // The audio listener is registered once, on mounting. An effect event sees the latest
  // `isRecording`, where a plain closure would keep the first and end without the film.
  const leave = useEffectEvent(close)
  useEffect(() => takeAudioFocus(() => leave()), [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a recording that left no film is over, but not yet closed
  useEffect(() => {
    // A change of route in mid-recording stops the camera first. If that yields a film, `end`
    // closes the screen; if it fails, `isRecording` falls, the effect runs again, and `leave` now
    // ends with null.
    if (path !== openedAt) leave()
  }, [path, openedAt, isRecording])

  // An error takes the place of the note about the missing sound, which returns once the error is
  // cleared.
  const message = error || (hasSound ? '' : copy.silent)
  const veil = alpha(theme.bg, 0.82)
  return (
    <Layer onDismiss={close}>
      <View
        role="dialog"
        aria-modal
        aria-label={copy.title}
        style={[styles.screen, { backgroundColor: theme.bg }]}
      >
        <VideoCamera
          ref={camera}
          lens={lens}
          silent={!hasSound}
          bitRate={pictureBitRate(maxBytes)}
          onReady={() => {
            setReady(true)
            // A camera that comes after a failure takes its message away.
            setError('')
          }}
          onFailure={() => setError(copy.failed)}
        />
        {round && <RoundWindow colour={veil} />}
        <View style={[styles.foot, { paddingBottom: insets.bottom + 24 }]}>
          {message !== '' && (
            <View style={[styles.message, { backgroundColor: veil }]}>
              <Hint role={error ? 'alert' : 'status'} color="ink" align="center">
                {message}
              </Hint>
            </View>
          )}
          <View style={styles.controls}>
            <View style={styles.side}>
              {!isRecording && (
                <Press
                  shrinks
                  onPress={close}
                  style={[styles.pill, styles.close, { backgroundColor: veil, borderColor: theme.border }]}
                >
                  <Txt font="medium">{t('ui.close')}</Txt>
                </Press>
              )}
            </View>
            <Press
              shrinks
              aria-label={isRecording ? copy.stop : copy.record}
              disabled={!isReady}
              onPress={isRecording ? close : record}
              style={[
                styles.shutter,
                { borderColor: theme.ink, backgroundColor: veil },
                !isReady && styles.dimmed,
              ]}
            >
              <View style={[isRecording ? styles.square : styles.disc, { backgroundColor: theme.neg }]} />
            </Press>
            <View style={styles.side}>
              <View style={[styles.pill, { backgroundColor: veil }]}>
                {startedAt === null ? <Time seconds={0} /> : <Elapsed since={startedAt} />}
              </View>
            </View>
          </View>
        </View>
      </View>
    </Layer>
  )
}

/**
 * Calls the clock's hook in a component of its own, so that its ticks draw only this text again
 * and not the camera.
 */
const Elapsed = ({ since }: { since: number }) => <Time seconds={(useClock(500) - since) / 1000} />

/**
 * Capped at the limit, so a recording that takes a moment to finish does not show more than the
 * full length.
 */
const Time = ({ seconds }: { seconds: number }) => (
  <Txt fixed font="mono" size={13} color="ink">
    {`${stopwatch(Math.min(seconds, FILM_SECONDS))} / ${stopwatch(FILM_SECONDS)}`}
  </Txt>
)

/** Veils all but a circle in the middle: a frame so wide that it reaches the corners of the window. */
function RoundWindow({ colour }: { colour: string }) {
  // In a window of 400 by 800 the circle is 376 wide and the border 400, which makes a box of 1176
  // with an outer radius of 588. Inside the border a radius of 188 is left, half of 376, and the
  // corners of the window, about 447 from the middle, are still covered. The box is larger than
  // the window, so it must not shrink.
  const { width, height } = useWindowDimensions()
  const size = Math.min(width - 24, height * 0.7)
  const edge = Math.max(width, height) / 2
  return (
    <View style={styles.middle}>
      <View
        style={{
          width: size + 2 * edge,
          height: size + 2 * edge,
          borderRadius: size / 2 + edge,
          borderWidth: edge,
          borderColor: colour,
          flexShrink: 0,
        }}
      />
    </View>
  )
}

/**
 * Both sides of the controls take equal widths, which keeps the shutter in the middle when the
 * close button goes during a recording. The veil's container takes no touches, so it does not
 * block what lies beneath it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden', justifyContent: 'flex-end' },
  middle: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  foot: { paddingHorizontal: 16, gap: 16, alignItems: 'center' },
  message: { paddingHorizontal: 16, paddingVertical: 10, borderRadius: 14, maxWidth: 420 },
  controls: { flexDirection: 'row', alignItems: 'center', alignSelf: 'stretch', justifyContent: 'center' },
  side: { flex: 1, alignItems: 'center' },
  pill: { paddingHorizontal: 14, paddingVertical: 8, borderRadius: 22 },
  close: { minHeight: 44, borderWidth: 1, justifyContent: 'center' },
  shutter: {
    width: 76,
    height: 76,
    borderRadius: 38,
    borderWidth: 4,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 56, height: 56, borderRadius: 28 },
  square: { width: 28, height: 28, borderRadius: 6 },
  dimmed: { opacity: 0.4 },
})
