/*
 * Lists the pults as cards; a press on a card opens the screen of that pult by its id. The
 * built-in pult is there before the account's list arrives, so the screen has a card from the
 * first render. Pulling the list down asks the service again for a signed-in person.
 */
import type { ShellDoc } from '@corvane/core/shells/shellDoc'
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { links } from '../controls/frame/links'
import { Screen } from '../controls/frame/Screen'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Hint, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { usePultCopy } from './pultCopy'
import { usePults } from './usePults'

export function PultsScreen() {
  const copy = usePultCopy()
  // `mine` counts the account's shells before one with the built-in id is filtered out, so it can
  // be 1 while a single card is shown. It is also 0 before the first answer and after a failed
  // fetch, and the hint stands below the list then too.
  const { pults, mine, refetch } = usePults()
  return (
    <Screen title={copy.pults} subtitle={copy.subtitle}>
      <Screen.Scroll gap={10} bottom={40} onRefresh={refetch}>
        {pults.map((pult) => (
          <PultCard key={pult.id} pult={pult} />
        ))}
        {mine === 0 && (
          <Hint color="ink3" style={styles.note}>
            {copy.buildYourOwn}
          </Hint>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Only `both` has words of its own; any other value of `targets` reads as phone only. One tile and
 * `both` give "1 tiles · computer and phone".
 */
function PultCard({ pult: { id, name, desc, targets, mobile } }: { pult: ShellDoc }) {
  const theme = useTheme()
  const copy = usePultCopy()
  return (
    <Press
      testID={`pult-${id}`}
      onPress={() => router.push(links.pult({ id }))}
      style={(state) => [
        styles.card,
        { borderColor: theme.border, backgroundColor: pressFill(theme, state) },
      ]}
    >
      <View style={styles.texts}>
        <Txt font="semibold" size={16}>
          {name}
        </Txt>
        {desc && (
          <Txt size={13} color="ink3">
            {desc}
          </Txt>
        )}
        <Txt font="mono" size={11} color="ink2" style={styles.facts}>
          {`${mobile?.tiles.length ?? 0} ${copy.tiles} · ${targets === 'both' ? copy.both : copy.phoneOnly}`}
        </Txt>
      </View>
      <Icon name="chevron" size={15} color={theme.ink3} />
    </Press>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 16,
    borderWidth: 1,
    borderRadius: 18,
  },
  texts: { flex: 1, gap: 3 },
  facts: { marginTop: 4 },
  note: { marginTop: 6, paddingHorizontal: 4 },
})
