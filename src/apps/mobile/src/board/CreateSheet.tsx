/*
 * A form for a new card whose text belongs to the caller: each keystroke goes out through onChange
 * and comes back as the draft. The sheet neither saves nor clears anything, so closing it loses no
 * words.
 */
import { StyleSheet } from 'react-native'
import { Button } from '../controls/Button'
import { Field } from '../controls/inputs/Field'
import { BottomSheet } from '../controls/sheets/BottomSheet'

export interface CardDraft {
  title: string
  details: string
}

interface CreateSheetProps {
  columnTitle: string
  busy: boolean
  /** The screen keeps it, so that it outlasts the sheet. */
  draft: CardDraft
  /**
   * Gets the whole draft with one field replaced, not just the changed field.
   */
  onChange(draft: CardDraft): void
  /**
   * Gets the text untrimmed. Trimming only decides whether the button works, so a title of mere
   * spaces cannot be submitted.
   */
  onSubmit(title: string, details: string): void
  onClose(): void
}

export function CreateSheet({ columnTitle, busy, draft, onChange, onSubmit, onClose }: CreateSheetProps) {
  return (
    <BottomSheet title={`New card · ${columnTitle}`} onClose={onClose} gap={12}>
      <Field
        placeholder="Title"
        autoFocus
        value={draft.title}
        onChangeText={(title) => onChange({ ...draft, title })}
      />
      <Field
        placeholder="Details (optional)"
        multiline
        value={draft.details}
        onChangeText={(details) => onChange({ ...draft, details })}
      />
      <Button
        variant="primary"
        label="Add card"
        disabled={busy || !draft.title.trim()}
        loading={busy}
        onPress={() => onSubmit(draft.title, draft.details)}
        style={styles.wide}
      />
    </BottomSheet>
  )
}

/**
 * Stretches the button across the sheet, whatever alignment its parent sets.
 */
const styles = StyleSheet.create({ wide: { alignSelf: 'stretch' } })
