import { StyleSheet, Text, View } from 'react-native'
import { COPY } from '../../machines/devicesCopy'
import { useTheme } from '../../theme/useTheme'
import { Button } from '../Button'
import { alpha } from '../colour'
import { pairStyles } from './cardParts'

interface ConfirmProps {
  question: string
  action: string
  busy: boolean
  onConfirm: () => void
  onCancel: () => void
}

/** Asks before something that is hard to undo. */
export function Confirm({ question, action, busy, onConfirm, onCancel }: ConfirmProps) {
  const theme = useTheme()
  return (
    <View
      role="alert"
      style={[styles.box, { backgroundColor: alpha(theme.warn, 0.1), borderColor: alpha(theme.warn, 0.4) }]}
    >
      <Text style={[styles.question, { color: theme.ink, fontFamily: theme.type.family.sans }]}>
        {question}
      </Text>
      <View style={pairStyles.line}>
        <Button
          variant="ghost"
          label={COPY.keep}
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
  question: { fontSize: 13.5, lineHeight: 20 },
})
