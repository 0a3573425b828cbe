import type { Lang } from './language'
import { t } from './strings'

/** A Russian noun has three forms after a number: these are for 1 and for 2, the string table has the one for 5. */
const RUSSIAN_FORMS = {
  'conn.elsewhereMany': ['машина', 'машины'],
  'surface.bricks': ['кирпичик', 'кирпичика'],
  'talk.people': ['человек', 'человека'],
  'task.diff.files': ['файл', 'файла'],
  'task.steps': ['шаг', 'шага'],
} as const

/** A number with its noun: "3 steps", "3 шага". */
export function counted(n: number, noun: keyof typeof RUSSIAN_FORMS, lang: Lang): string {
  const last = n % 10
  const isTeen = Math.floor(n / 10) % 10 === 1
  if (lang !== 'ru' || isTeen || last === 0 || last > 4) return `${n} ${t(noun, lang)}`
  return `${n} ${RUSSIAN_FORMS[noun][last === 1 ? 0 : 1]}`
}
