import type { Reminder, TimeEvent } from '@corvane/core/time'
import { useMutation, useQuery } from '@tanstack/react-query'
import { queryClient } from '../data/queryClient'
import { useScreenPoll } from '../data/useScreenPoll'
import { syncReminderCopies } from '../notify/reminderCopies'
import { cancelEvent, createEvent, fetchEvents, fetchReminders, type NewEvent } from '../notify/timeClient'
import { ownerScope } from '../session/ownerScope'
import type { TimeWindow } from './calendarModel'

/** A reminder rings before its event, so it may lie before the window. */
const REMINDER_LEAD_MS = 1_209_600_000

interface AgendaData {
  events: TimeEvent[]
  reminders: Reminder[]
}

export function useAgenda({ from, to }: TimeWindow, enabled: boolean) {
  const poll = useScreenPoll(60_000)
  return useQuery({
    queryKey: ['calendar', from, to],
    async queryFn(): Promise<AgendaData> {
      const [events, reminders] = await Promise.all([
        fetchEvents(from, to),
        fetchReminders(from - REMINDER_LEAD_MS, to),
      ])
      if (!events) throw new Error('calendar_unreachable')
      return { events, reminders: reminders ?? [] }
    },
    ...poll,
    enabled: enabled && poll.enabled,
  })
}

/**
 * Changes the weeks that are held already. On a slow network they are read again only seconds later, and until then a
 * saved event would seem lost, and a cancelled one still there.
 */
const changeWeeks = (change: (week: AgendaData) => AgendaData) =>
  queryClient.setQueriesData<AgendaData>({ queryKey: ['calendar'] }, (week) => week && change(week))

/** Runs even if the screen was left. The events are read again after a failure too: perhaps only the answer was lost. */
const afterChange = {
  onSuccess: () => void syncReminderCopies(),
  onSettled: () => void queryClient.invalidateQueries({ queryKey: ['calendar'] }),
}

async function create(event: NewEvent) {
  const mine = ownerScope()
  const created = await createEvent(event)
  if (!created) {
    // Perhaps only the answer was lost.
    const events = await fetchEvents(event.startsAt, event.endsAt)
    if (!events?.some(({ id }) => id === event.id)) throw new Error('calendar_save_failed')
  } else if (!mine.ended) {
    changeWeeks(({ events, reminders }) => ({
      events: [...events.filter(({ id }) => id !== event.id), created.event],
      reminders: created.reminder ? [...reminders, created.reminder] : reminders,
    }))
  }
}

async function cancel(id: string) {
  const mine = ownerScope()
  if (!(await cancelEvent(id))) throw new Error('calendar_cancel_failed')
  if (!mine.ended) {
    changeWeeks((week) => ({ ...week, events: week.events.filter((event) => event.id !== id) }))
  }
  return id
}

export const useCreateEvent = () => useMutation({ mutationFn: create, ...afterChange })
export const useCancelEvent = () => useMutation({ mutationFn: cancel, ...afterChange })
