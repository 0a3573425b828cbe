/*
 * Puts the pet tab together from several hooks: `usePulse` gives the mascot's state and the
 * signals, `useBoko` the experience and the last visit, `useOneFeed` the live rows. From these
 * come the hero's mood and line, the level meter and a list of cards, where a card without content
 * is left out. Leaving the tab calls `seen`, and the remembered `lastSeenAt` decides what the next
 * visit reports as missed.
 */
import { type Pulse, REST_AT } from '@corvane/mascot/pulse'
import { level, levelProgress } from '@corvane/mascot/xp'
import { router, useFocusEffect } from 'expo-router'
import { useCallback, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { Pill } from '../controls/Pill'
import { Caption, Txt } from '../controls/Txt'
import { useNodes } from '../data/portQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { Enter } from '../home/Enter'
import { LiveCardRows } from '../home/feed/LiveCardRows'
import { OneCard } from '../home/feed/timelineParts'
import { useOneFeed } from '../home/feed/useOneFeed'
import { type Translate, useT } from '../languages/useT'
import { useBoko } from '../mascot/bokoStore'
import { useFaces } from '../mascot/facesStore'
import { wornLook } from '../mascot/savedFaces'
import { type LocalLLMState, useLocalLLM } from '../models/localLLM'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'
import { BokoHero } from './BokoHero'
import { AWAY_KEY, LINE_KEY, moodOf, wantDoor } from './expression'
import { Door, Meter, Panel, Row } from './petParts'
import { awayRows } from './signals'
import { usePulse } from './usePulse'

/** The pet tab: how the mascot is, what it saw meanwhile and what it wants. */
export function BokoScreen() {
  const t = useT()
  const theme = useTheme()
  const still = useStill()
  const { pulse, signals, runs, unread, now } = usePulse()
  const { xp, streak, lastSeenAt, seen } = useBoko()
  const look = wornLook(useFaces())
  const { live } = useOneFeed()

  // Nothing happens on focus: the inner function is the cleanup, so `seen` runs when the tab is
  // left. Marking the visit on arrival would make the absence look too short, and the away card
  // would be empty before it was read.
  useFocusEffect(useCallback(() => () => seen(), [seen]))
  // An unmount while the tab is focused runs both cleanups, so `seen` has to bear two calls in a
  // row.
  useEffect(() => () => seen(), [seen])

  // The waiting count is taken from the signals, so this card and the mascot's mood work from the
  // same number.
  const away = awayRows({ memory: { lastSeenAt }, now, runs, unread, waiting: signals.waiting })
  const open = t('boko.open')
  // An empty card becomes `false` and is filtered out before the positions are counted; the energy
  // card and the doors stay in any case. The rows of wants use their title as key, which expects
  // each kind of want at most once.
  const blocks = [
    live.length > 0 && (
      <OneCard key="now" icon="runs" cap={t('boko.now')} live besideRail={false}>
        <LiveCardRows rows={live} now={now} />
      </OneCard>
    ),
    away.length > 0 && (
      <OneCard key="away" icon="clock" cap={t('boko.away')} besideRail={false}>
        {away.map(({ kind, n, href }, at) => (
          <Row
            key={kind}
            first={at === 0}
            title={t(AWAY_KEY[kind], { n })}
            action={open}
            onPress={() => router.push(href)}
          />
        ))}
      </OneCard>
    ),
    pulse.wants.length > 0 && (
      <OneCard key="wants" icon="spark" cap={t('boko.wants')} besideRail={false}>
        {pulse.wants.map(wantDoor).map(({ title, note, n, href }, at) => (
          <Row
            key={title}
            first={at === 0}
            title={t(title)}
            detail={t(note, { n })}
            action={open}
            onPress={() => router.push(href)}
          />
        ))}
      </OneCard>
    ),
    <EnergyCard key="energy" energy={pulse.energy} energySource={pulse.energySource} />,
    <Doors key="doors" />,
  ].filter((block) => block !== false)

  // The cards enter one after another, at 60, 130 and 200 ms and so on. The delay follows the
  // position after filtering, so a missing card leaves no pause. The key on `Enter` keeps a card's
  // identity when another one above it comes or goes.
  return (
    <Screen
      kind="tab"
      title={t('boko.title')}
      subtitle={`${t('boko.level')} ${level(xp)} · ${streak} ${t('pet.streak')}`}
      trailing={<Pill tone="warn" label={`${xp} XP`} />}
    >
      <Screen.Scroll gap={14} top={HALO_ROOM} bottom={120} indicator={false}>
        <BokoHero
          pulse={pulse}
          mood={moodOf(pulse, signals)}
          look={look}
          line={t(LINE_KEY[pulse.line.kind], { n: pulse.line.n })}
        />
        <Meter percent={levelProgress(xp)} color={theme.accent} style={styles.level} />
        {blocks.map((block, at) => (
          <Enter key={block.key} still={still} delayMs={60 + 70 * at} stiffness={180}>
            {block}
          </Enter>
        ))}
      </Screen.Scroll>
    </Screen>
  )
}

/** Above the figure, so that the bar does not cut its light and its hearts off. */
const HALO_ROOM = 28

/**
 * The bar shows at least 2 percent so that it does not vanish, while the number stays true: energy
 * 0 reads 0% beside a thin sliver. The colour changes at `REST_AT`, the same limit at which
 * `moodOf` can turn to a warning.
 */
function EnergyCard({ energy, energySource }: Pick<Pulse, 'energy' | 'energySource'>) {
  const t = useT()
  const { warn, pos } = useTheme()
  const color = energy < REST_AT ? warn : pos
  return (
    <Panel style={styles.energy}>
      <View style={styles.energyHead}>
        <Txt font="semibold" size={14.5}>
          {t('boko.energy')}
        </Txt>
        <Txt font="mono" size={13} color={color}>{`${energy}%`}</Txt>
      </View>
      <Meter percent={Math.max(2, energy)} color={color} style={styles.energyTrack} />
      <Caption>{t(energySource === 'fuel' ? 'boko.energy.fuel' : 'boko.energy.day')}</Caption>
    </Panel>
  )
}

/**
 * `progress` is a fraction, so 0.426 reads 43%. Any phase not named here gets the note on the
 * model's size.
 */
function modelNote({ phase, progress }: LocalLLMState, t: Translate): string {
  if (phase === 'downloading') return `${t('pet.downloading')} ${Math.round(progress * 100)}%`
  return t(
    phase === 'ready' ? 'pet.modelReady' : phase === 'unavailable' ? 'pet.nativeOnly' : 'pet.modelSize',
  )
}

/**
 * The note on the computer tells three cases apart: a selected node, none although the nodes have
 * been read, and not read yet. The last shows an ellipsis, so that the screen does not claim there
 * is no computer while it is still loading. A node with an empty name is shown by its id.
 */
function Doors() {
  const t = useT()
  const { pos } = useTheme()
  const { node } = useAutoSelectNode()
  const isKnown = useNodes().data !== undefined
  const model = useLocalLLM()
  return (
    <Panel>
      <Door
        first
        icon="grid"
        title={t('pet.computer')}
        note={node ? node.name || node.id : isKnown ? t('pet.noComputer') : '…'}
        onPress={() => router.push('/machine')}
      />
      <Door
        first={false}
        icon="ai"
        title={t('pet.localAI')}
        note={modelNote(model, t)}
        tone={model.phase === 'ready' ? pos : undefined}
        onPress={() => router.push('/models')}
      />
      <Door
        first={false}
        icon="mic"
        title={t('pet.converse')}
        note={t('pet.converseNote')}
        onPress={() => router.push('/converse')}
      />
    </Panel>
  )
}

/**
 * The negative margin takes 4 off the scroll gap of 14, so the meter sits closer to the hero than
 * the cards sit to each other.
 */
const styles = StyleSheet.create({
  level: { alignSelf: 'center', width: 190, height: 6, marginTop: -4 },
  energy: { padding: 14, gap: 9 },
  energyHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  energyTrack: { height: 7 },
})
