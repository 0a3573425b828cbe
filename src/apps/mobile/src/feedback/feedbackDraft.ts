import { maybe, oneOf, readJson, record, text, where } from '@corvane/core/read'
import { secureStore } from '../platform/storage/secureStore'
import { beforeSignOut } from '../session/ownerScope'
import { currentPerson } from '../session/person'

const KEY = 'corvane.feedback.draft.v1'
const DRAFT_CHARS = 4000

export interface FeedbackDraft {
  kind: string
  text: string
}

const storedDraft = record({
  kind: oneOf('bug', 'idea', 'feedback', 'other', 'ticket', 'question', 'money', 'access'),
  text: where(text, (words) => words.trim() !== ''),
  /** The device has one draft, whoever is signed in: only its writer gets it back. */
  by: maybe(text),
})

const cut = ({ kind, text }: FeedbackDraft): FeedbackDraft => ({ kind, text: text.slice(0, DRAFT_CHARS) })

export async function loadFeedbackDraft(): Promise<FeedbackDraft | null> {
  const draft = readJson((await secureStore.read(KEY).catch(() => null)) ?? '', storedDraft)
  const person = currentPerson()
  return draft && (draft.by ?? person) === person ? cut(draft) : null
}

/** No draft, or a blank one, deletes what is kept. Tells whether the device did so, and never rejects. */
export async function saveFeedbackDraft(draft: FeedbackDraft | null): Promise<boolean> {
  const saving = draft?.text.trim()
    ? secureStore.write(KEY, JSON.stringify({ ...cut(draft), by: currentPerson() ?? undefined }))
    : secureStore.remove(KEY)
  return saving.then(
    () => true,
    () => false,
  )
}

/** Signing out deletes the draft. A session that ran out, or could not be read at start, leaves it to its writer. */
export const dropDraftOnSignOut = (): (() => void) => beforeSignOut(() => saveFeedbackDraft(null))
