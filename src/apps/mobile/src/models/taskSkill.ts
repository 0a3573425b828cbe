import { isFields, parseJson } from '@corvane/core/json'
import { mapped, rows, text } from '@corvane/core/read'

export const TASK_SKILL_ID = 'boko-tasks'

/** In characters. A shorter text is short enough to be a task as it stands. */
export const MESSAGE_MIN = 80

/** The adapter was trained on this very text. */
export const TASK_SKILL_SYSTEM = [
  'Ты BOKO, помощник в Corvane. Тебе дают одно сообщение: письмо, реплику в чате, заметку или надиктованную фразу. Преврати его в одну задачу для доски.',
  '',
  'Ответь только JSON, без пояснений и без markdown:',
  '{"title": "...", "body": "...", "checklist": ["..."], "tags": ["..."]}',
  '',
  '- title: что сделать, глаголом, до 80 символов, на языке сообщения. Не пересказ сообщения, а дело.',
  '- body: нужные детали из сообщения (сроки, кто, где, ссылки, числа). Пусто, если деталей нет.',
  '- checklist: шаги, только если в сообщении несколько отдельных действий. Иначе [].',
  '- tags: 0..3 коротких слова о теме. Иначе [].',
  '',
  'Если в сообщении нет дела (благодарность, новость, вопрос без просьбы, болтовня), ответь {"none": true}.',
].join('\n')

export interface TaskAnswer {
  title: string
  body: string
  checklist: string[]
  tags: string[]
}

export const looksLikeMessage = (message: string): boolean => message.trim().length >= MESSAGE_MIN

const words = mapped(text, (value) => value.trim() || undefined)

/** "none" when the model found no task in the message, null when its output is of no use. */
export function parseTaskAnswer(output?: string | null): TaskAnswer | 'none' | null {
  const said = (output ?? '').replace(/<think>[\s\S]*?<\/think>/g, '')
  const start = said.indexOf('{')
  const answer = start < 0 ? null : parseJson(said.slice(start, said.lastIndexOf('}') + 1))
  if (!isFields(answer)) return null
  if (answer.none === true) return 'none'
  const title = words(answer.title)
  if (!title) return null
  return {
    title,
    body: words(answer.body) ?? '',
    checklist: rows(words)(answer.checklist),
    tags: rows(words)(answer.tags).slice(0, 3),
  }
}
