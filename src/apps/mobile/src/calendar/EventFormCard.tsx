/*
 * Draws the form for a new event from a draft that its parent owns; it keeps no state itself. Each
 * edit goes back through the draft's own functions, and the new values return as props. Validation
 * and saving belong to the draft too, which hands back an error key to translate and a flag for
 * the save in progress.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Card } from '../controls/cards/cardParts'
import { Field } from '../controls/inputs/Field'
import { Seg } from '../controls/inputs/Seg'
import { Hint, Txt } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { useLang, useT } from '../languages/useT'
import { DURATIONS, PICK_LEVELS, REMIND_OFFSETS } from './calendarModel'
import { dateLabel, shortDayLabel } from './dayLabels'
import type { EventDraft } from './useEventDraft'

/**
 * Whole and half hours come out of one division: 90 gives "1.5 h" in English and "1,5 ч" in
 * Russian, where the replacement applies to the hours branch alone.
 */
const useCopy = defineCopy({
  en: { duration: (minutes: number) => (minutes < 60 ? `${minutes} min` : `${minutes / 60} h`) },
  ru: { duration: (minutes) => (minutes < 60 ? `${minutes} мин` : `${minutes / 60} ч`.replace('.', ',')) },
})

/**
 * `days` holds the midnights of the week on show. A chip is selected by comparing numbers, so
 * `draft.day` must be an exact local midnight as well.
 */
export function EventFormCard({ draft, days }: { draft: EventDraft; days: number[] }) {
  const t = useT()
  const lang = useLang()
  const copy = useCopy()
  // `change` merges a few fields into the draft. The day goes through `draft.choose` instead,
  // because the draft stores a date that does not depend on the time zone, not the midnight that a
  // chip carries.
  const { change, day, level } = draft
  // After a change of week the chosen day is not among the chips, so its date is shown beside them.
  const otherDay = day !== null && !days.includes(day) ? ` · ${dateLabel(day, lang)}` : ''
  // Five characters are enough for "09:30". The level is asked for only with a reminder, but
  // picking no reminder leaves the chosen level in the draft, so it is back when a reminder is
  // picked again. Both the keyboard's submit and the button call `draft.save`, which ignores a
  // call while a save is pending.
  return (
    <Card accent name={t('cal.add')}>
      <Field
        autoFocus
        label={t('cal.field.title')}
        placeholder={t('cal.field.titlePh')}
        maxLength={140}
        value={draft.title}
        onChangeText={(title) => change({ title })}
      />
      <Choice label={t('cal.field.day') + otherDay}>
        {days.map((one) => (
          <Chip
            key={one}
            label={shortDayLabel(one, lang)}
            selected={one === day}
            onPress={() => draft.choose(one)}
          />
        ))}
      </Choice>
      <Field
        label={t('cal.field.time')}
        placeholder={t('cal.field.timePh')}
        maxLength={5}
        keyboardType="numeric"
        value={draft.clock}
        onChangeText={(clock) => change({ clock })}
        onSubmit={draft.save}
      />
      <Choice label={t('cal.field.duration')}>
        {DURATIONS.map((durationMin) => (
          <Chip
            key={durationMin}
            label={copy.duration(durationMin)}
            selected={durationMin === draft.durationMin}
            onPress={() => change({ durationMin })}
          />
        ))}
      </Choice>
      <Choice label={t('cal.field.remind')}>
        {REMIND_OFFSETS.map((remindMin) => (
          <Chip
            key={String(remindMin)}
            label={t(`cal.remind.${remindMin ?? 'none'}`)}
            selected={remindMin === draft.remindMin}
            onPress={() => change({ remindMin })}
          />
        ))}
      </Choice>
      {draft.remindMin !== null && (
        <>
          <Choice label={t('cal.field.level')}>
            <Seg
              options={PICK_LEVELS.map((value) => ({ value, label: t(`cal.level.${value}`) }))}
              value={level}
              onChange={(next) => change({ level: next })}
              style={styles.wide}
            />
          </Choice>
          <Hint>{t(`cal.levelHint.${level}`)}</Hint>
          {level === 'insistent' && <Hint>{t('cal.noCall')}</Hint>}
        </>
      )}
      {draft.error && (
        <Hint role="alert" color="neg">
          {t(draft.error)}
        </Hint>
      )}
      <View style={styles.row}>
        <Button
          variant="primary"
          label={t('cal.save')}
          loading={draft.saving}
          onPress={draft.save}
          style={styles.wide}
        />
        <Button variant="ghost" label={t('cal.close')} onPress={draft.close} />
      </View>
    </Card>
  )
}

/**
 * The caption doubles as the accessible name of the group, so the date added to the day's caption
 * is part of that name too.
 */
function Choice({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View role="group" aria-label={label}>
      <Txt fixed font="medium" size={12.5} color="ink2" style={styles.caption}>
        {label}
      </Txt>
      <View style={styles.row}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  caption: { marginBottom: 6, marginLeft: 2 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  wide: { flex: 1 },
})
