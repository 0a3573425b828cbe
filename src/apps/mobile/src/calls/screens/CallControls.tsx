/*
 * Draws the row of round buttons under a call, with labels, fill and availability all derived from
 * the call state passed in. A press goes to a handler from calls(), and the row keeps no state of
 * its own, so a button changes its look when a new state arrives.
 */
import { StyleSheet, View } from 'react-native'
import { inkOn } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { type CallState, isMediaPhase } from '../callState'
import { calls } from '../calls'
import { useCallText } from '../callText'

export function CallControls({ call }: { call: CallState }) {
  const text = useCallText()
  // hangup serves both looks of the last button: on a live call it ends it, and in phase 'ended'
  // reduce answers user.hangup by closing the screen.
  const { hangup, toggleMic, toggleSpeaker, toggleCamera } = calls()
  // The mic button is marked selected while the mic is off; speaker and camera are marked while
  // they are on.
  const { phase, mic, speaker, camera } = call
  // Outside the media phases reduce ignores user.mic and user.camera, so those buttons are
  // disabled. The speaker can be switched while the call still rings.
  const hasMedia = isMediaPhase(phase)
  return (
    <View style={styles.row}>
      {phase !== 'ended' && (
        <>
          <RoundButton
            label={text(mic ? 'call.mic.on' : 'call.mic.off')}
            selected={!mic}
            disabled={!hasMedia}
            onPress={toggleMic}
          />
          <RoundButton
            label={text(speaker ? 'call.speaker.on' : 'call.speaker.off')}
            selected={speaker}
            onPress={toggleSpeaker}
          />
          <RoundButton
            label={text(camera ? 'call.camera.on' : 'call.camera.off')}
            selected={camera}
            disabled={!hasMedia}
            onPress={toggleCamera}
          />
        </>
      )}
      <RoundButton
        label={text(phase === 'ended' ? 'call.close' : 'call.hangup')}
        ends={phase !== 'ended'}
        onPress={hangup}
      />
    </View>
  )
}

interface RoundButtonProps {
  label: string
  selected?: boolean
  disabled?: boolean
  /** It ends the call. */
  ends?: boolean
  onPress(): void
}

function RoundButton({ label, selected, disabled = false, ends = false, onPress }: RoundButtonProps) {
  const theme = useTheme()
  // `ends` is checked before `selected`, here and for the ink, so that text and fill stay a
  // matching pair.
  const fill = ends ? theme.neg : selected ? theme.ink : theme.chrome
  const ink = ends ? inkOn(theme.neg) : selected ? theme.bg : theme.ink
  return (
    <Press
      shrinks
      aria-label={label}
      selected={selected}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, { backgroundColor: fill, borderColor: theme.border }, disabled && styles.dimmed]}
    >
      <Txt fixed font="semibold" size={11} line={14} align="center" color={ink} numberOfLines={2}>
        {label}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 10 },
  button: {
    width: 76,
    height: 76,
    borderRadius: 38,
    borderWidth: 1,
    paddingHorizontal: 3,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dimmed: { opacity: 0.4 },
})
