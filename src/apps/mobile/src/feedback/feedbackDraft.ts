import { oneOf, readJson, record, text, where } from '@corvane/core/read'
import { secureStore } from '../platform/storage/secureStore'
import { isSamePerson } from '../session/identity'
import { useSessionStore } from '../session/sessionStore'

const KEY = 'corvane.feedback.draft.v1'
const DRAFT_CHARS = 4000

export interface FeedbackDraft {
  kind: string
  text: string
}

const storedDraft = record({
  kind: oneOf('bug', 'idea', 'feedback', 'other', 'ticket', 'question', 'money', 'access'),
  text: where(text, (words) => words.trim() !== ''),
})

const cut = ({ kind, text }: FeedbackDraft): FeedbackDraft => ({ kind, text: text.slice(0, DRAFT_CHARS) })

export async function loadFeedbackDraft(): Promise<FeedbackDraft | null> {
  const draft = readJson((await secureStore.read(KEY).catch(() => null)) ?? '', storedDraft)
  return draft && cut(draft)
}

/** No draft, or a blank one, deletes what is kept. Never fails. */
export async function saveFeedbackDraft(draft: FeedbackDraft | null): Promise<void> {
  const saving = draft?.text.trim()
    ? secureStore.write(KEY, JSON.stringify(cut(draft)))
    : secureStore.remove(KEY)
  await saving.catch(() => undefined)
}

/** The draft names no account, so it goes whenever its writer does, also by a session that has run out. */
export const dropDraftWithItsWriter = (): (() => void) =>
  useSessionStore.subscribe((now, before) => {
    const hasLeft =
      before.status === 'signedIn'
        ? !isSamePerson(now, before)
        : before.status === 'loading' && now.status === 'signedOut'
    if (hasLeft) void saveFeedbackDraft(null)
  })
