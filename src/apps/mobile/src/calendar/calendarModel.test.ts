/*
 * Checks the calendar's date arithmetic in zones whose days are not all 24 hours long, and the
 * reading and building of a new event. The zone is switched by setting `TZ` on the real process
 * environment before any local date is computed, and is put back after each test.
 */
import type { TimeEvent } from '@corvane/core/time'
import {
  agenda,
  buildEvent,
  clockLabel,
  dateOf,
  dayKind,
  dayOf,
  parseClock,
  startOfDay,
  weekDays,
  weekWindow,
} from './calendarModel'

const HOUR = 3_600_000
/**
 * The blanks around the title and the missing colon are there to be dealt with by `buildEvent`.
 * Each test puts its own `day` over the 0.
 */
const FORM = {
  title: ' Tea ',
  day: 0,
  clock: '1430',
  durationMin: 30,
  remindMin: null,
  level: 'normal',
} as const

// A test's own `process.env` is a copy, of which the clock knows nothing.
const env: Record<string, string | undefined> = require('node:vm').runInThisContext('process.env')
const { TZ } = env
afterEach(() => {
  // Assigning undefined to an environment variable would store the text "undefined", so an unset
  // one has to be deleted.
  if (TZ === undefined) delete env.TZ
  else env.TZ = TZ
})

// "7.5" fails because minutes need two digits, and "12345" because hours and minutes make four at
// most.
test.each([
  [['9:30', '9.30', '9-30', '9 30', ' 09 : 30 ', '930', '0930'], { hours: 9, minutes: 30 }],
  [['7', '07'], { hours: 7, minutes: 0 }],
  [['2400', '24', '12:60', '7.5', '', '9:', '12345', '9::30'], null],
])('%j read as %j', (texts, clock) => {
  expect(texts.map(parseClock)).toEqual(texts.map(() => clock))
})

// The second column is an instant in UTC, not a local date: 18:45Z on 26 March is already 00:15 on
// the 27th in Kolkata, so the day after is the 28th. Lord Howe moves its clocks by half an hour,
// hence 24.5.
test.each([
  ['Europe/Berlin', '2027-03-27T12:00Z', 23, '2027-03-28T12:30Z'],
  ['Europe/Berlin', '2027-10-30T12:00Z', 25, '2027-10-31T13:30Z'],
  ['Asia/Kolkata', '2027-03-26T18:45Z', 24, '2027-03-28T09:00Z'],
  ['Australia/Lord_Howe', '2027-04-03T01:00Z', 24.5, '2027-04-04T04:00Z'],
  // Its clocks skip midnight itself.
  ['America/Havana', '2027-03-13T17:00Z', 23, '2027-03-14T18:30Z'],
])('in %s the day after %s has %d hours, and 14:30 is %s', (tz, today, hours, start) => {
  env.TZ = tz
  const now = Date.parse(today)
  const days = weekDays(now, 0)
  const { from, to } = weekWindow(days)
  const day = days[1]!
  // Six ordinary days and the odd one: 6 * 24 + 23 = 167 hours for Berlin in March.
  expect([(days[2]! - day) / HOUR, (to - from) / HOUR]).toEqual([hours, 6 * 24 + hours])
  // The next week begins exactly where this window ends, so nothing falls between two weeks.
  expect([weekDays(now, 1)[0], clockLabel(to)]).toEqual([to, '00:00'])
  expect(days.slice(0, 3).map((one) => dayKind(one, now))).toEqual(['today', 'tomorrow', 'date'])

  const startsAt = Date.parse(start)
  const id = `manual:${startsAt}-s`
  expect(buildEvent({ ...FORM, day }, { now, tz, salt: 's' })).toEqual({
    ok: true,
    event: { id, ref: id, title: 'Tea', startsAt, endsAt: startsAt + HOUR / 2, tz },
  })

  // An event ending on the stroke of midnight belongs to the day before alone, while one running
  // past it is listed under both. "until" starts 15 minutes before "over" and so comes first,
  // although it is given second.
  const midnight = days[2]!
  const events = [
    { id: 'over', startsAt: midnight - HOUR / 4, endsAt: midnight + HOUR },
    { id: 'until', startsAt: midnight - HOUR / 2, endsAt: midnight },
    { id: 'off', startsAt, endsAt: midnight, status: 'canceled' },
  ] as TimeEvent[]
  const listed = agenda(days, events).map((one) => one.events.map((event) => event.id).join())
  expect(listed).toEqual(['', 'until,over', 'over', '', '', '', ''])
})

test('a date stays the same in another time zone', () => {
  env.TZ = 'Europe/Berlin'
  const date = dateOf(new Date(2027, 0, 10).getTime())
  env.TZ = 'America/New_York'
  expect(new Date(dayOf(date)).toString()).toMatch(/^Sun Jan 10 2027 00:00/)
})

// A start may lie up to one minute back: 120 seconds late is refused as past, 30 seconds late
// still passes.
test.each([
  [{ title: ' ' }, 0, { problem: 'title' }],
  [{ clock: 'noon' }, 0, { problem: 'time' }],
  [{}, 120_000, { problem: 'past' }],
  [{ remindMin: 5 }, 30_000, { event: { remind: { offsetMin: 5, level: 'normal' } } }],
])('%j, %d ms after its start, gives %j', (changes, late, result) => {
  const start = new Date(2027, 0, 10, 14, 30).getTime()
  expect(
    buildEvent({ ...FORM, day: startOfDay(start), ...changes }, { now: start + late, tz: 'UTC', salt: 's' }),
  ).toMatchObject(result)
})
