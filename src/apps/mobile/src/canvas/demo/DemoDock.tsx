/*
 * Draws the strip at the bottom of the demo canvas: a mascot, two lines of words, one action
 * button and, at times, a speech bubble above. Everything shown follows from the phase of the run
 * passed in. The phase picks a row of FACES for the face, title and button, while wordsOf makes
 * the second line and the bubble. The dock keeps no state of its own: a press goes to onAction,
 * and the caller decides what it means in the current phase.
 */
import { StyleSheet, View } from 'react-native'
import { useFabClearPad } from '../../controls/frame/bottomChrome'
import { useInsets } from '../../controls/frame/insets'
import { Icon } from '../../controls/Icon'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { BuddyBubble } from '../../mascot/BuddyBubble'
import { useTheme } from '../../theme/useTheme'
import { FloatingButton, floating } from '../Floating'
import { type DemoRun, RUN_STEPS } from './useDemoRun'

type Translate = ReturnType<typeof useT>
type Part = { text: string; tone?: 'bold' | 'cyber' }

/**
 * Keyed by the phases of DemoRun, so a new phase needs a row here before DemoDock can look it up.
 * Titles and actions are translation keys, not words to show.
 */
const FACES = {
  running: { state: 'running', mood: 'focus', title: 'canvas.working', action: 'canvas.stop', icon: 'stop' },
  done: { state: 'win', mood: 'win', title: 'canvas.doneTitle', action: 'canvas.showCode', icon: 'code' },
  idle: {
    state: 'idle',
    mood: 'happy',
    title: 'canvas.broughtTitle',
    action: 'canvas.addBlock',
    icon: 'plus',
  },
} as const

/**
 * Without a bubble in the result, DemoDock draws no bubble at all. Steps count from 1 and the
 * array from 0, hence the minus one: at step 3 of 4 the bubble shows 3/4 and the text of
 * RUN_STEPS[2].
 */
function wordsOf(run: DemoRun, t: Translate): { sub: string; bubble?: Part[] } {
  const block: Part = { text: 'computeQuote', tone: 'bold' }
  if (run.phase === 'running') {
    return {
      sub: 'fetch rates · ok, compute · ok, tax…',
      bubble: [
        { text: t('canvas.bub.running') },
        block,
        { text: t('canvas.bub.step') },
        { text: `${run.step}/${RUN_STEPS.length}`, tone: 'cyber' },
        { text: `: ${t(RUN_STEPS[run.step - 1]!)}` },
      ],
    }
  }
  if (run.phase === 'idle') return { sub: t('canvas.broughtSub') }
  return {
    sub: t('run.subOk'),
    bubble: [
      block,
      { text: t('canvas.bub.passed') },
      { text: '240 ms', tone: 'cyber' },
      { text: t('canvas.bub.cache') },
    ],
  }
}

/** How far from the window's bottom the dock stands, clear of the capture button, and what stands above it. */
export function useDockHeights() {
  // The 72 is the dock's fixed height of 62 plus a gap of 10: a dock standing at 134 puts the
  // bubble at 206. Change it together with the height in the styles.
  const dock = useFabClearPad('screen', useInsets().bottom + 100)
  return { dock, above: dock + 72 }
}

/** The mascot under the demo: what it is doing, what it says, and the one thing to do next. */
export function DemoDock({ run, onAction }: { run: DemoRun; onAction(): void }) {
  const t = useT()
  const theme = useTheme()
  const { dock, above } = useDockHeights()
  const { state, mood, title, action, icon } = FACES[run.phase]
  const { sub, bubble } = wordsOf(run, t)
  const isRunning = run.phase === 'running'
  return (
    <>
      {bubble && (
        <View aria-live="polite" collapsable={false} style={[styles.bubble, { bottom: above }]}>
          <BuddyBubble>
            <BubbleContent parts={bubble} />
          </BuddyBubble>
        </View>
      )}
      <View style={[styles.dock, floating(theme), { bottom: dock }]}>
        <Buddy size={42} halo={false} state={state} mood={mood} />
        <View style={styles.words}>
          <Txt numberOfLines={1} fixed font="semibold" color={isRunning ? 'cyber' : 'ink'}>
            {t(title)}
          </Txt>
          <Txt numberOfLines={1} fixed font="mono" size={10.5} color="ink2">
            {sub}
          </Txt>
        </View>
        <FloatingButton name={t(action)} onPress={onAction} style={styles.action}>
          <Icon name={icon} size={17} color={isRunning ? theme.neg : theme.accentText} />
        </FloatingButton>
      </View>
    </>
  )
}

/**
 * The text of each part is also its key, so no two parts of one bubble may read the same. The
 * parts are nested in one outer text, so they wrap together as a single paragraph.
 */
function BubbleContent({ parts }: { parts: readonly Part[] }) {
  return (
    <Txt font="mono" size={12} line={18}>
      {parts.map(({ text, tone }) => (
        <Txt
          key={text}
          color={tone === 'bold' ? 'accentText' : tone}
          font={tone === 'bold' ? 'monoBold' : undefined}
        >
          {text}
        </Txt>
      ))}
    </Txt>
  )
}

/**
 * The bubble takes no touches, so it does not block the canvas beneath it.
 */
const styles = StyleSheet.create({
  bubble: { position: 'absolute', left: 12, maxWidth: 260, pointerEvents: 'none' },
  dock: {
    position: 'absolute',
    left: 12,
    right: 12,
    height: 62,
    paddingHorizontal: 10,
    borderRadius: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  action: { borderRadius: 13, boxShadow: [] },
})
