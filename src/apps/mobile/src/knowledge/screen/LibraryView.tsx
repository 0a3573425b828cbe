/*
 * Shows the library as one list, with the controls in its header and either documents or search
 * hits as its rows. Adding a file or a note runs through one guard that turns success or failure
 * into an outcome for the header. Documents, the running job and lasting problems come from the
 * knowledge store, while the query, the latest outcome and the pending delete are kept here.
 * `useHits` decides which rows appear: null means documents, and an array, even an empty one,
 * means hits.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card, Note } from '../../controls/cards/cardParts'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { Field } from '../../controls/inputs/Field'
import { Spinner } from '../../controls/Spinner'
import { Caption, Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Action } from '../../models/Action'
import { pickDocument } from '../../platform/media/pickers'
import { useTyped } from '../../session/typed'
import { useTheme } from '../../theme/useTheme'
import { addNote, addPickedFile } from '../adding'
import { clearKnowledgeProblem, removeDoc, useKnowledge } from '../knowledgeStore'
import { type KnowledgeDoc, KnowledgeError, type KnowledgeHit, type KnowledgeProblem } from '../records'
import { FlightCard } from './FlightCard'
import { DocRow, HitRow } from './rows'
import { useHits } from './useHits'

/**
 * Reads the job by itself, so that a step of progress alone redraws this line and not the whole
 * list.
 */
function JobLine() {
  const t = useT()
  const theme = useTheme()
  const job = useKnowledge((state) => state.job)
  if (!job) return null
  const { phase, title, done, total } = job
  return (
    <View style={styles.job}>
      <Spinner color={theme.accentText} />
      <Hint aria-live="polite" style={styles.jobText}>
        {t(`knowledge.job.${phase}`, { title, done, total })}
      </Hint>
    </View>
  )
}

type Outcome = 'added' | KnowledgeProblem

/**
 * The promise returned here does not reject: a `KnowledgeError` yields its own problem, and any
 * other failure counts as 'unreadable'.
 */
const outcomeOf = (adding: Promise<unknown>): Promise<Outcome> =>
  adding.then(
    () => 'added',
    (failure) => (failure instanceof KnowledgeError ? failure.problem : 'unreadable'),
  )

export function LibraryView({ onChooseModel }: { onChooseModel(id: string): void }) {
  const t = useT()
  const docs = useKnowledge((state) => state.docs)
  const loaded = useKnowledge((state) => state.loaded)
  const problem = useKnowledge((state) => state.problem)
  // Only reading and indexing lock the buttons. While vectors are being made, another book or note
  // can be added.
  const importing = useKnowledge(({ job }) => job !== null && job.phase !== 'embedding')
  const [note, setNote] = useTyped('knowledge note', '')
  const [saving, setSaving] = useState(false)
  const [query, setQuery] = useState('')
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const [confirming, setConfirming] = useState<string | null>(null)
  const hits = useHits(query, docs.length)

  // The search field stands low, and the keyboard would cover what it finds.
  const list = useRef<ListHandle>(null)
  // As a boolean it changes only between no hits and some, so the list jumps to the top when the
  // first hits arrive and not each time further typing changes them.
  const hasHits = !!hits?.length
  useEffect(() => {
    if (hasHits) list.current?.scrollToIndex(0)
  }, [hasHits])

  // Takes a function instead of a promise so that the old messages are cleared before the work
  // begins. The result is also returned, because the new state cannot be read until the next
  // render.
  const guarded = async (add: () => Promise<unknown>) => {
    setOutcome(null)
    clearKnowledgeProblem()
    const result = await outcomeOf(add())
    setOutcome(result)
    return result
  }
  // A failing picker sets the outcome and leaves `picked` undefined, so nothing is added. If the
  // picker gives nothing, the message from before stays.
  const addFile = async () => {
    const picked = await pickDocument().catch(() => setOutcome('unreadable'))
    if (picked) await guarded(() => addPickedFile({ ...picked, file: picked.blob }))
  }
  // `note` is the text at the moment of the press. If 'Gate code 4711' was saved and the field now
  // holds 'Gate code 4711 Milk', 'Milk' remains. When the saved text was itself edited meanwhile,
  // `replace` finds no match and removes nothing, and after a failure the field is left alone.
  const saveNote = async () => {
    setSaving(true)
    // What is typed while the note is being saved stays in the field.
    if ((await guarded(() => addNote(note))) === 'added') setNote((now) => now.replace(note, '').trimStart())
    setSaving(false)
  }
  // Holds one id at most, so pressing delete on another row moves the question there and the first
  // row needs two presses again.
  const remove = (id: string) => {
    if (confirming !== id) return setConfirming(id)
    setConfirming(null)
    setOutcome(null)
    void removeDoc(id)
  }

  // The result of the latest attempt hides a problem in the store. `guarded` clears both, so an
  // old problem does not return once a new attempt begins.
  const status = outcome ?? problem
  // The search field goes away with the last document. `useHits` then gives null, so a query left
  // behind cannot keep the list in search.
  const header = (
    <>
      <Hint>{t('knowledge.subtitle')}</Hint>
      <FlightCard onChooseModel={onChooseModel} />
      <Action large primary label={t('knowledge.addFile')} disabled={importing} onPress={addFile} />
      <Caption align="center">{t('knowledge.formats')}</Caption>
      <JobLine />
      {status === 'added' && <Note tone="pos">{t('knowledge.added')}</Note>}
      {status && status !== 'added' && <Note tone="warn">{t(`knowledge.problem.${status}`)}</Note>}
      <Card>
        <Field multiline value={note} onChangeText={setNote} placeholder={t('knowledge.newNote')} />
        <View style={styles.save}>
          <Action
            primary
            label={t('knowledge.saveNote')}
            disabled={!note.trim() || importing || saving}
            onPress={saveNote}
          />
        </View>
      </Card>
      {docs.length > 0 && (
        <Field
          value={query}
          onChangeText={setQuery}
          name={t('knowledge.search')}
          placeholder={t('knowledge.searchPlaceholder')}
          autoCorrect={false}
        />
      )}
    </>
  )

  // Only hits have an `ord`, which tells the two kinds of row apart. Several hits can come from
  // one document, so their key needs the position too. The empty text waits for `loaded`, or a
  // library still being read would be called empty.
  return (
    <Screen title={t('knowledge.title')}>
      <Screen.List<KnowledgeDoc | KnowledgeHit>
        ref={list}
        bottom={16}
        header={header}
        data={hits ?? docs}
        keyOf={(item) => ('ord' in item ? `${item.docId}:${item.ord}` : item.id)}
        row={(item) =>
          'ord' in item ? (
            <HitRow hit={item} />
          ) : (
            <DocRow doc={item} confirming={confirming === item.id} onDelete={() => remove(item.id)} />
          )
        }
        empty={
          loaded && (
            <Hint align="center" aria-live="polite" style={styles.empty}>
              {t(hits ? 'knowledge.noHits' : 'knowledge.empty')}
            </Hint>
          )
        }
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  job: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  jobText: { flex: 1 },
  save: { alignItems: 'flex-end' },
  empty: { padding: 20 },
})
