import { useLocalSearchParams } from 'expo-router'
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { Caption, Hint, Loading, Note } from '../controls/cards/cardParts'
import { AppBar } from '../controls/frame/AppBar'
import { useFabClearPad, useModalBottomPad } from '../controls/frame/bottomChrome'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { useNodes, usePairNode } from '../data/portQueries'
import { useT } from '../languages/useT'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { ConnectSection } from './ConnectSection'
import { describeError } from './describeError'
import { NodeCard } from './NodeCard'

const GAP = 12

/** "My computer": connects one, and shows what each can do. The route may name the machine to open with. */
export function MachineScreen() {
  const theme = useTheme()
  const t = useT()
  const { isSignedIn, email } = useSession()
  const { node: named } = useLocalSearchParams<{ node?: string }>()
  const [openId, setOpenId] = useState(named ?? null)
  const nodes = useNodes()
  const pair = usePairNode()
  const scroll = useRef<ScrollView>(null)
  const isFound = useRef(false)
  const { height } = useWindowDimensions()
  const modal = useModalBottomPad(24)
  const paddingBottom = useFabClearPad('screen', modal.content)

  /** In a long list the named machine may lie out of sight. */
  const findNamed = (top: number) => {
    if (!isFound.current && top > height / 2) scroll.current?.scrollTo({ y: top - GAP, animated: false })
    isFound.current = true
  }

  const machines = nodes.data ?? []
  const isEmpty = !nodes.isPending && !machines.length
  const owner = isSignedIn ? email : null
  const account = owner && `${t('conn.account')} ${owner}`
  const emptyAccount = owner && t('conn.emptyAccount.pre') + owner + t('conn.emptyAccount.post')
  const connect = <ConnectSection pair={pair} />

  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar
        title={t('conn.title')}
        subtitle={t(isSignedIn ? 'conn.viaRelay' : 'conn.offlineDemo')}
        onBack={() => leaveScreen('/machines')}
      />
      <ScrollView ref={scroll} contentContainerStyle={[styles.body, { paddingBottom }]}>
        {!isSignedIn && <Note tone="warn">{t('conn.demoNote')}</Note>}
        {isEmpty && connect}
        <View style={styles.head}>
          <Caption>{t('conn.machines')}</Caption>
          {account && <Hint>{account}</Hint>}
        </View>
        {nodes.isPending ? (
          <Loading />
        ) : machines.length ? (
          machines.map((node) => (
            <View
              key={node.id}
              onLayout={node.id === named ? ({ nativeEvent }) => findNamed(nativeEvent.layout.y) : undefined}
            >
              <NodeCard
                node={node}
                expanded={node.id === openId}
                onToggle={() => setOpenId(node.id === openId ? null : node.id)}
              />
            </View>
          ))
        ) : nodes.isError ? (
          <Note tone="neg">{describeError(nodes.error, t)}</Note>
        ) : (
          <Note>{[t('conn.emptyNote'), emptyAccount].join(' ').trim()}</Note>
        )}
        {!isEmpty && connect}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  body: { paddingHorizontal: 16, paddingTop: 4, gap: GAP },
  head: { gap: 3, paddingTop: 4 },
})
