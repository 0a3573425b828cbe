/*
 * Shows the hands-free conversation and lets the person start, cut and stop it. The hook
 * useConverse gives the phase, lines, counts, note and level, and its start, stop and cut go
 * straight to the buttons. Mascot and level meter form the header, note, counter and buttons the
 * footer, with the transcript between them. The journal takes the place of all three; which of the
 * two is shown is kept here alone, so switching does not touch the conversation.
 */
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { Screen } from '../../controls/frame/Screen'
import { Caption, Txt } from '../../controls/Txt'
import { useInPlace } from '../../controls/useInPlace'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { useSession } from '../../session/sessionStore'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { useGutter } from '../gutter'
import { JournalView } from './JournalView'
import { Transcript } from './Transcript'
import { useConverse } from './useConverse'

/** In a lower window, such as a phone on its side, the words stand beside the mascot. */
const TALL_FROM = 520

/** Neither part scrolls: in larger letters the words would push the buttons out of a small phone's window. */
const LETTERS = { maxFontSizeMultiplier: 1.3 }

/**
 * A bar for the microphone's level. The level is multiplied by 400 and capped at 100 percent, so
 * 0.1 fills 40 percent and everything from 0.25 up fills the whole bar; without the cap a loud
 * voice would give a width beyond its frame.
 */
function LevelMeter({ level, listening }: { level: number; listening: boolean }) {
  const theme = useTheme()
  // When this is set, the width jumps to its new value. Otherwise it glides there in 100 ms.
  const still = useStill()
  return (
    <View style={[styles.meter, { backgroundColor: theme.hairline }]}>
      <Animated.View
        testID="level"
        style={[
          styles.level,
          {
            width: `${Math.min(Math.round(level * 400), 100)}%`,
            backgroundColor: listening ? theme.cyber : theme.border,
          },
          !still && { transitionProperty: 'width', transitionDuration: 100 },
        ]}
      />
    </View>
  )
}

/** The hands-free conversation, and its journal. The loop goes on while the journal is shown. */
export function ConverseScreen() {
  const t = useT()
  const gutter = useGutter()
  // Read from the window on each render, so turning the phone changes the layout: a height of 519
  // puts the words beside the mascot, 520 puts them below it.
  const isTall = useWindowDimensions().height >= TALL_FROM
  const { isSignedIn } = useSession()
  const { phase, transcript, counts, note, level, localReady, start, stop, cut } = useConverse()
  const [showsJournal, setShowsJournal] = useState(false)
  // Made once for two places: it stands above the buttons during the conversation and becomes the
  // subtitle while the journal is shown.
  const counter = t('converse.counter', { p: counts.phone, c: counts.cloud, k: counts.canned })
  // Tells whether the phone's own model is ready. It reaches the screen only for a signed-in
  // person; others are asked to sign in at the same place.
  const lane = localReady ? 'converse.localModel' : 'converse.cloudModel'
  const isIdle = phase === 'idle'
  // "Stop" grows to where "Done" was: a tap on that as the turn ends by itself would end the conversation.
  const inPlace = useInPlace([isIdle ? 'start' : phase === 'listening' ? 'done' : 'stop'])

  // The mascot is given the phases as they are, except hearing, which it shows as thinking. The
  // text below still names the real phase. A note of whatever kind turns its mood to warn until
  // the note is cleared.
  const stage = (
    <View style={[styles.stage, !isTall && styles.lowStage, { paddingHorizontal: gutter }]}>
      <Buddy
        size={isTall ? 132 : 64}
        halo
        blink
        state={phase === 'hearing' ? 'thinking' : phase}
        mood={note ? 'warn' : 'calm'}
      />
      <View style={styles.words}>
        <LevelMeter level={level} listening={phase === 'listening'} />
        <Txt
          {...LETTERS}
          font={isIdle ? 'medium' : 'semibold'}
          size={isIdle ? 15 : 17}
          line={22}
          align="center"
        >
          {t(`converse.${phase}`)}
        </Txt>
        <Caption {...LETTERS} align="center">
          {t(isSignedIn ? lane : 'converse.signIn')}
        </Caption>
      </View>
    </View>
  )

  // The notes permission and unavailable take their words from the listen texts, the others from
  // the converse texts. Done appears only while listening, since cut has a turn to end only then.
  // Start needs a signed-in person, but Stop is never disabled for that, so a running conversation
  // can be ended after a sign-out too. While inPlace is false, both buttons stay visible but a
  // press does nothing.
  const controls = (
    <View style={[styles.controls, { paddingHorizontal: gutter }]}>
      {note && (
        <Txt {...LETTERS} role="alert" size={13.5} line={19} color="neg" align="center">
          {t(note === 'permission' || note === 'unavailable' ? `listen.${note}` : `converse.${note}`)}
        </Txt>
      )}
      <Caption {...LETTERS} font="mono" size={11} align="center">
        {counter}
      </Caption>
      <View style={styles.buttons}>
        {phase === 'listening' && (
          <Button
            variant="ghost"
            icon="check"
            label={t('listen.done')}
            onPress={inPlace ? cut : undefined}
            style={styles.button}
          />
        )}
        {/* One button for both, so that the focus stays on it. */}
        <Button
          variant="primary"
          tone={isIdle ? null : 'neg'}
          icon={isIdle ? 'mic' : 'stop'}
          label={t(isIdle ? 'converse.start' : 'converse.stop')}
          disabled={isIdle && !isSignedIn}
          onPress={inPlace ? (isIdle ? start : stop) : undefined}
          style={styles.button}
        />
      </View>
    </View>
  )

  // Header and footer become false while the journal is shown, which leaves it the room of both.
  // The transcript is unmounted then, and on the way back it is built again from the lines that
  // the hook still gives.
  return (
    <Screen
      title={t(showsJournal ? 'converse.journal' : 'converse.title')}
      subtitle={showsJournal ? counter : t('converse.subtitle')}
      trailing={
        <Chip
          label={t(showsJournal ? 'converse.back' : 'converse.journal')}
          selected={showsJournal}
          onPress={() => setShowsJournal(!showsJournal)}
        />
      }
      header={!showsJournal && stage}
      footer={!showsJournal && controls}
    >
      {showsJournal ? <JournalView gutter={gutter} /> : <Transcript lines={transcript} gutter={gutter} />}
    </Screen>
  )
}

/**
 * The words may shrink, so that in the low layout they wrap beside the mascot and do not run out
 * of the row. The meter hides what overflows, which keeps the level inside its round ends.
 */
const styles = StyleSheet.create({
  stage: { paddingTop: 24, paddingBottom: 10, alignItems: 'center', justifyContent: 'center', gap: 26 },
  lowStage: { paddingTop: 4, flexDirection: 'row' },
  words: { flexShrink: 1, maxWidth: 360, alignItems: 'center', gap: 7 },
  meter: { width: 180, height: 6, marginBottom: 6, borderRadius: 3, overflow: 'hidden' },
  level: { height: 6, borderRadius: 3 },
  controls: { paddingVertical: 12, gap: 10 },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1 },
})
