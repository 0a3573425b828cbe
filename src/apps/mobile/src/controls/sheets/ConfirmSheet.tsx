import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../languages/useT'
import { Button, type ButtonTone } from '../Button'
import { Hint, Txt } from '../Txt'
import { BottomSheet } from './BottomSheet'

interface ConfirmSheetProps {
  title: string
  text?: string
  /** What the question is about, in the mono font: a path, a command. */
  detail?: string
  confirmLabel: string
  /** "Cancel" unless given. */
  cancelLabel?: string
  /** Of the confirming button: "neg" for what cannot be undone. */
  tone?: ButtonTone
  /** The action is under way: it cannot be started again, and the sheet cannot be left. */
  busy?: boolean
  /** Why the action failed. */
  problem?: string | null
  /** Does not close the sheet: the screen does, at once or when the action is done. */
  onConfirm: () => void
  onClose: () => void
  children?: ReactNode
}

/** Asks before an action. Draw it for as long as the question is open. */
export function ConfirmSheet(props: ConfirmSheetProps) {
  const { title, text, detail, confirmLabel, cancelLabel, tone, busy, problem, onConfirm, onClose } = props
  const t = useT()
  const close = () => {
    if (!busy) onClose()
  }
  return (
    <BottomSheet title={title} onClose={close}>
      {text ? (
        <Hint size={14} line={21}>
          {text}
        </Hint>
      ) : null}
      {detail ? (
        <Txt font="mono" size={12} color="ink3">
          {detail}
        </Txt>
      ) : null}
      {props.children}
      {problem ? (
        <Hint role="alert" color="neg">
          {problem}
        </Hint>
      ) : null}
      <View style={styles.answers}>
        <Button variant="ghost" label={cancelLabel ?? t('sess.cancel')} disabled={busy} onPress={close} />
        <Button variant="primary" tone={tone} label={confirmLabel} loading={busy} onPress={onConfirm} />
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  answers: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 10, marginTop: 10 },
})
