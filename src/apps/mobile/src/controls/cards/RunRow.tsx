/*
 * Shows one run as a row: a coloured circle with a glyph, the name with an optional reference, a
 * detail line and a word for the state. `lookOf` turns the status into everything that depends on
 * it, and RowFrame supplies the border and the press handling. A live run also gets a thin
 * progress bar along the bottom edge.
 */
import { clamp } from '@corvane/core/clamp'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type StringKey, useT } from '../../languages/useT'
import { type Theme, useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Icon } from '../Icon'
import { Txt } from '../Txt'
import { RowFrame } from './RowFrame'

type RunStatus = 'ok' | 'live' | 'warn' | 'err'

interface RunRowProps {
  name: string
  /** A short reference of the run. */
  runRef?: string
  status: RunStatus
  /**
   * Left out of the row when it is missing or empty.
   */
  detail?: string
  /** How far a live run is, from 0 to 1. */
  progress?: number
  onPress?: () => void
  style?: StyleProp<ViewStyle>
}

/**
 * What a status looks like. `word` is a key that still has to go through `t`, not a text to show.
 */
interface RunLook {
  glyph: string
  color: string
  fill: string
  word: StringKey
}

/**
 * There is no default case, so a new status needs its own branch here; without one the function
 * would return nothing and RunRow would fail on reading `look.fill`.
 */
function lookOf({ pos, cyber, cyberGlow, warn, neg }: Theme, status: RunStatus): RunLook {
  switch (status) {
    case 'ok':
      return { glyph: 'check', color: pos, fill: alpha(pos, 0.12), word: 'run.ok' }
    case 'live':
      return { glyph: 'play', color: cyber, fill: cyberGlow, word: 'run.live' }
    case 'warn':
      return { glyph: 'inbox', color: warn, fill: alpha(warn, 0.14), word: 'run.warn' }
    case 'err':
      return { glyph: 'x', color: neg, fill: alpha(neg, 0.12), word: 'run.err' }
  }
}

/** Shown while a live run does not tell how far it is. */
const UNKNOWN_PROGRESS = 0.52

/** One run with its state. */
export function RunRow({ name, runRef, status, detail, progress, onPress, style }: RunRowProps) {
  const theme = useTheme()
  const t = useT()
  const look = lookOf(theme, status)
  // A browser folds ordinary blanks into one.
  const reference = runRef && `\u00a0\u00a0${runRef}`
  // `??` keeps a real 0 as an empty bar and replaces only a missing value: undefined gives 52%,
  // 0.3 gives 30%, and 1.4 is held at 100%. The value is computed for every status but drawn for
  // "live" alone.
  const share = clamp(progress ?? UNKNOWN_PROGRESS, 0, 1)
  return (
    <RowFrame onPress={onPress} style={[styles.row, style]}>
      <View style={[styles.circle, { backgroundColor: look.fill }]}>
        <Icon name={look.glyph} size={16} color={look.color} />
      </View>
      <View style={styles.texts}>
        <Txt numberOfLines={1} fixed font="mono" size={14}>
          {name}
          {reference ? (
            <Txt fixed size={12} color="ink2">
              {reference}
            </Txt>
          ) : null}
        </Txt>
        {detail ? (
          <Txt numberOfLines={1} fixed font="mono" size={10.5} color="ink3" style={styles.detail}>
            {detail}
          </Txt>
        ) : null}
      </View>
      <Txt numberOfLines={1} fixed font="mono" size={10.5} color="ink3" style={styles.word}>
        {t(look.word)}
      </Txt>
      {status === 'live' && (
        <View style={[styles.track, { backgroundColor: theme.bg2 }]}>
          <View style={[styles.progress, { backgroundColor: theme.cyber, width: `${share * 100}%` }]} />
        </View>
      )}
    </RowFrame>
  )
}

/**
 * `overflow: 'hidden'` on the row clips the progress track, which lies flush with the bottom edge,
 * to the rounded corners. The track is positioned absolutely, so it takes no part in the row's
 * layout or its gaps.
 */
const styles = StyleSheet.create({
  row: { minHeight: 62, overflow: 'hidden' },
  circle: {
    width: 34,
    height: 34,
    borderRadius: 17,
    flexShrink: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0 },
  detail: { marginTop: 2 },
  // The row's own gap is 12: the word stands 8 from the texts.
  word: { flexShrink: 0, marginLeft: -4 },
  track: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 2.5 },
  progress: { height: '100%', borderRadius: 2 },
})
