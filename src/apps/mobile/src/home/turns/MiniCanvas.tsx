// biome-ignore-all lint/suspicious/noArrayIndexKey: ids may repeat, and blocks are only ever added at the end
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { BlockCard } from '../../controls/cards/BlockCard'
import { useFirstShowing } from '../../controls/frame/scrolling/rowMemory'
import type { BlockCard as Block } from '../../data/port/chatEvents'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { Enter } from '../Enter'
import { Dots } from './dots'

/**
 * Each block starts this much after the one before: the first at 0, the third at 280 ms.
 */
const FALL_STEP_MS = 140

/**
 * A draft is marked as such even if its side is "effect"; a block that is neither gets no badge.
 */
function badgeOf({ draft, side }: Block) {
  if (draft) return { label: 'draft', tone: 'warn' }
  return side === 'effect' ? { label: 'effect', tone: 'cyber' } : null
}

/** The blocks that an answer shows, two to a row. */
export function MiniCanvas({ blocks }: { blocks: readonly Block[] }) {
  const theme = useTheme()
  const isNew = useFirstShowing()
  // useStill has to stand on the left: behind a true !isNew it would be skipped, and the number of
  // hooks would change between renders. After the first showing the blocks are drawn in place
  // without falling again.
  const still = useStill() || !isNew
  // The category is looked up as an own key of the theme, so an unknown name, or an inherited one
  // such as "toString", becomes "generic".
  return (
    <View style={[styles.plane, { backgroundColor: theme.canvas, borderColor: theme.border }]}>
      <Dots rows={6} columns={8} step={40} start={10} />
      {blocks.map((block, at) => (
        <Enter
          key={at}
          still={still}
          delayMs={at * FALL_STEP_MS}
          from={-16}
          stiffness={190}
          style={styles.cell}
        >
          <BlockCard
            name={block.name}
            category={block.category && Object.hasOwn(theme.cat, block.category) ? block.category : 'generic'}
            badge={badgeOf(block)}
            onPress={() => router.push('/canvas')}
            style={styles.card}
          />
        </Enter>
      ))}
    </View>
  )
}

/**
 * The space between cards is padding inside the cells, because a gap added to two cells of 50%
 * would wrap the second one. Cards end up 10 apart.
 */
const styles = StyleSheet.create({
  plane: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    padding: 6,
    borderWidth: 1,
    borderRadius: 16,
    overflow: 'hidden',
  },
  cell: { width: '50%', padding: 5 },
  card: { width: '100%', minWidth: 0 },
})
