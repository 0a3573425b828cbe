/*
 * Draws the greeting: the mascot, a bubble with one line of text, a title and two topic buttons.
 * Two pieces of state decide the line: `topic` says which text is asked for, and `greeted` picks
 * between the two texts of the "hello" topic. A tap on the mascot changes both, while a topic
 * button changes only `topic`. A third state, `pressed`, serves only the squeeze of the mascot
 * under the finger.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import Svg, { Ellipse } from 'react-native-svg'
import { alpha } from '../controls/colour'
import { Appear } from '../controls/motion/Appear'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { Buddy } from '../mascot/Buddy'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'

/**
 * The keys `hello`, `idea` and `team` must match the values of `Topic`, since the bubble looks its
 * text up by them. The line breaks in `title` and `subtitle` are part of the layout, so each
 * language sets its own.
 */
const useCopy = defineCopy({
  en: {
    sayHello: 'Say hello to BOKO',
    hello: 'Hey, I’m BOKO. Give me a tap!',
    greeted: 'There we go. Happy to meet you ✦',
    idea: 'Start with “I have this idea…” We’ll take it from there.',
    team: 'A place for each person. A shared space for the team.',
    title: 'Your space.\nYour BOKO.',
    subtitle: 'For little ideas, big plans,\nand everything we’ll make together.',
    topics: { idea: 'I have an idea', team: 'We’re a team' },
  },
  ru: {
    sayHello: 'Поздороваться с BOKO',
    hello: 'Привет, я BOKO. Нажми на меня!',
    greeted: 'Вот и познакомились. Я рядом ✦',
    idea: 'Начни с «у меня есть мысль…». Разберём её вместе.',
    team: 'У каждого своё место. У команды общее дело.',
    title: 'Твоё место.\nТвой BOKO.',
    subtitle: 'Для мыслей, больших планов\nи всего, что сделаем вместе.',
    topics: { idea: 'Есть идея', team: 'Мы команда' },
  },
})

type Topic = 'hello' | 'idea' | 'team'

/** The mascot with its greeting, which changes with a tap. */
export function WelcomeBoko() {
  const theme = useTheme()
  const copy = useCopy()
  // When this is true the transition is left out, so the mascot jumps to its pressed shape instead
  // of moving there.
  const still = useStill()
  const [topic, setTopic] = useState<Topic>('hello')
  // Survives a change of topic, so the mascot goes on "listening" while the bubble shows an idea
  // or the team.
  const [greeted, setGreeted] = useState(false)
  const [pressed, setPressed] = useState(false)

  // `greeted` counts only for "hello". After a first tap the line is `greeted`; choosing "idea"
  // then shows `idea`, whatever `greeted` holds.
  const line = topic === 'hello' && greeted ? copy.greeted : copy[topic]

  // Each tap returns to "hello" and swaps its two texts, so the line changes on a second tap too.
  // From "idea" with `greeted` already true, a tap leads to the plain `hello` line.
  const greet = () => {
    setTopic('hello')
    setGreeted(!greeted)
  }

  // The key on `Appear` is the line itself, so new text mounts anew and fades in. The status view
  // around it stays mounted, as a live region must for a screen reader to announce the change, and
  // `collapsable={false}` keeps Android from flattening it away. The ellipse fills its 194 by 105
  // canvas exactly: 97 + 96.5 + half of the 1-wide stroke is 194, and 52.5 + 52 + 0.5 is 105.
  return (
    <View style={styles.column}>
      <View style={styles.scene}>
        <Svg width={194} height={105} style={styles.ellipse} aria-hidden>
          <Ellipse cx={97} cy={52.5} rx={96.5} ry={52} fill="none" stroke={alpha(theme.accent, 0.12)} />
        </Svg>
        <Press
          aria-label={copy.sayHello}
          onPress={greet}
          onPressIn={() => setPressed(true)}
          onPressOut={() => setPressed(false)}
          style={styles.mascot}
        >
          <Animated.View
            style={[
              {
                transform: pressed
                  ? [{ scale: 0.93 }, { rotate: '-6deg' }]
                  : [{ scale: 1 }, { rotate: '0deg' }],
              },
              !still && { transitionProperty: 'transform', transitionDuration: 160 },
            ]}
          >
            <Buddy size={88} mood="happy" halo state={greeted ? 'listening' : 'idle'} />
          </Animated.View>
        </Press>
        <View
          role="status"
          aria-live="polite"
          collapsable={false}
          style={[styles.bubble, { backgroundColor: theme.chrome, borderColor: theme.border }]}
        >
          <Appear key={line}>
            <Txt fixed font="medium" size={13} line={18} align="center">
              {line}
            </Txt>
          </Appear>
        </View>
      </View>
      <Txt role="heading" font="bold" size={30} line={35} align="center" style={styles.title}>
        {copy.title}
      </Txt>
      <Txt size={14.5} line={21} align="center" color="ink2" style={styles.subtitle}>
        {copy.subtitle}
      </Txt>
      <View style={styles.topics}>
        {(['idea', 'team'] as const).map((name) => (
          <Press
            key={name}
            selected={topic === name}
            hitSlop={{ top: 5, bottom: 5 }}
            onPress={() => setTopic(name)}
            style={(state) => [
              styles.topic,
              { borderColor: topic === name ? alpha(theme.accent, 0.4) : theme.border },
              (topic === name || state.pressed) && { backgroundColor: alpha(theme.accent, 0.1) },
            ]}
          >
            <Txt fixed font="medium" color="ink1" size={13}>
              {`${copy.topics[name]} ↗`}
            </Txt>
          </Press>
        ))}
      </View>
    </View>
  )
}

/**
 * The bubble is pinned to the bottom of a scene of fixed height, so a longer line grows upwards
 * and does not push the title down. The scene stretches to the full width because the bubble's
 * `maxWidth` is measured against it. A topic button is 34 high, and its `hitSlop` of 5 above and
 * below makes 44 to touch; the radius of 17 is half the height, which rounds the ends fully.
 */
const styles = StyleSheet.create({
  column: { alignItems: 'center' },
  scene: { height: 140, alignSelf: 'stretch', alignItems: 'center' },
  ellipse: { position: 'absolute', top: 4, overflow: 'visible', transform: [{ rotate: '-18deg' }] },
  mascot: { marginTop: 8, borderRadius: 26 },
  bubble: {
    position: 'absolute',
    bottom: 0,
    maxWidth: '100%',
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 16,
    borderWidth: 1,
  },
  title: { letterSpacing: -0.6, marginTop: 20 },
  subtitle: { marginTop: 8 },
  topics: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8, marginTop: 16 },
  topic: { height: 34, paddingHorizontal: 14, justifyContent: 'center', borderRadius: 17, borderWidth: 1 },
})
