import { once } from '../data/once'
import { createFeedbackClient, isOpenNote } from '../feedback/feedbackClient'

/** Sends the text of a crash to the team, as a note about the screen at `path`. */
export function sendReport(text: string, path = '/crash') {
  const notes = createFeedbackClient()
  return once(
    text,
    () => notes.create('bug', text, { path }),
    async () => (await notes.mine()).find(isOpenNote('bug', text)) ?? null,
  )
}
