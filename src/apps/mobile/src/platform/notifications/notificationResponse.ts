import { type Fields, fieldsOf, parseJson } from '@corvane/core/json'
import { text } from '@corvane/core/read'

export const RESPONSE_TASK = 'corvane.notifications'

/** A tap on a notification or on one of its buttons. */
export interface NotificationResponse {
  /** One press may be reported several times: those reports have the same key. */
  key: string
  action: string
  title: string | null
  data: Fields
}

/** Listeners are handed the data parsed; the background task gets it as a JSON text. */
function dataOf(content: Fields): Fields {
  return fieldsOf(content.data ?? parseJson(text(content.dataString) ?? ''))
}

/** Null for what is no response, such as a push that woke the background task. */
export function readResponse(sent: unknown): NotificationResponse | null {
  const { actionIdentifier: action, notification } = fieldsOf(sent)
  if (typeof action !== 'string') return null
  const { request, date } = fieldsOf(notification)
  const { identifier, content } = fieldsOf(request)
  return {
    key: `${action} ${date} ${identifier}`,
    action,
    title: text(fieldsOf(content).title) ?? null,
    data: dataOf(fieldsOf(content)),
  }
}

/** The data of a push that woke the background task. */
export function readPushData(sent: unknown): Fields {
  const data = fieldsOf(fieldsOf(sent).data)
  return fieldsOf(parseJson(text(data.dataString) ?? '') ?? data)
}
