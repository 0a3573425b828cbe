import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { Button } from '../controls/Button'
import { GroupName } from '../controls/cards/cardParts'
import { links } from '../controls/frame/links'
import { Screen } from '../controls/frame/Screen'
import { EmptyState } from '../controls/Loaded'
import { ConfirmSheet } from '../controls/sheets/ConfirmSheet'
import { Hint } from '../controls/Txt'
import { useWakeNode } from '../data/portQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useCloseShell, useWorkspaces } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { MachineButton, MachinePicker } from './MachinePicker'
import { type PlacedShell, SHORT_SID, WorkspaceShells } from './WorkspaceShells'

/** The live shells of the selected machine: to join, to close, and to open another. */
export function RunsScreen() {
  const t = useT()
  const { node, nodes, select } = useAutoSelectNode()
  const [isPicking, setIsPicking] = useState(false)
  const [closing, setClosing] = useState<PlacedShell | null>(null)

  return (
    <Screen
      kind="tab"
      title={t('sess.title')}
      subtitle={node ? null : t('sess.noMachine')}
      trailing={node && <MachineButton node={node} onPress={() => setIsPicking(true)} />}
    >
      {node ? (
        // A machine that comes back on the air is asked again.
        <Shells key={`${node.id} ${node.online}`} node={node} onClose={setClosing} />
      ) : (
        <EmptyState text={t('sess.noMachine')}>
          <Button variant="ghost" label={t('home.pcA11y')} onPress={() => router.push('/machine')} />
        </EmptyState>
      )}
      {isPicking && (
        <MachinePicker
          nodes={nodes}
          selectedId={node?.id}
          onPick={select}
          onClose={() => setIsPicking(false)}
        />
      )}
      {closing && <CloseQuestion placed={closing} onClose={() => setClosing(null)} />}
    </Screen>
  )
}

function Shells({ node, onClose }: { node: NodeRecord; onClose: (placed: PlacedShell) => void }) {
  const t = useT()
  const workspaces = useWorkspaces(node.id)
  if (workspaces.isError) {
    return (
      <Screen.Scroll top={4} bottom={40}>
        <SilentMachine node={node} onRetry={() => void workspaces.refetch()} />
      </Screen.Scroll>
    )
  }

  const openTerminal = (ws: string, shell?: LiveShell) =>
    router.push(
      links.term({
        node: node.id,
        ws,
        cmd: shell?.cmd ?? 'shell',
        sid: shell?.sid,
        attached: shell?.attached ? 1 : null,
      }),
    )
  return (
    <Screen.List
      gap={12}
      top={4}
      bottom={40}
      data={workspaces.data}
      keyOf={({ id }) => id}
      row={(workspace) => (
        <WorkspaceShells
          node={node.id}
          workspace={workspace}
          onOpen={(shell) => openTerminal(workspace.id, shell)}
          onClose={(shell) => onClose({ node: node.id, workspace: workspace.id, shell })}
        />
      )}
      header={<GroupName>{t('sess.shells')}</GroupName>}
      empty={<Hint align="center">{t('sess.shellsEmpty')}</Hint>}
    />
  )
}

function SilentMachine({ node, onRetry }: { node: NodeRecord; onRetry: () => void }) {
  const theme = useTheme()
  const t = useT()
  const wake = useWakeNode()
  return (
    <EmptyState
      icon="integ"
      tone="warn"
      title={t('sess.machineSilent')}
      text={t('sess.machineSilentWhy')}
      style={[styles.silent, { backgroundColor: theme.surface, borderColor: theme.border }]}
    >
      {!node.online && node.canWake && !wake.isSuccess && (
        <Button
          variant="ghost"
          icon="play"
          label={t(wake.isPending ? 'conn.waking' : 'conn.wake')}
          disabled={wake.isPending}
          onPress={() => wake.mutate(node.id)}
        />
      )}
      {wake.isSuccess && (
        <Hint align="center" style={styles.sent}>
          {t('conn.wakeSent')}
        </Hint>
      )}
      <Button variant="ghost" label={t('sess.retry')} onPress={onRetry} />
    </EmptyState>
  )
}

function CloseQuestion({ placed, onClose }: { placed: PlacedShell; onClose: () => void }) {
  const t = useT()
  const { node, workspace, shell } = placed
  const closeShell = useCloseShell(node)
  const confirm = () => {
    closeShell.mutate({ wsId: workspace, sid: shell.sid })
    onClose()
  }
  return (
    <ConfirmSheet
      title={t('sess.close')}
      text={t('sess.closeConfirm')}
      detail={[workspace, shell.cmd, shell.sid.slice(0, SHORT_SID)].join(' · ')}
      tone="neg"
      confirmLabel={t('sess.close')}
      onConfirm={confirm}
      onClose={onClose}
    />
  )
}

const styles = StyleSheet.create({
  silent: { paddingVertical: 20, borderWidth: 1, borderRadius: 18 },
  sent: { width: '100%' },
})
