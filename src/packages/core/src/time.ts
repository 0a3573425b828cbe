import { filled, maybe, number, or, type Read, record, text, word } from './read'

export type RemindLevel = 'quiet' | 'normal' | 'insistent'

export const reminder = record({
  id: filled,
  eventId: maybe(text),
  status: word<'armed' | 'ringing' | 'delivered' | 'expired' | 'acked' | 'canceled'>,
  deliveredAs: or(word<RemindLevel>, ''),
  /** Minutes before the start of its event. */
  offsetMin: or(number, null),
  fireAt: number,
  /** The moment that it points at: the start of its event. */
  anchorAt: or(number, null),
  title: or(text, ''),
  body: or(text, ''),
  href: or(text, ''),
})
export type Reminder = Read<typeof reminder>

/** Minutes after midnight in the zone `tz`. Equal values mean no quiet hours. */
export const quietPrefs = record({ quietFrom: number, quietTo: number, tz: or(text, '') })
export type QuietPrefs = Read<typeof quietPrefs>

export const timeEvent = record({
  id: filled,
  source: or(text, ''),
  ref: or(text, ''),
  kind: or(text, ''),
  title: or(text, ''),
  startsAt: number,
  endsAt: number,
  tz: or(text, ''),
  remind: maybe(record({ offsetMin: number, level: word<RemindLevel> })),
  status: maybe(text),
})
export type TimeEvent = Read<typeof timeEvent>
