/*
 * Offers to save an answer's text as a note and shows when that is done. The same joined and
 * trimmed text is measured and saved, and the button is left out for short answers and for those
 * that used a library tool.
 */
import { StyleSheet } from 'react-native'
import type { MascotTurn } from '../../chat/chatTurns'
import { useRowState } from '../../controls/frame/scrolling/rowMemory'
import { Press } from '../../controls/Press'
import { addNote } from '../../knowledge/adding'
import { useT } from '../../languages/useT'
import { Aside } from './cards'

/**
 * Counted after trimming: 39 characters hide the button, 40 show it.
 */
const WORTH_SAVING = 40
/** An answer that used one of these comes from the library or is already saved there. */
const LIBRARY_TOOLS = ['save_note', 'search_knowledge']

export function SaveToKnowledge({ turn: { els } }: { turn: MascotTurn }) {
  const t = useT()
  const [saved, setSaved] = useRowState('saved', false)
  const [saving, setSaving] = useRowState('saving', false)
  const text = els
    .flatMap((el) => (el.k === 'text' ? el.h : []))
    .join('\n')
    .trim()
  if (text.length < WORTH_SAVING || els.some((el) => el.k === 'tool' && LIBRARY_TOOLS.includes(el.name)))
    return null

  // Success leaves saving true, and saved then overrides it in the button. A failure clears
  // saving, so the user can try again.
  const save = () => {
    setSaving(true)
    addNote(text).then(
      () => setSaved(true),
      () => setSaving(false),
    )
  }
  return (
    <Press hitSlop={8} disabled={saved} busy={saving && !saved} onPress={save} style={styles.line}>
      <Aside color={saved ? 'pos' : 'ink3'}>
        {t(saved ? 'chat.savedToKnowledge' : 'chat.saveToKnowledge')}
      </Aside>
    </Press>
  )
}

const styles = StyleSheet.create({
  line: { alignSelf: 'flex-start' },
})
