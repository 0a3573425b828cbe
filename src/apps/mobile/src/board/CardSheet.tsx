/*
 * Shows one card in a bottom sheet, with its body, its tags and a row for each column other than
 * its own. It holds no state and sends nothing: a press on a row passes that column to the caller,
 * which moves the card and closes the sheet.
 */
import type { BoardCard, BoardColumn } from '@corvane/core/board/cards'
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { BottomSheet } from '../controls/sheets/BottomSheet'
import { Hint, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'

interface CardSheetProps {
  card: BoardCard
  columns: BoardColumn[]
  /**
   * The sheet does not close itself after this call; that is up to the caller.
   */
  onMove(column: BoardColumn): void
  onClose(): void
}

/** A card in full, and the columns that it can go to. */
export function CardSheet({ card, columns, onMove, onClose }: CardSheetProps) {
  const theme = useTheme()
  // Tags serve as React keys, so repeated ones are dropped first: "ui, ui, api" gives two labels.
  // The body is tested with a ternary because && would pass an empty string on as a child, and
  // React Native does not accept text outside a Text. With a single column the list of targets is
  // empty, and the hint takes its place.
  return (
    <BottomSheet title={card.title} onClose={onClose} gap={8}>
      {card.body ? (
        <Hint selectable size={14} line={21}>
          {card.body}
        </Hint>
      ) : null}
      {card.tags.length > 0 && (
        <View style={styles.tags}>
          {[...new Set(card.tags)].map((tag) => (
            <Txt
              key={tag}
              font="mono"
              size={11.5}
              color="ink2"
              style={[styles.tag, { borderColor: theme.border }]}
            >
              {tag}
            </Txt>
          ))}
        </View>
      )}
      <Txt font="mono" size={11} color="ink3" style={styles.caption}>
        move to
      </Txt>
      {columns
        .filter(({ id }) => id !== card.columnId)
        .map((column) => (
          <ListItem
            key={column.id}
            title={column.title}
            subtitle={column.role}
            leading="chevron"
            trailing={false}
            onPress={() => onMove(column)}
          />
        ))}
      {columns.length <= 1 && <Hint>No other column to move to.</Hint>}
    </BottomSheet>
  )
}

/**
 * The full width is the limit for one tag, so a long one wraps inside its border and does not run
 * off the sheet.
 */
const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: { maxWidth: '100%', borderWidth: 1, borderRadius: 14, paddingHorizontal: 11, paddingVertical: 5 },
  caption: { marginTop: 8, letterSpacing: 0.6 },
})
