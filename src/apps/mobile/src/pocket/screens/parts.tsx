import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GroupName, QuietButton } from '../../controls/cards/cardParts'
import { Txt, type TxtProps } from '../../controls/Txt'

export const Code = (props: TxtProps) => <Txt font="mono" size={12} line={18} color="ink1" {...props} />

export function Section({ name, children }: { name: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <GroupName>{name}</GroupName>
      {children}
    </View>
  )
}

const LINES_AT_ONCE = 200

/** Lines of output, of which a worker can make any number: they are drawn a part at a time. */
export function Lines({ lines, draw }: { lines: readonly string[]; draw?: (line: string) => ReactNode }) {
  const [shown, setShown] = useState(LINES_AT_ONCE)
  return (
    <View style={styles.lines}>
      {lines.slice(0, shown).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines repeat, and never move
        <View key={index}>{draw ? draw(line) : <Code selectable>{line}</Code>}</View>
      ))}
      {lines.length > shown && (
        <QuietButton
          label={`Show more (${lines.length - shown})`}
          onPress={() => setShown(shown + LINES_AT_ONCE)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ section: { gap: 10 }, lines: { gap: 2 } })
