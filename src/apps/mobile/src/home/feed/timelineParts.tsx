import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Line } from 'react-native-svg'
import { alpha } from '../../controls/colour'
import { Icon } from '../../controls/Icon'
import { Txt } from '../../controls/Txt'
import { Buddy } from '../../mascot/Buddy'
import { flatten } from '../../theme/flatten'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { Enter } from '../Enter'

const FIGURE = 30
const GAP = 10
/** The left margin of cards and buttons: they stand to the right of the rail, under the mascot's words. */
export const BESIDE_RAIL = FIGURE + GAP

const STEP_MS = 90
const CARD_DELAY_MS = 60
const STIFFNESS = 180
const HEAD = 42
const PORT = 9
/** Longer than any timeline; the picture cuts it off. On Android a line of "100%" would not grow with the timeline. */
const RAIL_MAX = 10_000

/** One line of the mascot. `index` is its place in the timeline, which says when it comes in. */
export function BokoSays({ children, index = 0 }: { children: string; index?: number }) {
  const theme = useTheme()
  const still = useStill()
  return (
    <Enter still={still} delayMs={index * STEP_MS} stiffness={STIFFNESS} style={styles.says}>
      <Buddy size={FIGURE} halo={false} motion="quiet" blink={!still} />
      <View
        style={[
          styles.bubble,
          { backgroundColor: flatten(theme.surface, theme.bg), borderColor: theme.border },
        ]}
      >
        <Txt line={20} color="ink1">
          {children}
        </Txt>
      </View>
    </Enter>
  )
}

interface OneCardProps {
  icon: string
  cap: string
  /** It shows work that is going on. */
  live?: boolean
  index?: number
  /** False where there is no timeline: the card takes the whole width. */
  besideRail?: boolean
  children: ReactNode
}

export function OneCard({ icon, cap, live = false, index = 0, besideRail = true, children }: OneCardProps) {
  const theme = useTheme()
  const still = useStill()
  const hollow = { backgroundColor: theme.bg, borderColor: theme.borderStrong }
  return (
    <Enter
      still={still}
      delayMs={CARD_DELAY_MS + index * STEP_MS}
      stiffness={STIFFNESS}
      style={besideRail && styles.hanging}
    >
      <View
        style={[
          styles.card,
          { backgroundColor: flatten(theme.surfaceStrong, theme.bg), borderColor: theme.border },
        ]}
      >
        <View style={[styles.head, { borderBottomColor: theme.hairline }]}>
          <View
            style={[styles.tile, { backgroundColor: live ? alpha(theme.pos, 0.16) : alpha(theme.ink, 0.06) }]}
          >
            <Icon name={icon} size={13} color={live ? theme.pos : theme.ink2} />
          </View>
          <Txt fixed numberOfLines={1} font="mono" size={10.5} color="ink2" style={styles.caption}>
            {cap}
          </Txt>
        </View>
        {children}
      </View>
      <View
        style={[
          styles.port,
          styles.left,
          live ? { backgroundColor: theme.cyber, borderColor: theme.cyber } : hollow,
        ]}
      />
      <View style={[styles.port, styles.right, hollow]} />
    </Enter>
  )
}

/** The vertical line behind the timeline that joins the mascot's figures. */
export function TimelineRail() {
  const { accent } = useTheme()
  return (
    <View style={styles.rail} aria-hidden>
      <Svg width={2} height="100%">
        <Line x1={1} x2={1} y1={0} y2={RAIL_MAX} stroke={accent} strokeWidth={1.5} strokeDasharray="4 5" />
      </Svg>
    </View>
  )
}

const styles = StyleSheet.create({
  says: { flexDirection: 'row', alignItems: 'flex-start', gap: GAP },
  bubble: {
    flexShrink: 1,
    paddingHorizontal: 13,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 16,
    borderTopLeftRadius: 5,
  },
  hanging: { marginLeft: BESIDE_RAIL },
  card: {
    borderWidth: 1,
    borderRadius: 16,
    overflow: 'hidden',
    boxShadow: '0px 8px 20px -12px rgba(0, 0, 0, 0.3)',
  },
  head: {
    height: HEAD,
    paddingHorizontal: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  tile: { width: 24, height: 24, borderRadius: 7, alignItems: 'center', justifyContent: 'center' },
  caption: { flex: 1, letterSpacing: 0.8, textTransform: 'uppercase' },
  port: {
    position: 'absolute',
    top: (HEAD - PORT) / 2 + 1,
    width: PORT,
    height: PORT,
    borderRadius: PORT / 2,
    borderWidth: 1.5,
    pointerEvents: 'none',
  },
  left: { left: -4 },
  right: { right: -4 },
  rail: {
    position: 'absolute',
    top: 10,
    bottom: 10,
    left: FIGURE / 2 - 1,
    opacity: 0.55,
    pointerEvents: 'none',
  },
})
