/*
 * Draws one list for the selected machine, a row per workspace, and leaves it to the row to show
 * that workspace's shells. The selection comes from the node hook; `SessionsPult` passes the node
 * down, and the rows hand a shell back up with its machine and workspace when it is to be shared
 * or closed. The sheets for both are drawn beside the list, from state held in `SessionsPult`, so
 * they do not depend on the row that opened them staying mounted. Joining and opening go straight
 * to the router instead.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useAgo } from '../agents/useAgo'
import { Button } from '../controls/Button'
import { GroupName } from '../controls/cards/cardParts'
import { ListItem } from '../controls/cards/ListItem'
import { links } from '../controls/frame/links'
import { Screen } from '../controls/frame/Screen'
import { EmptyState, Loaded, Loading } from '../controls/Loaded'
import { ConfirmSheet } from '../controls/sheets/ConfirmSheet'
import { Hint } from '../controls/Txt'
import { useNodes, useWakeNode } from '../data/portQueries'
import { queryClient } from '../data/queryClient'
import { qk, qkPult } from '../data/queryKeys'
import { standingFailure, steady } from '../data/standingFailure'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useCloseShell, useWorkspaces } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { MachineButton, MachinePicker } from './MachinePicker'
import { CreateShareSheet } from './shares/CreateShareSheet'
import { SharedSection } from './shares/SharedSection'
import { useSessionShares } from './shares/shareQueries'
import { sharesOfShell, visibleShares } from './shares/shares'
import { shellLine } from './shortSid'
import { type PlacedShell, WorkspaceShells } from './WorkspaceShells'

export const RunsScreen = () => <SessionsPult />

/** The live shells of the selected machine: to join, to share, to close, and to open another. */
export function SessionsPult() {
  const t = useT()
  const { node, nodes, select } = useAutoSelectNode()
  const listing = useNodes()
  // Waits for a list that was really read: while it loads or after it failed, a missing node does
  // not yet mean that there is no machine.
  const hasNone = !node && listing.isSuccess
  const [isPicking, setIsPicking] = useState(false)
  // Holds the whole placed shell and not just its id, so the question can still name the shell if
  // the list is read again meanwhile. Null means that the sheet is shut.
  const [closing, setClosing] = useState<PlacedShell | null>(null)
  const [sharing, setSharing] = useState<PlacedShell | null>(null)

  return (
    <Screen
      kind="tab"
      title={t('sess.title')}
      subtitle={hasNone ? t('sess.noMachine') : null}
      trailing={node && <MachineButton node={node} onPress={() => setIsPicking(true)} />}
    >
      {node ? (
        <Shells node={node} onShare={setSharing} onClose={setClosing} />
      ) : (
        <Loaded
          query={steady(qk.nodes, listing)}
          empty={
            <EmptyState text={t('sess.noMachine')}>
              <Button variant="ghost" label={t('home.pcA11y')} onPress={() => router.push('/machine')} />
            </EmptyState>
          }
        />
      )}
      {isPicking && (
        <MachinePicker
          nodes={nodes}
          selectedId={node?.id}
          onPick={select}
          onClose={() => setIsPicking(false)}
        />
      )}
      {node && sharing && <CreateShareSheet {...sharing} onClose={() => setSharing(null)} />}
      {closing && <CloseQuestion placed={closing} onClose={() => setClosing(null)} />}
    </Screen>
  )
}

/**
 * Both callbacks get the shell together with the ids of its machine and workspace, since a `sid`
 * alone does not tell the parent where to send a request.
 */
interface ShellsProps {
  node: NodeRecord
  onShare: (placed: PlacedShell) => void
  onClose: (placed: PlacedShell) => void
}

function Shells({ node, onShare, onClose }: ShellsProps) {
  const t = useT()
  const ago = useAgo()
  const { id, online } = node
  const workspaces = useWorkspaces(id)
  // While this holds, the list gets no rows even if older workspaces are still in the cache. That
  // is what brings up the `empty` slot with the machine's notice, and it also takes away the group
  // name and the footer.
  const isSilent = standingFailure(qkPult.workspaces(id), workspaces) !== null
  const shares = visibleShares(useSessionShares(true).data ?? [])

  // A machine that goes off the air, or comes back, is asked again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of `online` is the occasion
  useEffect(() => () => void queryClient.invalidateQueries({ queryKey: qkPult.workspaces(id) }), [id, online])

  // Without a shell this opens a new one: no `sid` and no `attached` reach the link, as in
  // `/term?node=a&ws=ws-1&cmd=shell`. With one, `attached=1` is what makes the terminal ask before
  // it joins, so it must be passed only for a shell that is in use.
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
      data={isSilent ? [] : workspaces.data}
      keyOf={(workspace) => workspace.id}
      row={(workspace) => (
        <WorkspaceShells
          node={id}
          workspace={workspace}
          ago={ago}
          sharedCount={(sid) => sharesOfShell(shares, id, workspace.id, sid).length}
          onOpen={(shell) => openTerminal(workspace.id, shell)}
          onShare={(shell) => onShare({ node: id, workspace: workspace.id, shell })}
          onClose={(shell) => onClose({ node: id, workspace: workspace.id, shell })}
        />
      )}
      header={
        <>
          <Button icon="plus" label={t('sess.newLoop')} onPress={() => router.push('/loop')} />
          <SharedSection shares={shares} />
          {!isSilent && <GroupName>{t('sess.shells')}</GroupName>}
        </>
      }
      empty={
        isSilent ? (
          // "Sent" must not stay for another machine, or for this one when it falls asleep again.
          <SilentMachine key={`${id} ${online}`} node={node} onRetry={() => void workspaces.refetch()} />
        ) : workspaces.isPending ? (
          <Loading />
        ) : (
          <Hint align="center">{t('sess.shellsEmpty')}</Hint>
        )
      }
      footer={
        !isSilent && (
          <ListItem
            title={t('task.title')}
            subtitle={t('task.shellsMoved')}
            leading="code"
            onPress={() => router.push('/tasks')}
          />
        )
      }
    />
  )
}

/**
 * Whether a packet was sent is known only to this component's own mutation, so a remount offers
 * waking afresh. The button shows for an offline machine that can be woken, is disabled while the
 * request runs, and gives way to the hint on success. After a failure neither `isPending` nor
 * `isSuccess` holds, so it can be pressed again. Retrying stays possible throughout.
 */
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
  // The sheet closes at once and does not wait for the answer. `onClose` unmounts this component,
  // so a callback given to `mutate` here would not run; what must follow the closing belongs in
  // the `useCloseShell` hook.
  const confirm = () => {
    closeShell.mutate({ wsId: workspace, sid: shell.sid })
    onClose()
  }
  return (
    <ConfirmSheet
      title={t('sess.close')}
      text={t('sess.closeConfirm')}
      detail={shellLine(workspace, shell)}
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
