import type { Lang } from '../languages/useT'
import { dateOf } from './calendarModel'

const labelOf = (options: Intl.DateTimeFormatOptions) => {
  // Making a formatter is slow on the phone.
  const formats = new Map<Lang, Intl.DateTimeFormat>()
  return (day: number, lang: Lang): string => {
    const format =
      formats.get(lang) ??
      new Intl.DateTimeFormat(lang === 'ru' ? 'ru-RU' : 'en-GB', { ...options, timeZone: 'UTC' })
    formats.set(lang, format)
    // A formatter keeps the zone that it was made in, so it is given the local date as one in UTC.
    return format.format(dateOf(day))
  }
}

/** "Sat 26" */
export const shortDayLabel = labelOf({ weekday: 'short', day: 'numeric' })

/** "Sat 26 Dec" */
export const dateLabel = labelOf({ weekday: 'short', day: 'numeric', month: 'short' })
