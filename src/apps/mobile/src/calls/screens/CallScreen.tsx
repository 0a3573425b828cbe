/*
 * Shows one call over the whole window: the other side's video or an avatar, the name, the status
 * and the controls, with the own picture in a corner. Everything is read from the call store. When
 * call.screen turns false, an effect leaves the screen while a plain background is drawn. Status
 * picks the line under the name and takes the running time from useElapsed.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Avatar } from '../../controls/pictures/Avatar'
import { Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { type CallState, isMediaPhase } from '../callState'
import { useCall } from '../callStore'
import { clock, statusKey, useCallText } from '../callText'
import { CallVideo } from '../media/CallVideo'
import { CallControls } from './CallControls'

/** A call with direct media, over the whole window. It leaves by itself when no call wants it. */
export function CallScreen() {
  const theme = useTheme()
  const insets = useInsets()
  const text = useCallText()
  const { call, localVideo, remoteVideo } = useCall()
  // This also runs on mounting, so a screen opened when no call wants it leaves straight away.
  useEffect(() => {
    if (!call.screen) leaveScreen()
  }, [call.screen])

  const hasMedia = isMediaPhase(call.phase)
  // A video URL alone is not enough: the phase must carry media and the other side's camera must
  // be on. Otherwise the avatar takes its place.
  const theirs = hasMedia && call.peerCamera ? remoteVideo : null
  const mine = hasMedia && call.camera ? localVideo : null
  // An empty name falls back to the general text as well, and the avatar is given the same result.
  const name = call.peerName || text('call.someone')
  const edges = { paddingTop: insets.top + 16, paddingBottom: insets.bottom + 32 }
  // Nothing is left to show while the screen slides away.
  if (!call.screen) return <View style={[styles.screen, { backgroundColor: theme.bg }]} />
  return (
    <View style={[styles.screen, edges, { backgroundColor: theme.bg }]}>
      {theirs ? <CallVideo url={theirs} fill /> : null}
      <View style={[styles.middle, theirs ? styles.low : null]}>
        {theirs ? null : <Avatar email={name} size={112} />}
        <View style={[styles.texts, theirs ? { backgroundColor: alpha(theme.bg, 0.82) } : null]}>
          <Txt role="heading" font="semibold" size={26} align="center" numberOfLines={2}>
            {name}
          </Txt>
          <Status call={call} />
        </View>
      </View>
      <CallControls call={call} />
      {mine ? (
        <View style={[styles.own, { top: insets.top + 16, right: insets.right + 16 }]}>
          <CallVideo url={mine} mirror />
        </View>
      ) : null}
    </View>
  )
}

function Status({ call }: { call: CallState }) {
  const text = useCallText()
  const { phase } = call
  // The flag stays true from 'talking' to 'reconnecting' and back, so the effect does not restart
  // and the time runs on through an interruption.
  const elapsed = clock(useElapsed(phase === 'talking' || phase === 'reconnecting'))
  // With no text for the current state, the elapsed time takes the status line.
  const key = statusKey(call)
  const warns = phase === 'reconnecting' || phase === 'moving'
  return (
    <>
      <Txt aria-live="polite" size={16} align="center" color={warns ? 'warn' : 'ink2'} style={styles.digits}>
        {key ? text(key) : elapsed}
      </Txt>
      {phase === 'reconnecting' && (
        <Txt color="ink2" style={styles.digits}>
          {elapsed}
        </Txt>
      )}
      {isMediaPhase(phase) && !call.peerMic && (
        <Txt color="ink2" align="center">
          {text('call.peerMuted')}
        </Txt>
      )}
      {call.trouble === 'camera' && (
        <Txt role="alert" color="warn" align="center">
          {text('call.cameraTrouble')}
        </Txt>
      )}
    </>
  )
}

/**
 * Counts from the moment `runs` turns true while this component is mounted; mounting anew starts
 * at 0.
 */
function useElapsed(runs: boolean): number {
  const [ms, setMs] = useState(0)
  useEffect(() => {
    if (!runs) return
    const since = Date.now()
    // Each tick measures from the start instead of adding a second, so late ticks do not add up: a
    // second tick at 2300 ms gives 2300, not 2000.
    const timer = setInterval(() => setMs(Date.now() - since), 1000)
    return () => {
      clearInterval(timer)
      // Without this the next run would show the old time until its first tick.
      setMs(0)
    }
  }, [runs])
  return ms
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingHorizontal: 12 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 10, paddingBottom: 20 },
  low: { justifyContent: 'flex-end' },
  texts: {
    maxWidth: 360,
    alignItems: 'center',
    gap: 6,
    paddingVertical: 12,
    paddingHorizontal: 20,
    borderRadius: 20,
  },
  digits: { fontVariant: ['tabular-nums'] },
  own: { position: 'absolute', width: 104, height: 148, borderRadius: 16, overflow: 'hidden' },
})
