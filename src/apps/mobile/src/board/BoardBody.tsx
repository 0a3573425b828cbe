/*
 * Draws what the board tab shows below its header, from state that its caller has already read.
 * The checks run in a fixed order: sign-in, other gates, loading, no board, and last the column
 * chips with the cards of the chosen column. Each early return lets the later ones rely on what it
 * ruled out. Nothing is kept here: choosing a column, opening a card and refreshing are all handed
 * back through callbacks.
 */
import type { BoardCard, BoardColumn } from '@corvane/core/board/cards'
import { router } from 'expo-router'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { ListItem } from '../controls/cards/ListItem'
import { Screen } from '../controls/frame/Screen'
import { EmptyState, Loading } from '../controls/Loaded'
import { Gate } from './Gate'
import type { BoardState } from './useBoard'

const NEEDS_CLOUD = 'Board needs the cloud'

/**
 * Origins that are not listed get the "form" icon in the row below.
 */
const ORIGIN_ICONS = new Map([
  ['boko', 'ai'],
  ['feedback', 'inbox'],
])

/**
 * Tags win over the body. Without tags the join gives an empty string, so the first line of the
 * body is used: "Buy milk\nand eggs" becomes "Buy milk". A body that starts with a line break
 * leaves the subtitle empty.
 */
const subtitleOf = ({ tags, body = '' }: BoardCard) => tags.join(' · ') || body.split('\n', 1)[0]?.trim()

interface BoardBodyProps {
  state: BoardState
  signedIn: boolean
  /**
   * Undefined when there is no column to choose; the list is then empty and its hint points to the
   * IDE.
   */
  column: BoardColumn | undefined
  onChooseColumn(id: string): void
  onOpenCard(id: string): void
}

/** One column of the board, or the reason why there is none to show. */
export function BoardBody({ state, signedIn, column, onChooseColumn, onOpenCard }: BoardBodyProps) {
  const { gate, board, columns, cardsOf, refresh, refreshing } = state

  // Comes before the other gates, since a retry cannot help without a session. The "auth" gate can
  // also occur while the app still counts as signed in, and signedIn then picks the words about an
  // expired session.
  if (!signedIn || gate === 'auth') {
    return (
      <Gate
        title={NEEDS_CLOUD}
        body={
          signedIn
            ? 'The session has expired, sign in again to open the board.'
            : 'The board lives in your Corvane account and syncs between desktop and phone. Sign in to open it.'
        }
        action={<Button variant="primary" label="Sign in" onPress={() => router.push('/sign-in')} />}
      />
    )
  }
  // Any gate other than "auth" ends here, and whatever is not "offline" is worded as a refusal. It
  // stands before the loading check, so a known failure is not hidden behind a spinner.
  if (gate) {
    return (
      <Gate
        title={gate === 'offline' ? NEEDS_CLOUD : 'Board is unavailable'}
        body={
          gate === 'offline'
            ? 'The cloud is unreachable right now. Check the connection and try again.'
            : 'The cloud refused the request. Pull to retry in a moment.'
        }
        action={<Button label="Retry" loading={refreshing} onPress={refresh} />}
        onRefresh={refresh}
      />
    )
  }
  // The cards are waited for only when there is a board. Without one, the wait ends with the tree,
  // and the next check can say that there is no board.
  if (state.tree.isPending || (board && state.cards.isPending)) {
    return (
      <View style={styles.middle}>
        <Loading />
      </View>
    )
  }
  // There is no button here, so pulling down is the way to look again after a board was made.
  if (!board) {
    return (
      <Gate
        title="No board yet"
        body="Create your first board in the Corvane IDE, it shows up here right away."
        onRefresh={refresh}
      />
    )
  }
  // The number on a chip and the rows of the list both come from cardsOf, so they agree. The list
  // is keyed by column: another column mounts a new list, which does not inherit the scroll
  // position of the last one.
  return (
    <>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.chips}
      >
        {columns.map(({ id, title }) => (
          <Chip
            key={id}
            label={`${title} · ${cardsOf(id).length}`}
            selected={id === column?.id}
            onPress={() => onChooseColumn(id)}
          />
        ))}
      </ScrollView>
      <Screen.List
        key={column?.id}
        data={column ? cardsOf(column.id) : []}
        keyOf={(card) => card.id}
        row={(card) => (
          <ListItem
            title={card.title}
            subtitle={subtitleOf(card)}
            leading={ORIGIN_ICONS.get(card.origin) ?? 'form'}
            onPress={() => onOpenCard(card.id)}
          />
        )}
        empty={
          <EmptyState
            icon="grid"
            text={
              column
                ? 'No cards here yet, tap + to add one.'
                : 'This board has no columns yet, add them in the IDE.'
            }
          />
        }
        bottom={40}
        onRefresh={refresh}
        refreshing={refreshing}
      />
    </>
  )
}

/**
 * A ScrollView grows and shrinks by default; the strip turns both off, so that it keeps the height
 * of its chips and leaves the rest to the list.
 */
const styles = StyleSheet.create({
  middle: { flex: 1, justifyContent: 'center' },
  strip: { flexGrow: 0, flexShrink: 0 },
  chips: { gap: 8, paddingHorizontal: 16, paddingVertical: 6 },
})
