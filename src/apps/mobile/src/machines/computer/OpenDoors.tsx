/*
 * Offers the ways into a machine: a row of workspace chips where a choice is called for, and a
 * button for each command that machineDoors gives. The workspace is worked out once, from the list
 * and the chip last pressed, and serves both to mark a chip and to build the links, so the door
 * opens what is marked.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { router } from 'expo-router'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { links } from '../../controls/frame/links'
import { useRowState } from '../../controls/frame/scrolling/rowMemory'
import { Caption } from '../../controls/Txt'
import { useWorkspaces } from '../../data/workspaceQueries'
import { useT } from '../../languages/useT'
import { doorWorkspace, machineDoors, showsWorkspacePicker } from './machineDoors'

/**
 * Read for every command except 'shell', which takes its label from the translations. A new agent
 * command needs an entry here.
 */
const AGENT_NAMES = { claude: 'Claude', codex: 'Codex' }

/** The ways into a machine that is on the air. */
export function OpenDoors({ node }: { node: NodeRecord }) {
  const t = useT()
  const { data: workspaces } = useWorkspaces(node.id)
  // Null until a chip is pressed; doorWorkspace then has only the list to go by.
  const [chosen, setChosen] = useRowState<string | null>('workspace', null)
  const ws = doorWorkspace(workspaces, chosen)
  return (
    <>
      {showsWorkspacePicker(workspaces) && (
        <View style={styles.picker}>
          <Caption font="medium" color="ink2">
            {t('conn.project')}
          </Caption>
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
            {workspaces?.map(({ id }) => (
              <Chip key={id} label={id} selected={id === ws} onPress={() => setChosen(id)} />
            ))}
          </ScrollView>
        </View>
      )}
      <View style={styles.doors}>
        {machineDoors(node.providers).map((cmd) => (
          <Button
            key={cmd}
            variant={cmd === 'shell' ? 'primary' : 'ghost'}
            icon={cmd === 'shell' ? 'code' : 'ai'}
            label={cmd === 'shell' ? t('conn.terminal') : AGENT_NAMES[cmd]}
            onPress={() => router.push(links.term({ node: node.id, ws, cmd }))}
            style={styles.door}
          />
        ))}
      </View>
    </>
  )
}

/**
 * Three doors fit side by side in a row 300 wide: 31% is 93 each, so 279, and with two gaps of 8
 * it comes to 295. The doors then grow to share what is left.
 */
const styles = StyleSheet.create({
  picker: { gap: 6 },
  chips: { gap: 6 },
  // Where the labels do not fit side by side, a door goes to the next line.
  doors: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  door: { flexGrow: 1, minWidth: '31%', height: 46, paddingHorizontal: 10 },
})
