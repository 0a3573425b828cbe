import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { router } from 'expo-router'
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Caption } from '../controls/cards/cardParts'
import { ListItem } from '../controls/cards/ListItem'
import { alpha } from '../controls/colour'
import { FixedText } from '../controls/FixedText'
import { AppBar } from '../controls/frame/AppBar'
import { useFabClearPad } from '../controls/frame/bottomChrome'
import { WebStatusBar } from '../controls/frame/StatusBar'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Scrim } from '../controls/sheets/Scrim'
import { Sheet } from '../controls/sheets/Sheet'
import { useWakeNode } from '../data/portQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useCloseShell, useWorkspaces } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { presenceKey } from '../machines/machineState'
import { useTheme } from '../theme/useTheme'
import { type PlacedShell, SHORT_SID, WorkspaceShells } from './WorkspaceShells'

/** The live shells of the selected machine: to join, to close, and to open another. */
export function RunsScreen() {
  const theme = useTheme()
  const t = useT()
  const { node, nodes, select } = useAutoSelectNode()
  const [isPicking, setIsPicking] = useState(false)
  const [closing, setClosing] = useState<PlacedShell | null>(null)
  const paddingBottom = useFabClearPad('tab', 40)

  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <WebStatusBar />
      <AppBar
        title={t('sess.title')}
        subtitle={node ? null : t('sess.noMachine')}
        safeTop={false}
        trailing={node && <MachineButton node={node} onPress={() => setIsPicking(true)} />}
      />
      <ScrollView contentContainerStyle={[styles.body, { paddingBottom }]}>
        {node ? (
          // A machine that comes back on the air is asked again.
          <Shells key={`${node.id} ${node.online}`} node={node} onClose={setClosing} />
        ) : (
          <>
            <Hint text={t('sess.noMachine')} />
            <Button
              variant="ghost"
              label={t('home.pcA11y')}
              onPress={() => router.push('/machine')}
              style={styles.centred}
            />
          </>
        )}
      </ScrollView>
      {isPicking && (
        <MachinePicker
          nodes={nodes}
          selectedId={node?.id}
          onPick={select}
          onClose={() => setIsPicking(false)}
        />
      )}
      {node && closing && <CloseQuestion node={node.id} placed={closing} onClose={() => setClosing(null)} />}
    </View>
  )
}

function Shells({ node, onClose }: { node: NodeRecord; onClose: (placed: PlacedShell) => void }) {
  const t = useT()
  const workspaces = useWorkspaces(node.id)
  if (workspaces.isError) return <SilentMachine node={node} onRetry={() => void workspaces.refetch()} />

  const openTerminal = (workspace: string, shell?: LiveShell) =>
    router.push({
      pathname: '/term',
      params: {
        node: node.id,
        ws: workspace,
        cmd: shell?.cmd ?? 'shell',
        ...(shell && { sid: shell.sid }),
        ...(shell?.attached && { attached: '1' }),
      },
    })
  return (
    <>
      <Caption>{t('sess.shells')}</Caption>
      {workspaces.data?.length ? (
        workspaces.data.map((workspace) => (
          <WorkspaceShells
            key={workspace.id}
            node={node.id}
            workspace={workspace}
            onOpen={(shell) => openTerminal(workspace.id, shell)}
            onClose={(shell) => onClose({ workspace: workspace.id, shell })}
          />
        ))
      ) : (
        <Hint text={t('sess.shellsEmpty')} />
      )}
    </>
  )
}

