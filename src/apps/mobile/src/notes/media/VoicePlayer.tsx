/*
 * Plays one voice recording, with a clock, a button that listens or pauses, and one that goes back
 * ten seconds. The player reports its status through a callback, and the buttons and the clock are
 * drawn from the latest report. The player itself and the mark that the end was reached live in
 * refs, so that async steps read their present value.
 */
import { twoDigits } from '@corvane/core/text/clock'
import { useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { ErrorLine } from '../../capture/Outcome'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import type { Player, PlayerStatus } from '../../platform/audio/audioTypes'
import { openPlayer } from '../../platform/audio/player'
import { setAudioMode } from '../../platform/audio/recorder'
import { sayFailure } from '../../service/failure'
import { Action, Actions } from '../Action'

const BACK_SECONDS = 10

/**
 * 75.4 seconds give 1:15. Minutes run on past the hour, so 3700 gives 61:40, and before the first
 * status it shows 0:00.
 */
const clock = (seconds = 0) => `${Math.floor(seconds / 60)}:${twoDigits(Math.floor(seconds % 60))}`

export function VoicePlayer({ uri }: { uri: string }) {
  const t = useT()
  const player = useRef<Player>(null)
  const isAtEnd = useRef(false)
  const [status, setStatus] = useState<PlayerStatus | null>(null)
  const [error, setError] = useState('')

  useEffect(() => {
    const opened = openPlayer(uri, (next) => {
      if (next.didJustFinish) isAtEnd.current = true
      setStatus(next)
    })
    player.current = opened
    return () => {
      // Emptied before the release, so that a seek or play still under way finds no player instead
      // of a released one.
      player.current = null
      opened.release()
    }
  }, [uri])

  const fail = (failure: unknown) => setError(sayFailure(failure, t, 'playback.err.play', 'note playback'))

  async function seek(seconds: number) {
    // After going back from 0:60 to 0:50, listening has to go on from there and not from the
    // start.
    isAtEnd.current = false
    // At 4 seconds, going back 10 would give -6, which becomes 0.
    await player.current?.seekTo(Math.max(seconds, 0))
  }

  async function listen() {
    let hasFocus = true
    // The focus can be lost while the steps below are awaited. The pause then comes before the
    // play, so the flag has to stop that play.
    takeAudioFocus(() => {
      hasFocus = false
      player.current?.pause()
    })
    setError('')
    await setAudioMode({ playsInSilentMode: true })
    // A recording that has finished stands at its end, so it is wound back before it plays again.
    if (isAtEnd.current) await seek(0)
    if (hasFocus) await player.current?.play()
  }

  return (
    <View style={{ gap: 10 }}>
      <Txt font="mono" color="ink1">
        {`${clock(status?.positionSeconds)} / ${clock(status?.durationSeconds)}`}
      </Txt>
      <Actions>
        <Action
          label={t(status?.playing ? 'playback.pause' : 'playback.listen')}
          onPress={() => (status?.playing ? player.current?.pause() : listen().catch(fail))}
        />
        <Action
          label={t('playback.back10')}
          onPress={() => seek((status?.positionSeconds ?? 0) - BACK_SECONDS).catch(fail)}
        />
      </Actions>
      <ErrorLine text={error || (status?.error ? t('playback.err.play') : '')} />
    </View>
  )
}
