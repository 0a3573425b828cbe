import { useMutation, useQuery } from '@tanstack/react-query'
import { queryClient } from '../data/queryClient'
import { useScreenPoll } from '../data/useScreenPoll'
import { syncReminderCopies } from '../notify/reminderCopies'
import { cancelEvent, createEvent, fetchEvents, fetchReminders, type NewEvent } from '../notify/timeClient'
import type { TimeWindow } from './calendarModel'

/** A reminder rings before its event, so it may lie before the window. */
const REMINDER_LEAD_MS = 1_209_600_000

export function useAgenda({ from, to }: TimeWindow, enabled: boolean) {
  const poll = useScreenPoll(60_000)
  return useQuery({
    queryKey: ['calendar', from, to],
    async queryFn() {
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

/** Runs even if the screen was left. The events are read again after a failure too: perhaps only the answer was lost. */
const afterChange = {
  onSuccess: () => void syncReminderCopies(),
  onSettled: () => void queryClient.invalidateQueries({ queryKey: ['calendar'] }),
}

async function create(event: NewEvent) {
  if (await createEvent(event)) return
  // Perhaps only the answer was lost.
  const events = await fetchEvents(event.startsAt, event.endsAt)
  if (!events?.some(({ id }) => id === event.id)) throw new Error('calendar_save_failed')
}

async function cancel(id: string) {
  if (!(await cancelEvent(id))) throw new Error('calendar_cancel_failed')
  return id
}

export const useCreateEvent = () => useMutation({ mutationFn: create, ...afterChange })
export const useCancelEvent = () => useMutation({ mutationFn: cancel, ...afterChange })
