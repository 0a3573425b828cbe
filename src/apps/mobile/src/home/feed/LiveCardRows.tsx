/*
 * Draws the live rows as lines of a card, in the order they are given. wordsOf turns a row into a
 * title, a detail and an action word by its kind, and these three make both the visible text and
 * the label of the line. The tone sets the dot, and the colour of the detail as well. CardLine
 * gets the row's href and, for the two call kinds, an action from CALL_ACTIONS. The keys of the
 * rows go to useInPlace, and while it says they are not in place, Untouched is switched on around
 * all lines.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { returnToCall } from '../../calls/callInHand'
import { calls } from '../../calls/calls'
import { alpha } from '../../controls/colour'
import { Txt } from '../../controls/Txt'
import { Untouched, useInPlace } from '../../controls/useInPlace'
import { type StringKey, type Translate, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { CardLine } from './CardLine'
import type { LiveRow, LiveTone } from './liveRows'
import { agoOf, elapsedOf } from './words'

/**
 * A status without an entry, "running" among them, is shown with the word for running.
 */
const STATUS_WORDS = new Map<string, StringKey>([
  ['queued', 'one.run.queued'],
  ['succeeded', 'one.run.succeeded'],
  ['failed', 'one.run.failed'],
  ['cancelled', 'one.run.cancelled'],
])

/**
 * An empty detail means that the row has none: it is then neither drawn nor put in the label. The
 * action is returned as a key, which the caller translates.
 */
function wordsOf(
  row: LiveRow,
  now: number,
  t: Translate,
): [title: string, detail: string, action: StringKey] {
  switch (row.kind) {
    case 'ringing':
      return [t('one.row.ringing', { who: row.from }), '', 'one.act.answer']
    case 'call':
      return [row.with, elapsedOf(row.since, now), 'one.act.return']
    case 'failed':
      // A failure can come without an error text; the row then shows a fixed sentence in its
      // place.
      return [row.name, row.error || t('one.row.notAck'), 'one.act.open']
    case 'waiting':
      return [t('one.row.waiting', { n: row.count }), row.title, 'one.act.decide']
    case 'asking':
      return [t('one.row.asking', { n: row.count }), `${row.machine} · ${row.title}`, 'one.act.reply']
    // The number of machines is told only from two up; with one machine, or none counted, the
    // fixed wording is used.
    case 'working': {
      const where = row.machines > 1 ? t('one.row.workingOn', { m: row.machines }) : t('one.row.workingOne')
      return [t('one.row.working', { n: row.count }), where, 'one.act.watch']
    }
    case 'run':
      // A failed run that last moved five minutes ago reads as the word for failed, then "· 5m".
      return [
        row.name,
        `${t(STATUS_WORDS.get(row.status) ?? 'one.run.running')} · ${agoOf(row.at, now)}`,
        'one.act.open',
      ]
  }
}

/** The call screen closes at once unless a call with direct media wants it, so opening it would do nothing. */
const CALL_ACTIONS: Partial<Record<LiveRow['kind'], () => void>> = {
  // The arrow puts off calls() until the press; without it the call would be made while the module
  // loads.
  ringing: () => calls().accept(),
  call: returnToCall,
}

/**
 * Maps each tone to the name of a theme colour. `as const` keeps the names literal, so that they
 * can index the theme.
 */
const DOT_COLOURS = { neg: 'neg', warn: 'warn', pos: 'pos', live: 'cyber', calm: 'ink3' } as const

function ToneDot({ tone }: { tone: LiveTone }) {
  const colour = useTheme()[DOT_COLOURS[tone]]
  return (
    <View style={[styles.halo, tone !== 'neg' && { backgroundColor: alpha(colour, 0.2) }]}>
      <View style={[styles.dot, { backgroundColor: colour }]} />
    </View>
  )
}

/**
 * The line height of the title and, times the font scale, the greatest height of the words. Both
 * must use the same number, or a wrapped detail would show in part.
 */
const LINE = 20

export function LiveCardRows({ rows, now }: { rows: readonly LiveRow[]; now: number }) {
  const t = useT()
  const { fontScale } = useWindowDimensions()
  // A ring comes in at the top: what was aimed at the row beneath would answer it.
  const inPlace = useInPlace(rows.map(({ key }) => key))
  const lines = rows.map((row, at) => {
    const [title, detail, action] = wordsOf(row, now, t)
    return (
      <CardLine
        key={row.key}
        href={row.href}
        onPress={CALL_ACTIONS[row.kind]}
        first={at === 0}
        label={[title, detail, t(action)].filter(Boolean).join('. ')}
      >
        <ToneDot tone={row.tone} />
        <View style={[styles.words, { maxHeight: LINE * fontScale }]}>
          <Txt numberOfLines={1} font="medium" size={13.5} line={LINE} style={styles.title}>
            {title}
          </Txt>
          {detail ? (
            <Txt
              numberOfLines={1}
              style={styles.detail}
              font={row.kind === 'call' ? 'mono' : 'regular'}
              size={12}
              color={row.tone === 'neg' ? 'neg' : 'ink3'}
            >
              {detail}
            </Txt>
          ) : null}
        </View>
        <Txt font="semibold" size={12.5} color="accentText">
          {t(action)}
        </Txt>
      </CardLine>
    )
  })
  return <Untouched when={!inPlace}>{lines}</Untouched>
}

const styles = StyleSheet.create({
  halo: { width: 14, height: 14, borderRadius: 7, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  // A detail that has hardly any room wraps to a second line, which is cut off.
  words: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    gap: 7,
    overflow: 'hidden',
  },
  title: { maxWidth: '100%' },
  detail: { flexGrow: 1, flexBasis: 28 },
})
