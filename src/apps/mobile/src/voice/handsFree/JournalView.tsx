/*
 * Lists the answered turns from the journal, in the order the journal keeps them. The list takes
 * its turns from useJournal, so a turn that is added or a clear shows up while the list is open.
 * Each row joins what was heard and said with the source, the time to the first sound and the
 * measured intonation. The wording of a source is shared with the transcript.
 */
import { timeOfDay } from '@corvane/core/text/clock'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Screen } from '../../controls/frame/Screen'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { type Translate, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { type JournalTurn, journalClear, useJournal } from './journal'

/**
 * A turn's source is read from the file as plain text, so it can be a word that has no
 * translation. Such a word is returned as it is, and no text is looked up for it.
 */
export const sourceWord = (source: string, t: Translate): string =>
  source === 'phone' || source === 'cloud' || source === 'canned' ? t(`converse.source.${source}`) : source

export function JournalRow({ turn }: { turn: JournalTurn }) {
  const theme = useTheme()
  const t = useT()
  const { at, heard, said, source, language, ms, intonation } = turn
  // The language can be null and is then filtered out together with its separator. A first sound
  // of 0 stays, because the text 0 ms is not empty.
  const header = [timeOfDay(at), sourceWord(source, t), language, `${ms.firstSound} ms`]
  return (
    <View style={[styles.row, { backgroundColor: theme.surface, borderColor: theme.border }]}>
      <Caption font="mono" size={11}>
        {header.filter(Boolean).join(' · ')}
      </Caption>
      <Txt selectable font="semibold" size={15} line={21}>
        {heard}
      </Txt>
      {!!said && <Hint selectable>{said}</Hint>}
      <Caption size={11.5} line={16}>
        {t('converse.into', {
          d: (intonation.durationMs / 1000).toFixed(1),
          m: intonation.meanLevel.toFixed(3),
          k: intonation.peakLevel.toFixed(3),
          w: intonation.wordsPerSecond.toFixed(1),
          p: Math.round(intonation.pauseBeforeMs),
        })}
      </Caption>
    </View>
  )
}

/**
 * With no turns the hint is shown and the clear button is left out.
 */
export function JournalView({ gutter }: { gutter: number }) {
  const t = useT()
  // The place is part of the key because the time alone need not be unique: two turns with the
  // same time would otherwise share one key.
  const turns = useJournal().map((turn, place) => ({ turn, key: `${turn.at}-${place}` }))
  return (
    <Screen.List
      gutter={gutter}
      data={turns}
      keyOf={({ key }) => key}
      recycle
      row={({ turn }) => <JournalRow turn={turn} />}
      empty={
        <Hint align="center" style={styles.empty}>
          {t('converse.journalEmpty')}
        </Hint>
      }
      footer={
        turns.length > 0 && (
          <Button
            variant="ghost"
            tone="neg"
            label={t('converse.journalClear')}
            onPress={journalClear}
            style={styles.clear}
          />
        )
      }
    />
  )
}

const styles = StyleSheet.create({
  row: { padding: 14, gap: 5, borderWidth: 1, borderRadius: 16 },
  empty: { paddingVertical: 48 },
  clear: { alignSelf: 'center' },
})
