import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useStore } from 'zustand'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Spinner } from '../controls/Spinner'
import { Txt } from '../controls/Txt'
import { useInPlace } from '../controls/useInPlace'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { createDictation } from './dictation'
import { voiceErrorText } from './transcription'
import { useMicrophoneReturn } from './useMicrophoneReturn'

interface DictateProps {
  /** Gets the words, trimmed and never empty. */
  onText: (text: string) => void
  /**
   * Gets every failure's text, and the empty text at each new attempt or once the microphone is allowed after all.
   * Without it the button shows them itself.
   */
  onError?: (text: string) => void
  /** A small circle without a label. */
  compact?: boolean
  style?: StyleProp<ViewStyle>
}

const LABELS = { idle: 'dictate.start', recording: 'dictate.stop', transcribing: 'dictate.busy' } as const

/** Stands beside a text field, for speaking instead of typing. */
export function Dictate({ onText, onError, compact = false, style }: DictateProps) {
  const theme = useTheme()
  const t = useT()
  const [dictation] = useState(createDictation)
  const phase = useStore(dictation.phase)
  const [error, setError] = useState('')
  const [isRefused, setRefused] = useState(false)

  const report = onError ?? setError
  const forget = () => {
    setRefused(false)
    report('')
  }
  const started = useEffectEvent(forget)
  const heard = useEffectEvent(onText)
  const failed = useEffectEvent((failure: unknown) => {
    const text = voiceErrorText(failure, t)
    setRefused(text === t('listen.permission'))
    report(text)
  })
  useMicrophoneReturn(isRefused, forget)
  useEffect(() => dictation.attach({ onStart: started, onText: heard, onFailure: failed }), [dictation])
  useFocusEffect(useCallback(() => dictation.drop, [dictation]))

  const recording = phase === 'recording'
  // The second tap of a double tap would end the recording before a word, or begin one after the last has failed.
  const inPlace = useInPlace([recording ? 'done' : 'start'])
  const ink = recording ? theme.accentInk : theme.ink1
  const label = t(LABELS[phase])
  return (
    <View style={[styles.frame, style]}>
      <Press
        shrinks
        aria-label={label}
        disabled={phase === 'transcribing'}
        hitSlop={4}
        onPress={inPlace ? dictation.press : null}
        style={[
          styles.button,
          compact ? styles.circle : styles.wide,
          recording
            ? { backgroundColor: theme.accent, borderColor: theme.accentInk }
            : { backgroundColor: theme.surface, borderColor: theme.border },
        ]}
      >
        {phase === 'transcribing' ? (
          <Spinner size={17} color={ink} />
        ) : (
          <Icon name={compact && recording ? 'stop' : 'mic'} size={17} color={ink} />
        )}
        {!compact && (
          <Txt fixed font="semibold" color={ink}>
            {label}
          </Txt>
        )}
      </Press>
      {!!error && (
        <Txt role="alert" size={12.5} line={18} color="neg">
          {error}
        </Txt>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { gap: 6 },
  button: {
    height: 40,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'flex-start',
    gap: 8,
  },
  circle: { width: 40, borderRadius: 20 },
  wide: { paddingHorizontal: 14, borderRadius: 14 },
})