function SilentMachine({ node, onRetry }: { node: NodeRecord; onRetry: () => void }) {
  const theme = useTheme()
  const t = useT()
  const wake = useWakeNode()
  return (
    <View style={[styles.silent, { backgroundColor: theme.surface, borderColor: theme.border }]}>
      <View style={[styles.badge, { backgroundColor: alpha(theme.warn, 0.16) }]}>
        <Icon name="integ" size={20} color={theme.warn} />
      </View>
      <FixedText style={[styles.silentTitle, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}>
        {t('sess.machineSilent')}
      </FixedText>
      <Hint text={t('sess.machineSilentWhy')} />
      <View style={styles.actions}>
        {!node.online && node.canWake && !wake.isSuccess && (
          <Button
            variant="ghost"
            icon="play"
            label={t(wake.isPending ? 'conn.waking' : 'conn.wake')}
            disabled={wake.isPending}
            onPress={() => wake.mutate(node.id)}
          />
        )}
        {wake.isSuccess && <Hint text={t('conn.wakeSent')} />}
        <Button variant="ghost" label={t('sess.retry')} onPress={onRetry} />
      </View>
    </View>
  )
}

function Hint({ text }: { text: string }) {
  const theme = useTheme()
  return (
    <FixedText style={[styles.hint, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
      {text}
    </FixedText>
  )
}

function PresenceDot({ online }: { online: boolean }) {
  const theme = useTheme()
  return <View style={[styles.dot, { backgroundColor: online ? theme.pos : theme.ink3 }]} />
}

function MachineButton({ node, onPress }: { node: NodeRecord; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <Press
      aria-label={t('sess.pickMachine')}
      hitSlop={6}
      onPress={onPress}
      style={(state) => [
        styles.machine,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <PresenceDot online={node.online} />
      <FixedText
        numberOfLines={1}
        style={[styles.machineName, { color: theme.ink1, fontFamily: theme.type.family.mono }]}
      >
        {node.name || node.id || '—'}
      </FixedText>
      <Icon name="chevron" size={11} color={theme.ink3} />
    </Press>
  )
}

interface MachinePickerProps {
  nodes: readonly NodeRecord[]
  selectedId?: string
  onPick: (id: string) => void
  onClose: () => void
}

function MachinePicker({ nodes, selectedId, onPick, onClose }: MachinePickerProps) {
  const theme = useTheme()
  const t = useT()
  const pick = (id: string) => {
    onPick(id)
    onClose()
  }
  return (
    <Scrim onPress={onClose}>
      <Sheet title={t('sess.pickMachine')} onClose={onClose}>
        <ScrollView contentContainerStyle={styles.machines}>
          {nodes.map((node) => (
            <ListItem
              key={node.id}
              title={node.name || node.id}
              subtitle={[node.os, node.arch, t(presenceKey(node))].filter(Boolean).join(' · ')}
              leading={<PresenceDot online={node.online} />}
              trailing={node.id === selectedId && <Icon name="check" size={16} color={theme.accentText} />}
              onPress={() => pick(node.id)}
            />
          ))}
        </ScrollView>
      </Sheet>
    </Scrim>
  )
}

interface CloseQuestionProps {
  node: string
  placed: PlacedShell
  onClose: () => void
}

function CloseQuestion({ node, placed: { workspace, shell }, onClose }: CloseQuestionProps) {
  const theme = useTheme()
  const t = useT()
  const closeShell = useCloseShell(node)
  const confirm = () => {
    closeShell.mutate({ wsId: workspace, sid: shell.sid })
    onClose()
  }
  return (
    <Scrim onPress={onClose}>
      <Sheet title={t('sess.close')} onClose={onClose}>
        <FixedText style={[styles.question, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
          {t('sess.closeConfirm')}
        </FixedText>
        <FixedText style={[styles.closing, { color: theme.ink3, fontFamily: theme.type.family.mono }]}>
          {[workspace, shell.cmd, shell.sid.slice(0, SHORT_SID)].join(' · ')}
        </FixedText>
        <View style={styles.answers}>
          <Button variant="ghost" label={t('sess.cancel')} onPress={onClose} />
          <Button variant="primary" tone="neg" label={t('sess.close')} onPress={confirm} />
        </View>
      </Sheet>
    </Scrim>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  body: { paddingHorizontal: 16, paddingTop: 4, gap: 12 },
  centred: { alignSelf: 'center' },
  hint: { fontSize: 13.5, lineHeight: 20, textAlign: 'center' },
  silent: { alignItems: 'center', gap: 10, padding: 20, borderWidth: 1, borderRadius: 18 },
  silentTitle: { fontSize: 15.5 },
  badge: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center' },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  machine: {
    height: 32,
    paddingHorizontal: 11,
    borderWidth: 1,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
  },
  machineName: { maxWidth: 110, fontSize: 11 },
  machines: { gap: 8 },
  question: { fontSize: 14, lineHeight: 21 },
  closing: { fontSize: 12, marginTop: 10 },
  answers: { flexDirection: 'row', justifyContent: 'flex-end', gap: 10, marginTop: 20 },
})
