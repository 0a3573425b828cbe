/*
 * Shows titled entries in a sheet over a scrim and hands the picked value to its caller. It keeps
 * no state: the caller says which value is current, and takes the sheet away when `onClose` is
 * called.
 */
import { FlatList, StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Icon } from '../controls/Icon'
import { Scrim } from '../controls/sheets/Scrim'
import { Sheet } from '../controls/sheets/Sheet'
import { Hint } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'

export interface Choices {
  title: string
  /**
   * `value` is also the list key, so it must be unique among the entries.
   */
  entries: { value: string; title: string; subtitle?: string }[]
  /**
   * The entry with exactly this value gets the check mark; `undefined` marks none, while an empty
   * string can be a real entry.
   */
  current: string | undefined
  /** Stands when there is nothing to choose from. */
  empty?: string
  onChoose(value: string): void
}

/** Picks one entry of a list, and closes. */
export function ChoiceSheet({ choices, onClose }: { choices: Choices; onClose: () => void }) {
  const theme = useTheme()
  return (
    <Scrim onPress={onClose}>
      <Sheet title={choices.title} onClose={onClose}>
        <FlatList
          style={styles.list}
          contentContainerStyle={styles.entries}
          keyboardShouldPersistTaps="handled"
          data={choices.entries}
          keyExtractor={({ value }) => value}
          ListEmptyComponent={<Hint>{choices.empty}</Hint>}
          renderItem={({ item: { value, title, subtitle } }) => (
            <ListItem
              title={title}
              subtitle={subtitle}
              trailing={
                value === choices.current ? (
                  <Icon name="check" size={17} color={theme.accentText} />
                ) : (
                  <View />
                )
              }
              onPress={() => {
                // Pressing the entry that is already current reports it again, so `onChoose` has
                // to bear a repeated value.
                choices.onChoose(value)
                onClose()
              }}
            />
          )}
        />
      </Sheet>
    </Scrim>
  )
}

const styles = StyleSheet.create({ list: { maxHeight: 360 }, entries: { gap: 8 } })
