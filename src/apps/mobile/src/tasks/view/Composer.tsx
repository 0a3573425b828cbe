/*
 * Draws the field for writing to an agent, with one button beside it that sends or stops depending
 * on action. The text and the note belong to the caller; the only state here is whether the
 * question about stopping is open. Every press that has to do with stopping goes through take,
 * which lets stopStep decide whether the question shows and whether onStop is called. Dictation
 * writes through the same setters as the caller's own text and note.
 */
import { type Dispatch, type ReactNode, type SetStateAction, useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { Button } from '../../controls/Button'
import { GROWING } from '../../controls/inputs/growingField'
import { inputDefaults } from '../../controls/inputs/inputDefaults'
import { Hint } from '../../controls/Txt'
import { keyInBrowser } from '../../controls/useInPlace'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { DictateInto } from '../DictateInto'
import { type ComposerAction, type StopStep, stopStep } from './composing'

interface ComposerProps {
  text: string
  /**
   * Also takes a function of the old text, and is handed to DictateInto as it is.
   */
  onText: Dispatch<SetStateAction<string>>
  placeholder: string
  /**
   * 'stop' and 'busy' offer the stop button, 'stopping' shows it disabled, and anything else shows
   * the send button, which 'sending' disables.
   */
  action: ComposerAction
  /**
   * The button is disabled for a blank text: "  " trims to nothing. The text is not cleared here,
   * so that is left to the caller.
   */
  onSend: () => void
  /**
   * Called only when stopStep says to fire, not directly by the stop button.
   */
  onStop: () => void
  /**
   * Null or an empty text shows no alert.
   */
  note: string | null
  onNote: Dispatch<SetStateAction<string | null>>
  extra?: ReactNode
}

/** Says more to an agent, or stops it. */
export function Composer({
  text,
  onText,
  placeholder,
  action,
  onSend,
  onStop,
  note,
  onNote,
  extra,
}: ComposerProps) {
  const theme = useTheme()
  const t = useT()
  // While the question is open, the stop button is disabled and the two answers take over.
  const [asking, setAsking] = useState(false)
  const canStop = action === 'stop' || action === 'busy'
  // The work can end while the question is still open, and then there is nothing left to stop.
  // This is set while rendering, so 'ended' has to give asking as false, or the render would
  // repeat without end. Only asking is used from this step; onStop is not called.
  if (asking && !canStop) setAsking(stopStep(asking, 'ended').asking)

  // The one path for 'press', 'keep' and 'confirm'. The rules are in stopStep, which gets the
  // present state and returns the next one; this only stores it and passes on the stop if there is
  // one.
  const take = (step: StopStep) => {
    const next = stopStep(asking, step)
    setAsking(next.asking)
    if (next.fire) onStop()
  }

  return (
    <View style={[styles.composer, { borderTopColor: theme.hairline }]}>
      {note ? (
        <Hint role="alert" size={13} line={18} color="warn">
          {note}
        </Hint>
      ) : null}
      {extra}
      {asking && (
        <View
          role="alert"
          aria-live="assertive"
          collapsable={false}
          style={[styles.question, { backgroundColor: theme.surface, borderColor: theme.border }]}
        >
          <Hint color="ink1">{t('thr.stopAsk')}</Hint>
          <View style={styles.answers}>
            <Button
              variant="ghost"
              label={t('thr.keepRunning')}
              onPress={() => take('keep')}
              style={styles.button}
            />
            <Button
              variant="primary"
              tone="neg"
              label={t('thr.stopConfirm')}
              onPress={() => take('confirm')}
              style={styles.button}
            />
          </View>
        </View>
      )}
      <View style={[styles.box, { backgroundColor: theme.surface, borderColor: theme.border }]}>
        <TextInput
          {...GROWING.props}
          multiline
          value={text}
          onChangeText={onText}
          placeholder={placeholder}
          aria-label={placeholder}
          placeholderTextColor={theme.ink3}
          {...inputDefaults(theme.accent)}
          style={[styles.input, GROWING.style, { color: theme.ink, fontFamily: theme.type.family.sans }]}
        />
        <View style={styles.answers}>
          <DictateInto onText={onText} onNote={onNote} />
          {canStop || action === 'stopping' ? (
            <Button
              key={keyInBrowser('stop')}
              variant="ghost"
              icon="stop"
              label={t(canStop ? 'thr.stop' : 'thr.stopping')}
              disabled={!canStop || asking}
              onPress={() => take('press')}
              style={styles.button}
            />
          ) : (
            <Button
              variant="primary"
              label={t(action === 'sending' ? 'thr.sending' : 'thr.send')}
              disabled={action === 'sending' || !text.trim()}
              onPress={onSend}
              style={styles.button}
            />
          )}
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  composer: { paddingHorizontal: 12, paddingVertical: 10, gap: 8, borderTopWidth: StyleSheet.hairlineWidth },
  question: { padding: 12, gap: 10, borderWidth: 1, borderRadius: 16 },
  answers: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
  },
  box: { borderWidth: 1, borderRadius: 20, padding: 8 },
  input: { maxHeight: 140, paddingHorizontal: 8, paddingVertical: 6, fontSize: 16 },
  button: { height: 40, paddingHorizontal: 14, alignSelf: 'center' },
})
