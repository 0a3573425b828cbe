/*
 * Shows a sheet of block kinds and one free-form entry, and turns the first choice into text for
 * the chat. The choice is joined to the draft already in the chat store, the sheet is left, and
 * the chat tab is opened. Both a ref and a state record that a choice was made: the ref stops a
 * second run, the state dims the buttons. Neither is reset, so a mounted sheet serves one choice.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { css } from 'react-native-reanimated'
import { useChatStore } from '../chat/chatStore'
import { alpha } from '../controls/colour'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { draftWith } from '../controls/frame/promptHandoff'
import { useIsNarrow } from '../controls/frame/windowLayout'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { BottomSheet } from '../controls/sheets/BottomSheet'
import { Caption, Hint, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'

/**
 * The kind is the React key and part of the translation keys, so it must be unique and have a
 * title and a sub text. The category picks the colour from the theme. Block and side go into the
 * request as they stand here.
 */
const ENTRIES = [
  { kind: 'compute', category: 'logic', icon: 'compute', block: 'priceRules', side: 'pure' },
  { kind: 'ai', category: 'ai', icon: 'ai', block: 'classifyTier', side: 'effect' },
  { kind: 'data', category: 'data', icon: 'db', block: 'ratesTable', side: 'pure' },
  { kind: 'integ', category: 'integration', icon: 'integ', block: 'avataxAPI', side: 'effect' },
  { kind: 'form', category: 'io', icon: 'form', block: 'approveRate', side: 'effect' },
  { kind: 'test', category: 'test', icon: 'test', block: 'quoteAsserts', side: 'pure' },
] as const

/**
 * Delay between neighbouring cells: the first enters at once, the sixth after 5 × 28 = 140 ms.
 */
const STAGGER_MS = 28

/** In Russian whatever the language of the interface. */
const requestFor = (block: string, side: string) =>
  `Собери блок \`${block}\` (${side}): предложи контракт и покажи, из чего он складывается`

/** The block palette. A choice builds nothing: it becomes the draft of the chat. */
export function CreateModal() {
  const t = useT()
  const theme = useTheme()
  const still = useStill()
  const isNarrow = useIsNarrow()
  const [isChosen, setIsChosen] = useState(false)
  // A second tap can come before the buttons are drawn disabled.
  const hasChosen = useRef(false)

  function choose(draft: string) {
    if (hasChosen.current) return
    // The ref changes at once, while the state is seen only by the next render. With the state
    // alone, two quick taps would add two requests and navigate twice.
    hasChosen.current = true
    setIsChosen(true)
    // Read at the moment of the tap, so the latest draft is extended. An empty choice leaves the
    // written text as it is and only leads to the chat.
    const chat = useChatStore.getState()
    chat.setDraft(draftWith(chat.draft, draft))
    // The sheet goes first, so that it does not stay beneath the chat in the history. Opened with
    // nothing behind it, it has nowhere to go back to, and only the push happens.
    if (router.canGoBack()) router.back()
    router.push('/(tabs)')
  }

  return (
    <BottomSheet title={t('create.title')} onClose={() => leaveScreen()}>
      <Hint style={styles.lead}>{t('create.sub')}</Hint>
      <View style={styles.grid}>
        {ENTRIES.map(({ kind, category, icon, block, side }, index) => (
          <Animated.View
            key={kind}
            style={[styles.cell, !still && [motion.enter, { animationDelay: `${index * STAGGER_MS}ms` }]]}
          >
            <Choice
              stacked={isNarrow}
              icon={icon}
              color={theme.cat[category]}
              title={t(`create.${kind}.title`)}
              subtitle={t(`create.${kind}.sub`)}
              disabled={isChosen}
              onPress={() => choose(requestFor(block, side))}
            />
          </Animated.View>
        ))}
      </View>
      <Choice
        icon="ai"
        color={theme.accentText}
        tint={theme.accent}
        title={t('create.nl')}
        subtitle={t('create.nlEg')}
        disabled={isChosen}
        onPress={() => choose('')}
      />
    </BottomSheet>
  )
}

/**
 * What one entry of the palette shows and does, both for the cells of the grid and for the wide
 * free-form entry below it.
 */
interface ChoiceProps {
  icon: string
  color: string
  /** The colour of the tile behind the icon; the icon's colour unless given. */
  tint?: string
  title: string
  subtitle: string
  /** The tile stands above the words, which then have the whole width. */
  stacked?: boolean
  disabled: boolean
  onPress(): void
}

/**
 * The tile is filled with the tint, or else the icon's colour, at 0.15 opacity. The free-form
 * entry gives both, since its icon uses the accent's text colour and its tile the accent itself.
 * Title and subtitle are held to one line each, so cells of a row keep the same height in any
 * language.
 */
function Choice({ icon, color, tint, title, subtitle, stacked, disabled, onPress }: ChoiceProps) {
  const theme = useTheme()
  return (
    <Press
      shrinks
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      style={(state) => [
        styles.choice,
        stacked && styles.stacked,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border, opacity: disabled ? 0.5 : 1 },
      ]}
    >
      <View style={[styles.tile, { backgroundColor: alpha(tint ?? color, 0.15) }]}>
        <Icon name={icon} size={17} color={color} />
      </View>
      <View style={styles.words}>
        <Txt numberOfLines={1} fixed font="semibold">
          {title}
        </Txt>
        <Caption numberOfLines={1} fixed color="ink2">
          {subtitle}
        </Caption>
      </View>
    </Press>
  )
}

/**
 * The backwards fill applies the first keyframe during the delay. Without it a cell waiting for
 * its 140 ms would stand there fully drawn, then vanish and fade in.
 */
const motion = css.create({
  enter: {
    animationDuration: '240ms',
    animationTimingFunction: 'ease-out',
    animationFillMode: 'backwards',
    animationName: {
      from: { opacity: 0, transform: [{ translateY: -12 }] },
      to: { opacity: 1, transform: [{ translateY: 0 }] },
    },
  },
})

/**
 * A basis of 40% puts two cells in a row, as a third would need 120%, and growing fills what is
 * left. The zero minimum width lets long words be cut instead of widening a cell.
 */
const styles = StyleSheet.create({
  lead: { marginBottom: 4 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  cell: { flexGrow: 1, flexBasis: '40%', minWidth: 0 },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderWidth: 1,
    borderRadius: 16,
  },
  stacked: { flexDirection: 'column', alignItems: 'stretch', gap: 6 },
  tile: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  words: { flexShrink: 1, minWidth: 0, gap: 1 },
})
