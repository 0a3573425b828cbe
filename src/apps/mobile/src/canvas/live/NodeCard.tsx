/*
 * Draws one node of the map as a card at the place its level gives it, with a title, a coloured
 * status dot and a line of small print. A press reports the node's id through onSelect. The card
 * is memoised, so it is drawn again only when its card, selection or handler changes, or the theme
 * does. The rules for status colour and for what can be expanded are exported for use elsewhere.
 */
import type { ImportMapNode } from '@corvane/core/canvas/importMap'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Txt } from '../../controls/Txt'
import { flatten } from '../../theme/flatten'
import { type Theme, useTheme } from '../../theme/useTheme'
import { type LevelCard, NODE_CARD_SIZE } from './levelView'

/**
 * Any status other than pure or effect gets the warning colour.
 */
export const statusColor = (theme: Theme, { status }: ImportMapNode): string =>
  status === 'pure' ? theme.pos : status === 'effect' ? theme.neg : theme.warn

/**
 * A symbol has nothing to expand, and a package can be expanded only once.
 */
export const canExpand = (node: ImportMapNode): boolean => node.level !== 'sym' && !node.expanded

interface NodeCardProps {
  card: LevelCard
  selected: boolean
  onSelect(id: string): void
}

/** A package or a symbol on the plane. */
export const NodeCard = memo(function NodeCard({ card, selected, onSelect }: NodeCardProps) {
  const theme = useTheme()
  const { node, title, group, x, y } = card
  // With no doors, or an empty list, the small print is the level alone; two doors on a package
  // give "pkg · 2⤴".
  const doors = node.doors?.length
  // Selection goes before the group's colour, and the group's colour before the plain border.
  const frame = {
    left: x,
    top: y,
    borderWidth: selected ? 1.5 : 1,
    borderColor: selected ? theme.accent : group ? alpha(group.color, 0.55) : theme.border,
  }
  // Opaque, or the edges would run through the words.
  const fill = flatten(theme.surfaceStrong, theme.canvas)
  // The label is the bare title, so the arrow that marks an expandable node is not part of the
  // button's name.
  return (
    <Press
      aria-label={title}
      onPress={() => onSelect(node.id)}
      style={(state) => [styles.card, frame, { backgroundColor: pressFill(theme, state, fill) }]}
    >
      {group && <View style={[styles.bar, { backgroundColor: group.color }]} />}
      <Txt numberOfLines={1} fixed font="semibold" size={13}>
        {canExpand(node) ? `${title} ▸` : title}
      </Txt>
      <View style={styles.meta}>
        <View style={[styles.dot, { backgroundColor: statusColor(theme, node) }]} />
        <Txt numberOfLines={1} fixed font="mono" size={10.5} color="ink2">
          {doors ? `${node.level} · ${doors}⤴` : node.level}
        </Txt>
      </View>
    </Press>
  )
})

const styles = StyleSheet.create({
  card: {
    position: 'absolute',
    width: NODE_CARD_SIZE.w,
    height: NODE_CARD_SIZE.h,
    paddingHorizontal: 12,
    borderRadius: 12,
    justifyContent: 'center',
    gap: 4,
  },
  // Shaped to the card's corners: cutting each card to them would be paid for in every frame of a pan.
  bar: {
    position: 'absolute',
    left: 0,
    top: 5,
    bottom: 5,
    width: 3,
    borderTopLeftRadius: 3,
    borderBottomLeftRadius: 3,
  },
  meta: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
})
