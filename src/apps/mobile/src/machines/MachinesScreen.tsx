import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useAsks } from '../approvals/askQueries'
import { Small } from '../controls/cards/Small'
import { alpha } from '../controls/colour'
import { AppBar } from '../controls/frame/AppBar'
import { useFabClearPad } from '../controls/frame/bottomChrome'
import { WebStatusBar } from '../controls/frame/StatusBar'
import { usePullToRefresh } from '../controls/frame/usePullToRefresh'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { useSelectedNode } from '../data/nodeStore'
import { useNodes } from '../data/portQueries'
import { chooseNode } from '../data/preferredNode'
import { useLang } from '../languages/language'
import { useSession } from '../session/sessionStore'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'
import { Glide } from './Glide'
import { MachineRow } from './MachineRow'
import { asksByMachine, machineState, sortMachines } from './machineState'
import { COPY } from './machinesCopy'

/** The person's computers, each with its state and what waits there. */
export function MachinesScreen() {
  const theme = useTheme()
  const still = useStill()
  const say = COPY[useLang()]
  const { isSignedIn } = useSession()
  const { selectedNodeId } = useSelectedNode()
  const nodes = useNodes()
  const asks = useAsks(isSignedIn)
  const [openId, setOpenId] = useState<string | null>(null)
  const scroll = useRef<ScrollView>(null)
  const paddingBottom = useFabClearPad('tab', 48)

  const machines = sortMachines(nodes.data ?? [], selectedNodeId)
  const waiting = asksByMachine(asks.data ?? [], nodes.data ?? [])
  const unplaced = waiting.get(null) ?? 0

  const refreshControl = usePullToRefresh(() => Promise.all([nodes.refetch(), isSignedIn && asks.refetch()]))
  const toggle = (id: string, canSelect: boolean) => {
    if (canSelect) {
      chooseNode(id)
      // The selected machine moves to the top, and the person's eye with it.
      if (id !== selectedNodeId) scroll.current?.scrollTo({ y: 0, animated: !still })
    }
    setOpenId(id === openId ? null : id)
  }

  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <WebStatusBar />
      <AppBar
        title={say.title}
        safeTop={false}
        style={{ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: theme.hairline }}
        trailing={
          <>
            <Small testID="machines-pults" label={say.pults} onPress={() => router.push('/pults')} />
            <Small testID="machines-scan" label={say.scan} onPress={() => router.push('/pair')} />
            <Small testID="machines-add" label="+" name={say.add} onPress={() => router.push('/devices')} />
          </>
        }
      />
      <ScrollView
        ref={scroll}
        contentContainerStyle={[styles.body, { paddingBottom }]}
        refreshControl={refreshControl}
      >
        {unplaced > 0 && <WaitingBanner text={say.waiting(unplaced)} />}
        {nodes.isPending && (
          <Text style={[styles.note, { color: theme.ink3, fontFamily: theme.type.family.sans }]}>
            {say.loading}
          </Text>
        )}
        {!nodes.isPending && !machines.length && (
          <View style={[styles.empty, { borderColor: theme.borderStrong }]}>
            <Icon name="compute" size={26} color={theme.ink3} />
            <Text style={[styles.emptyText, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
              {say.empty}
            </Text>
          </View>
        )}
        {machines.map((node, place) => {
          const state = machineState(node)
          return (
            <Glide key={node.id} place={place}>
              <MachineRow
                node={node}
                state={state}
                selected={node.id === selectedNodeId}
                expanded={node.id === openId}
                waiting={waiting.get(node.id) ?? 0}
                onPress={() => toggle(node.id, state !== 'pending' && state !== 'revoked')}
              />
            </Glide>
          )
        })}
      </ScrollView>
    </View>
  )
}

function WaitingBanner({ text }: { text: string }) {
  const theme = useTheme()
  return (
    <Press
      onPress={() => router.push('/zavivedod')}
      style={({ pressed }) => [
        styles.banner,
        {
          backgroundColor: alpha(theme.accent, pressed ? 0.22 : 0.14),
          borderColor: alpha(theme.accent, 0.45),
        },
      ]}
    >
      <Icon name="bell" size={17} color={theme.accentText} />
      <Text style={[styles.bannerText, { color: theme.accentText, fontFamily: theme.type.weight.medium }]}>
        {text}
      </Text>
      <Icon name="chevron" size={14} color={theme.accentText} />
    </Press>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  body: { paddingHorizontal: 16, paddingTop: 14, gap: 10 },
  note: { paddingVertical: 10, paddingHorizontal: 2, fontSize: 13.5 },
  empty: {
    alignItems: 'center',
    gap: 12,
    paddingVertical: 26,
    paddingHorizontal: 22,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: 18,
  },
  emptyText: { fontSize: 14, lineHeight: 21, textAlign: 'center' },
  banner: {
    minHeight: 48,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  bannerText: { flex: 1, fontSize: 14 },
})
