/*
 * Draws one event with its times, its reminder and, where the event can be cancelled, the question
 * whether to do so. The row keeps no state: `asking` comes from the parent, and the three
 * callbacks tell the parent what was pressed. A failed cancellation leaves both buttons in place
 * under the question, so it can be tried again or dropped.
 */
import type { Reminder, TimeEvent } from '@corvane/core/time'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { pairStyles } from '../controls/cards/cardParts'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Caption, Hint, Txt } from '../controls/Txt'
import { type Translate, useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { canCancel, clockLabel, PICK_LEVELS, REMIND_OFFSETS } from './calendarModel'

interface EventRowProps {
  event: TimeEvent
  /**
   * Undefined leaves out the bell line.
   */
  reminder: Reminder | undefined
  /** Null unless the person is being asked whether to cancel this one. */
  asking: 'asked' | 'running' | 'failed' | null
  /**
   * Pressing these changes nothing in the row until the parent passes another `asking`.
   */
  onAsk: () => void
  onCancel: () => void
  onKeep: () => void
}

function remindLine({ offsetMin, deliveredAs }: Reminder, t: Translate): string {
  // Finds the offset among those that the form offers, as there are texts for these alone: 10
  // gives `cal.remind.10`, while 20 is not in the list and gives `cal.remind.other`.
  const offset = t(`cal.remind.${REMIND_OFFSETS.find((one) => one === offsetMin) ?? 'other'}`)
  // A `deliveredAs` that is not one of the pickable levels, or is absent, finds nothing, and the
  // line then shows the offset alone.
  const level = PICK_LEVELS.find((one) => one === deliveredAs)
  return level ? `${offset} · ${t(`cal.level.${level}`)}` : offset
}

export function EventRow({ event, reminder, asking, onAsk, onCancel, onKeep }: EventRowProps) {
  const t = useT()
  const theme = useTheme()
  // An event with an empty title gets a general text, which also names the group for a screen
  // reader; the paler colour below tells it from a real title.
  const title = event.title || t('cal.busy')
  return (
    <View
      role="group"
      aria-label={title}
      style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}
    >
      <View style={styles.head}>
        <Txt font="monoMedium" size={12.5} color="accentText">
          {`${clockLabel(event.startsAt)} → ${clockLabel(event.endsAt)}`}
        </Txt>
        {canCancel(event) && !asking && (
          <Press onPress={onAsk} hitSlop={13}>
            <Caption color="ink2">{t('cal.cancel')}</Caption>
          </Press>
        )}
      </View>
      <Txt font="semibold" size={15} line={21} color={event.title ? 'ink' : 'ink2'}>
        {title}
      </Txt>
      {reminder && (
        <View style={styles.remind}>
          <Icon name="bell" size={13} color={theme.ink2} />
          <Caption color="ink2" style={{ flexShrink: 1 }}>
            {remindLine(reminder, t)}
          </Caption>
        </View>
      )}
      {asking && (
        <View style={[pairStyles.line, styles.question]}>
          <Button
            variant="primary"
            tone="neg"
            label={t('cal.cancelYes')}
            loading={asking === 'running'}
            onPress={onCancel}
            style={pairStyles.button}
          />
          <Button label={t('cal.cancelNo')} onPress={onKeep} style={pairStyles.button} />
        </View>
      )}
      {asking === 'failed' && (
        <Hint role="alert" color="neg">
          {t('cal.cancelFailed')}
        </Hint>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 16, paddingVertical: 12, paddingHorizontal: 14, gap: 4 },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
  },
  remind: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  question: { marginTop: 8, marginBottom: 2 },
})
