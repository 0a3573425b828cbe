/*
 * Shows seven days of events with chips to move between weeks, or the sign-in gate when there is
 * no owner. The clock and a week offset give the seven midnights, those give the span to query,
 * and the loaded answer goes to the agenda beneath the form. The draft is held here and not in the
 * form card, so that the add button and the agenda's days can both open it, and an open form
 * survives a change of week.
 */
import { useRef, useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Screen } from '../controls/frame/Screen'
import { Failed, Loaded } from '../controls/Loaded'
import { Appear } from '../controls/motion/Appear'
import { useClock } from '../controls/useClock'
import { useT } from '../languages/useT'
import { useOwnerScope } from '../session/ownerScope'
import { useGoingBack } from '../session/typed'
import { SignInGate } from '../signIn/SignInGate'
import { useStill } from '../theme/still'
import { Agenda } from './Agenda'
import { weekDays, weekWindow } from './calendarModel'
import { EventFormCard } from './EventFormCard'
import { useAgenda } from './queries'
import { useEventDraft } from './useEventDraft'

/** Seven days of the person's events, and the form for a new one. */
export function CalendarScreen() {
  const t = useT()
  const { owner } = useOwnerScope()
  // The calendar is the same in each of a person's workspaces.
  return owner ? <Week key={owner.email} /> : <SignInGate title={t('cal.title')} text={t('cal.gate')} />
}

/**
 * Its key is the owner's email, so another person gets a newly mounted week with the offset back
 * at 0.
 */
function Week() {
  const t = useT()
  const animated = !useStill()
  const body = useRef<ScrollView>(null)
  const [offset, setOffset] = useState(0)
  const now = useClock(60_000)
  // A week starts at the current day, not on a Monday: offset 0 is today and the six days after
  // it, offset -1 the seven days before today.
  const days = weekDays(now, offset)
  const span = weekWindow(days)
  const query = useAgenda(span, true)
  const draft = useEventDraft()
  useGoingBack(() => {
    // An event that was not saved, or may yet not be, is found in its open form, and saved from there only once.
    if (!draft.saving && draft.error !== 'cal.saveFailed') draft.close()
  })

  // The form stands at the top of the scroll view, while the day that was tapped may be far down.
  const addOn = (day: number) => {
    draft.openOn(day)
    body.current?.scrollTo({ y: 0, animated })
  }

  return (
    <Screen title={t('cal.title')}>
      <Screen.Scroll ref={body} onRefresh={query.refetch}>
        <View style={styles.weeks}>
          <Chip label={`‹ ${t('cal.earlier')}`} onPress={() => setOffset(offset - 1)} />
          {offset !== 0 && <Chip label={t('cal.backToToday')} onPress={() => setOffset(0)} />}
          <Chip label={`${t('cal.later')} ›`} onPress={() => setOffset(offset + 1)} />
        </View>
        {draft.day === null ? (
          <Button icon="plus" label={t('cal.add')} onPress={() => addOn(span.from)} />
        ) : (
          <Appear>
            <EventFormCard draft={draft} days={days} />
          </Appear>
        )}
        <Loaded
          query={query}
          failed={() => (
            <Failed text={t('cal.unreachable')} busy={query.isFetching} onRetry={query.refetch} />
          )}
        >
          {(data) => (
            <Agenda days={days} now={now} events={data.events} reminders={data.reminders} onAdd={addOn} />
          )}
        </Loaded>
      </Screen.Scroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  weeks: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 8 },
})
