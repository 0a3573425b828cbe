import { useState } from 'react'
import type { StringKey } from '../languages/useT'
import { randomBytes } from '../platform/random'
import { buildEvent, type EventForm } from './calendarModel'
import { useCreateEvent } from './queries'

interface Draft extends Omit<EventForm, 'day'> {
  /** Null while the form is closed. */
  day: number | null
  salt: string
  error: StringKey | null
}

const BLANK: Draft = {
  day: null,
  title: '',
  clock: '',
  durationMin: 30,
  remindMin: 10,
  level: 'normal',
  salt: '',
  error: null,
}

const drawSalt = () => Array.from(randomBytes(6), (byte) => (byte % 36).toString(36)).join('')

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
  const [draft, setDraft] = useState(BLANK)
  const create = useCreateEvent()
  const change = (changes: Partial<Draft>) => setDraft((old) => ({ ...old, ...changes }))

  const openOn = (day: number) =>
    change({ day, error: null, salt: draft.day === null ? drawSalt() : draft.salt })

  const save = () => {
    const { day, salt } = draft
    if (day === null || create.isPending) return
    const built = buildEvent({ ...draft, day }, { now: Date.now(), tz: deviceZone(), salt })
    if (!built.ok) return change({ error: `cal.problem.${built.problem}` })
    change({ error: null })
    create.mutate(built.event, {
      onSuccess: () =>
        setDraft((now) => {
          // What was typed while the event was on its way stays for the next one.
          const isUntouched = now.title === draft.title && now.clock === draft.clock
          return isUntouched ? { ...now, day: null, title: '', clock: '' } : { ...now, day: null }
        }),
      onError: () => change({ error: 'cal.saveFailed' }),
    })
  }

  return { ...draft, saving: create.isPending, change, openOn, save }
}
