/*
 * Shows the lines of the running conversation as bubbles, the person's on the right and the
 * answers on the left. The lines come from outside and nothing here changes them. A list handle is
 * kept only to scroll to the end as lines are added.
 */
import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { Caption, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { sourceWord } from './JournalView'
import type { ConverseLine } from './turnPlan'

/**
 * Lines of the person carry no source, so their caption is the speaker alone. An answer's caption
 * also names what gave it.
 */
function Bubble({ line: { who, text, source } }: { line: ConverseLine }) {
  const theme = useTheme()
  const t = useT()
  const look =
    who === 'you'
      ? [styles.mine, { backgroundColor: alpha(theme.accent, 0.14), borderColor: alpha(theme.accent, 0.35) }]
      : [styles.theirs, { backgroundColor: theme.surface, borderColor: theme.border }]
  return (
    <View style={[styles.bubble, look]}>
      <Caption font="mono" size={10.5} color="ink2">
        {t(`converse.${who}`) + (source ? ` · ${sourceWord(source, t)}` : '')}
      </Caption>
      <Txt selectable size={15} line={21}>
        {text}
      </Txt>
    </View>
  )
}

/** What was said since the screen opened. Each new line brings it to its end. */
export function Transcript({ lines, gutter }: { lines: ConverseLine[]; gutter: number }) {
  const list = useRef<ListHandle>(null)
  // Depends on the number of lines and not on the array, so a render with the same count leaves
  // the person where they have scrolled to.
  useEffect(() => {
    if (lines.length) list.current?.scrollToEnd()
  }, [lines.length])
  // The place can serve as the key because lines are added at the end and not moved or taken out
  // singly.
  return (
    <Screen.Thread
      ref={list}
      gutter={gutter}
      gap={8}
      data={lines.map((line, place) => ({ line, key: String(place) }))}
      keyOf={({ key }) => key}
      row={({ line }) => <Bubble line={line} />}
    />
  )
}

/**
 * The small corner of 6 is at the bottom of the speaker's own side, and 88 percent of the width
 * leaves a gap on the other.
 */
const styles = StyleSheet.create({
  bubble: {
    maxWidth: '88%',
    paddingVertical: 9,
    paddingHorizontal: 13,
    gap: 3,
    borderWidth: 1,
    borderRadius: 18,
  },
  mine: { alignSelf: 'flex-end', borderBottomRightRadius: 6 },
  theirs: { alignSelf: 'flex-start', borderBottomLeftRadius: 6 },
})
