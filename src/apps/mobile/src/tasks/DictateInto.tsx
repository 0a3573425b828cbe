import { type Dispatch, type SetStateAction, useRef } from 'react'
import { appendDictation, dictationNote } from '../chat/attachments'
import { Dictate } from '../voice/Dictate'

interface DictateIntoProps {
  onText: Dispatch<SetStateAction<string>>
  onNote: Dispatch<SetStateAction<string | null>>
}

/** Adds what is dictated to a draft, and tells in the draft's note when that fails. */
export function DictateInto({ onText, onNote }: DictateIntoProps) {
  const lastError = useRef('')
  return (
    <Dictate
      compact
      onText={(said) => onText((draft) => appendDictation(draft, said))}
      onError={(error) => {
        const before = lastError.current
        lastError.current = error
        onNote((note) => dictationNote(note, before, error))
      }}
    />
  )
}
