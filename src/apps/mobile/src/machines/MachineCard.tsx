/*
 * Draws one paired machine as a card whose head, tags, wake and approve parts stay in view, while
 * presence, queued tasks, revoke and forget sit in a part that unfolds. What the machine allows is
 * worked out by the devicesModel helpers, and the card draws only the parts they name. Approve,
 * revoke and forget are separate mutations that lock each other's buttons. Revoke and forget first
 * pass through a question held in the row's state.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { CardHeader } from '../controls/cards/CardHeader'
import { Confirm } from '../controls/cards/Confirm'
import { Card, Note, QuietButton, Tag } from '../controls/cards/cardParts'
import { useRowState } from '../controls/frame/scrolling/rowMemory'
import { Loaded } from '../controls/Loaded'
import { Unfold } from '../controls/motion/Unfold'
import { Hint } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import { useApproveNode, useForgetNode, useNodePresence, useRevokeNode } from '../data/portQueries'
import { useT } from '../languages/useT'
import { COPY } from './devicesCopy'
import {
  confirmText,
  errorText,
  isElsewhere,
  machineActions,
  machineStatus,
  machineZone,
  managedReason,
  presenceHistoryLine,
  presenceLine,
  statusLabel,
  whenText,
  zoneLabel,
} from './devicesModel'
import { nodePresence, presenceKey } from './machineState'
import { QueuedTasks } from './QueuedTasks'
import { useWake } from './useWake'

/**
 * Indexed by the result of machineStatus, so each status needs an entry here; "as const" keeps the
 * tones as literal values that Tag can check.
 */
const STATUS_TONES = { approved: 'pos', pending: 'warn', revoked: 'neg', unknown: 'neutral' } as const

interface MachineCardProps {
  machine: NodeRecord
  /** The space that is looked at; null for the personal one. */
  here: string | null
}

