/*
 * Shows a question in a warning-coloured box with a cancel and a confirm button side by side. It
 * holds no state: the parent mounts it to ask, carries out the answer and removes it.
 */
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Button } from '../Button'
import { alpha } from '../colour'
import { Txt } from '../Txt'
import { pairStyles } from './cardParts'

interface ConfirmProps {
  question: string
  action: string
  cancelLabel: string
  /**
   * Disables both buttons, so that neither a second confirmation nor a cancellation can come in
   * while the action runs.
   */
  busy: boolean
  onConfirm: () => void
  onCancel: () => void
}

/** Asks, inside a card, before something that is hard to undo. */
export function Confirm({ question, action, cancelLabel, busy, onConfirm, onCancel }: ConfirmProps) {
  // The box is a live region, so the question is read out at once. `collapsable={false}` keeps
  // Android from flattening the view away, and the announcement with it.
  const theme = useTheme()
  return (
    <View
      role="alert"
      aria-live="assertive"
      collapsable={false}
      style={[styles.box, { backgroundColor: alpha(theme.warn, 0.1), borderColor: alpha(theme.warn, 0.4) }]}
    >
      <Txt size={13.5} line={20}>
        {question}
      </Txt>
      <View style={pairStyles.line}>
        <Button
          variant="ghost"
          label={cancelLabel}
          disabled={busy}
          onPress={onCancel}
          style={pairStyles.button}
        />
        <Button
          variant="primary"
          tone="neg"
          label={action}
          disabled={busy}
          onPress={onConfirm}
          style={pairStyles.button}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, padding: 12, gap: 12 },
})
