/*
 * Lists the shown days with their events and leads a person through cancelling one: ask, confirm,
 * then wait or try again. One piece of state holds the open question for all days, so asking about
 * another event replaces it. Each row gets its own stage of that question from askingOf, and its
 * callbacks move the question on.
 */
import type { Reminder, TimeEvent } from '@corvane/core/time'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Press } from '../controls/Press'
import { Heading, Hint, Txt } from '../controls/Txt'
import { useLang, useT } from '../languages/useT'
import { agenda, dayKind, liveReminders } from './calendarModel'
import { dateLabel } from './dayLabels'
import { EventRow } from './EventRow'
import { useCancelEvent } from './queries'

interface AgendaProps {
  days: number[]
  now: number
  events: TimeEvent[]
  reminders: Reminder[]
  onAdd: (day: number) => void
}

/** The shown days, each with its events. */
export function Agenda({ days, now, events, reminders, onAdd }: AgendaProps) {
  const t = useT()
  const lang = useLang()
  const cancel = useCancelEvent()
  const [asked, setAsked] = useState<{ id: string; failed: boolean } | null>(null)
  const reminderOf = liveReminders(reminders)

  const confirm = (id: string) => {
    // The person may have turned to another event by the time the answer comes.
    const settle = (next: typeof asked) => setAsked((old) => (old?.id === id ? next : old))
    // Clears an earlier failure, so that a second try does not begin with the old message.
    settle({ id, failed: false })
    // Success closes the question. A failure leaves it open and marked, so the person can confirm
    // again from the same row.
    cancel.mutate(id, { onSuccess: () => settle(null), onError: () => settle({ id, failed: true }) })
  }
  const askingOf = (id: string) => {
    if (asked?.id !== id) return null
    // All rows share one mutation, so its variables tell which event is under way. This comes
    // before the failed mark, as a running request outranks an earlier result.
    if (cancel.isPending && cancel.variables === id) return 'running'
    return asked.failed ? 'failed' : 'asked'
  }

  return agenda(days, events).map(({ day, events: ofDay }) => {
    const kind = dayKind(day, now)
    // Today reads 'Today · Sun 10 Jan', while a day of the kind 'date' has the date alone. The
    // group's label uses the same words as the heading.
    const title = (kind === 'date' ? '' : `${t(`cal.${kind}`)} · `) + dateLabel(day, lang)
    return (
      <View key={day} role="group" aria-label={title} style={styles.day}>
        <View style={styles.head}>
          <Heading aria-level={2} size={14.5} style={styles.title}>
            {title}
          </Heading>
          <Press onPress={() => onAdd(day)} hitSlop={13}>
            <Txt font="medium" size={13} color="accentText">
              {t('cal.addHere')}
            </Txt>
          </Press>
        </View>
        {ofDay.length === 0 && (
          <Hint color="ink3" style={styles.empty}>
            {t('cal.empty')}
          </Hint>
        )}
        {ofDay.map((event) => (
          <EventRow
            key={event.id}
            event={event}
            reminder={reminderOf.get(event.id)}
            asking={askingOf(event.id)}
            onAsk={() => setAsked({ id: event.id, failed: false })}
            onCancel={() => confirm(event.id)}
            onKeep={() => setAsked(null)}
          />
        ))}
      </View>
    )
  })
}

const styles = StyleSheet.create({
  day: { gap: 8, marginTop: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 2 },
  title: { flex: 1 },
  empty: { marginTop: -4, paddingHorizontal: 2 },
})