/** One paired machine: what it is, and what the person lets it do. */
export function MachineCard({ machine, here }: MachineCardProps) {
  const t = useT()
  // This state is kept by useRowState and not by useState, as the card is a row of a list.
  const [expanded, setExpanded] = useRowState('expanded', false)
  // One value holds the open question, so revoke and forget can never be asked at the same time;
  // choosing one replaces the other.
  const [asking, setAsking] = useRowState<'revoke' | 'forget' | null>('asking', null)
  const waking = useWake(machine)
  // Three mutations and not one, so that each failure can be shown beside the button that caused
  // it.
  const approve = useApproveNode()
  const revoke = useRevokeNode()
  const forget = useForgetNode()
  // Any of the three requests locks the approve, revoke and forget buttons. Waking is left out and
  // locks only its own button.
  const busy = approve.isPending || revoke.isPending || forget.isPending

  const now = useClock(60_000)
  const { id, os, arch, lastSeen, space } = machine
  // Decides whether wake, approve and revoke are offered. Forget has no such condition and is
  // there for each machine.
  const actions = machineActions(machine)
  const zone = machineZone(machine)
  const reason = managedReason(machine, here)
  // Missing parts are dropped before joining: "linux" with "arm64" gives "linux · arm64", "linux"
  // alone gives "linux", and neither gives the stand-by text.
  const platform = [os, arch].filter(Boolean).join(' · ') || COPY.noPlatform
  // Closes the question whether the request succeeds or fails. The rejection is swallowed here
  // only to keep it from going unhandled: the mutation still records it, and the note under the
  // button reads it from there. It needs the promise of mutateAsync, because mutate returns none.
  const closeAfter = (request: Promise<unknown>) =>
    void request.catch(() => {}).finally(() => setAsking(null))

  // An empty name falls back to the id, in the card's own name as well as in its head. A revoked
  // machine can reach the approve part too, where only the hint above the button differs.
  return (
    <Card name={machine.name || id}>
      <CardHeader
        icon="compute"
        name={machine.name || id}
        meta={lastSeen ? `${platform} · ${COPY.lastSeen(whenText(lastSeen, now))}` : platform}
        expanded={expanded}
        onPress={() => setExpanded(!expanded)}
      >
        <Tag tone={nodePresence(machine) === 'online' ? 'pos' : 'neutral'} label={t(presenceKey(machine))} />
      </CardHeader>
      <View style={styles.tags}>
        <Tag tone={STATUS_TONES[machineStatus(machine)]} label={statusLabel(machine)} />
        {zone.kind !== 'personal' && <Tag tone="warn" label={zoneLabel(zone)} />}
        {isElsewhere(machine, here) && <Tag tone="neutral" label={space?.name || COPY.personalSpace} />}
      </View>
      {reason && <Hint>{reason}</Hint>}

      {actions.wake && (
        <>
          <QuietButton
            icon="play"
            label={waking.isPending ? COPY.waking : COPY.wake}
            disabled={waking.isPending}
            onPress={waking.wake}
          />
          {waking.outcome && (
            <Note tone="pos">{waking.outcome === 'already_online' ? COPY.awake : COPY.wakeSent}</Note>
          )}
          {waking.error && <Note tone="warn">{errorText(waking.error)}</Note>}
        </>
      )}

      {actions.approve && (
        <>
          <Hint>{machineStatus(machine) === 'revoked' ? COPY.revokedHint : COPY.pendingHint}</Hint>
          <Button
            icon="check"
            label={approve.isPending ? COPY.approving : COPY.approve}
            disabled={busy}
            onPress={() => approve.mutate(id)}
          />
          {approve.isError && <Note tone="warn">{errorText(approve.error)}</Note>}
        </>
      )}

      <Unfold open={expanded}>
        <View style={styles.detail}>
          <Presence id={id} />
          <QueuedTasks id={id} />
          {actions.revoke &&
            (asking === 'revoke' ? (
              <Confirm
                question={confirmText('revoke', machine)}
                cancelLabel={COPY.keep}
                action={revoke.isPending ? COPY.revoking : COPY.revoke}
                busy={revoke.isPending}
                onConfirm={() => closeAfter(revoke.mutateAsync(id))}
                onCancel={() => setAsking(null)}
              />
            ) : (
              <QuietButton
                icon="stop"
                label={COPY.revoke}
                disabled={busy}
                onPress={() => setAsking('revoke')}
              />
            ))}
          {actions.revoke && revoke.isError && <Note tone="warn">{errorText(revoke.error)}</Note>}
          {asking === 'forget' ? (
            <Confirm
              question={confirmText('forget', machine)}
              cancelLabel={COPY.keep}
              action={forget.isPending ? COPY.forgetting : COPY.forget}
              busy={forget.isPending}
              onConfirm={() => closeAfter(forget.mutateAsync(id))}
              onCancel={() => setAsking(null)}
            />
          ) : (
            <QuietButton icon="x" label={COPY.forget} disabled={busy} onPress={() => setAsking('forget')} />
          )}
          {forget.isError && <Note tone="warn">{errorText(forget.error)}</Note>}
        </View>
      </Unfold>
    </Card>
  )
}

/**
 * A component of its own, so that its query and its clock belong to the unfolding part. While the
 * query has no history, Loaded decides what stands here; a failure becomes a quiet hint and leaves
 * the buttons below it usable.
 */
function Presence({ id }: { id: string }) {
  const presence = useNodePresence(id)
  // The presence line takes its own reading of the clock, apart from the one the card uses for its
  // last-seen text.
  const now = useClock(60_000)
  return (
    <Loaded query={presence} failed={(error) => <Hint>{COPY.noPresence(errorText(error))}</Hint>}>
      {(history) => (
        <View style={styles.presence}>
          <Hint font="medium" color="ink">
            {presenceLine(history, now)}
          </Hint>
          <Hint>{presenceHistoryLine(history)}</Hint>
        </View>
      )}
    </Loaded>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  detail: { gap: 10, paddingTop: 2 },
  presence: { gap: 2 },
})
