/*
 * Holds the event being written, checks it and sends it. Opening draws a salt and sets the date,
 * edits merge into the draft, and saving turns the draft into an event whose id is made of its
 * start and the salt. A successful save closes the form; a failed one leaves the draft and its
 * salt, so that a retry with the same start carries the same id.
 */
import { number, oneOf, or, type Reader, record, text } from '@corvane/core/read'
import type { RemindLevel } from '@corvane/core/time'
import { useState } from 'react'
import type { StringKey } from '../languages/useT'
import { randomBytes } from '../platform/random'
import { useTyped } from '../session/typed'
import { buildEvent, DURATIONS, dateOf, dayOf, PICK_LEVELS, REMIND_OFFSETS } from './calendarModel'
import { useCreateEvent } from './queries'

const BLANK = {
  /** Null while the form is closed. */
  date: null as number | null,
  title: '',
  clock: '',
  durationMin: 30,
  remindMin: 10 as number | null,
  level: 'normal' as RemindLevel,
  salt: '',
}

/**
 * The three choices are read against the same lists that the form makes its chips from.
 */
const written: Reader<typeof BLANK> = record({
  date: or(number, null),
  title: or(text, ''),
  clock: or(text, ''),
  durationMin: or<number>(oneOf(...DURATIONS), BLANK.durationMin),
  remindMin: or<number | null>(oneOf(...REMIND_OFFSETS), BLANK.remindMin),
  level: or<RemindLevel>(oneOf(...PICK_LEVELS), BLANK.level),
  salt: or(text, ''),
})

/**
 * Each byte becomes one digit in base 36, so the salt has six characters: byte 71 leaves 35, which
 * is "z".
 */
const drawSalt = () => Array.from(randomBytes(6), (byte) => (byte % 36).toString(36)).join('')

/**
 * The zone is only sent along with the event. Its start is computed from the phone's local time,
 * so falling back to UTC does not shift it.
 */
function deviceZone(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'
  } catch {
    return 'UTC'
  }
}

export type EventDraft = ReturnType<typeof useEventDraft>

/** The event that is being written. It outlasts the closing of its form. */
export function useEventDraft() {
  const [draft, setDraft] = useTyped('new event', BLANK, written)
  const [error, setError] = useState<StringKey | null>(null)
  const create = useCreateEvent()
  const day = draft.date === null ? null : dayOf(draft.date)
  // Works on the latest draft and not on the one of this render, so two changes in a row, as in
  // `openOn`, both count.
  const change = (changes: Partial<typeof BLANK>) => setDraft((old) => ({ ...old, ...changes }))

  const choose = (next: number) => change({ date: dateOf(next) })
  const openOn = (next: number) => {
    setError(null)
    // Drawn only when the form was closed. Choosing another day in an open form keeps the salt.
    if (day === null) change({ salt: drawSalt() })
    choose(next)
  }
  // The form is closed by its missing date; title, time and choices stay for the next opening.
  const close = () => change({ date: null })

  const save = () => {
    if (day === null || create.isPending) return
    const built = buildEvent({ ...draft, day }, { now: Date.now(), tz: deviceZone(), salt: draft.salt })
    if (!built.ok) return setError(`cal.problem.${built.problem}`)
    setError(null)
    // Unlike the callbacks of `mutate`, these run also when the screen is gone by then.
    create.mutateAsync(built.event).then(
      () =>
        setDraft((now) => {
          // Another salt means that the form was closed and opened again while the event was on
          // its way, so this is a new draft and stays as it is.
          if (now.salt !== draft.salt) return now
          // What was typed while the event was on its way stays for the next one.
          const isUntouched = now.title === draft.title && now.clock === draft.clock
          return { ...now, date: null, ...(isUntouched && { title: '', clock: '' }) }
        }),
      () => setError('cal.saveFailed'),
    )
  }

  return { ...draft, day, error, saving: create.isPending, change, choose, openOn, close, save }
}
