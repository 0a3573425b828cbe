import { sendOnce } from '../data/sendOnce'
import { createFeedbackClient, isOpenNote } from '../feedback/feedbackClient'

const send = sendOnce(() => createFeedbackClient().mine())

/** Sends the text of a crash to the team, as a note about the screen at `path`. */
export const sendReport = (text: string, path = '/crash') =>
  send(text, isOpenNote('bug', text), () => createFeedbackClient().create('bug', text, { path }))
