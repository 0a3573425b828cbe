/*
 * Draws one machine as a foldable card with the actions that fit its state: allowing it, waking it
 * and forgetting it. The parent owns the fold and hears of presses through onToggle. The agents
 * are ordered once per render and drawn twice, as short tags that stay in view and as descriptions
 * inside the fold. Waking is a component of its own, so its mutation state lives only as long as
 * its button is offered.
 */
import type { AgentCliState, NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { CardHeader } from '../controls/cards/CardHeader'
import { Card, Note, QuietButton, Tag } from '../controls/cards/cardParts'
import { Hint } from '../controls/Txt'
import { Unfold } from '../controls/Unfold'
import { useApproveNode, useForgetNode, useWakeNode } from '../data/portQueries'
import { isApprovedNode } from '../data/preferredNode'
import { type Translate, useT } from '../languages/useT'
import { describeError } from './describeError'
import { isElsewhere } from './devicesModel'
import { describeAgent, orderAgents } from './machineAgents'
import { presenceKey } from './machineState'

interface NodeCardProps {
  /**
   * Approval, presence, space and agents are all read from this record, so the card changes when a
   * new record is passed in.
   */
  node: NodeRecord
  /** The space that is looked at; null for the personal one. */
  here: string | null
  expanded: boolean
  onToggle: () => void
}

/** How long ago a machine was last there. */
export function seenAgo(lastSeen: number, t: Translate, now = Date.now()): string {
  // Rounds to the nearest minute: 29 seconds give 0 and read as just now, 90 seconds give 2. A
  // time in the future gives a negative number and reads as just now too.
  const minutes = Math.round((now - lastSeen) / 60_000)
  if (minutes < 1) return t('conn.ago.justNow')
  if (minutes < 60) return `${minutes} ${t('conn.ago.min')}`
  // Hours are rounded from minutes that are already rounded, and days from those hours. So 90
  // minutes read as 2 hours, and 1410 minutes become 23.5, then 24 hours, which falls through to 1
  // day.
  const hours = Math.round(minutes / 60)
  if (hours < 24) return `${hours} ${t('conn.ago.h')}`
  return `${Math.round(hours / 24)} ${t('conn.ago.d')}`
}

/** One machine of "My computer": how it is, what it has, and what fits its state. */
export function NodeCard({ node, here, expanded, onToggle }: NodeCardProps) {
  const t = useT()
  const approve = useApproveNode()
  const forget = useForgetNode()
  // Without a lastSeen, or with 0, the meta line holds the platform alone. An empty name is
  // replaced by the id.
  const { id, os, arch, lastSeen, online, space } = node
  // Approval outranks presence: a machine that is not approved carries the pending tag and the
  // allow button, whatever online says.
  const approved = isApprovedNode(node)
  // A record without providers is treated like one with none, which leads to the hint that there
  // are no agents.
  const agents = orderAgents(node.providers ?? {})
  // Missing parts are dropped before joining, so an os without an arch shows no stray separator.
  // With both missing the joined text is empty and the unknown label takes over.
  const platform = [os, arch].filter(Boolean).join(' · ') || t('conn.unknownPlatform')

  return (
    <Card accent={expanded} name={node.name || id}>
      <CardHeader
        icon="grid"
        name={node.name || id}
        meta={lastSeen ? `${platform} · ${t('conn.seen')} ${seenAgo(lastSeen, t)}` : platform}
        expanded={expanded}
        onPress={onToggle}
      >
        {isElsewhere(node, here) && <Tag tone="neutral" label={space?.name || t('conn.herePersonal')} />}
        {approved ? (
          <Tag tone={online ? 'pos' : 'neutral'} label={t(presenceKey(node))} />
        ) : (
          <Tag tone="warn" label={t('conn.pending')} />
        )}
      </CardHeader>
      {!online && node.canWake && <Wake id={id} />}
      {!approved && (
        <>
          <Hint>{t('conn.allowHint')}</Hint>
          <Button
            icon="check"
            label={t(approve.isPending ? 'conn.allowing' : 'conn.allow')}
            disabled={approve.isPending}
            onPress={() => approve.mutate(id)}
          />
          {approve.isError && <Note tone="warn">{describeError(approve.error, t)}</Note>}
        </>
      )}
      {agents.length ? (
        <View style={styles.tags}>
          {agents.map(([name, agent]) => (
            <Tag key={name} tone={agentTone(agent)} label={`${name} ${agentSign(agent)}`} />
          ))}
        </View>
      ) : (
        <Hint>{t('conn.noAgents')}</Hint>
      )}
      <Unfold open={expanded}>
        <View style={styles.detail}>
          {agents.map(([name, agent]) => (
            <View key={name}>
              <Hint font="medium" color="ink">
                {name}
              </Hint>
              <Hint>{describeAgent(agent, t)}</Hint>
            </View>
          ))}
          <QuietButton
            icon="x"
            label={t(forget.isPending ? 'conn.forgetting' : 'conn.forget')}
            disabled={forget.isPending}
            onPress={() => forget.mutate(id)}
          />
        </View>
      </Unfold>
    </Card>
  )
}

/**
 * Being authenticated is tested first and settles the tone even if installed is false; installed
 * alone gives a warning.
 */
const agentTone = ({ installed, authenticated }: AgentCliState) =>
  authenticated ? 'pos' : installed ? 'warn' : 'neutral'

/**
 * Follows the same order of tests as agentTone, so sign and colour agree: ✓ with pos, · with warn,
 * — with neutral.
 */
const agentSign = ({ installed, authenticated }: AgentCliState) =>
  authenticated ? '✓' : installed ? '·' : '—'

/**
 * Shown only for a machine that is offline and can be woken. Once the record says online, the card
 * drops this component and its note goes with it.
 */
function Wake({ id }: { id: string }) {
  const t = useT()
  // The data is undefined until a call succeeds. A machine that was online already also counts as
  // a success and gets its own text; any other status reads as a wake that was sent.
  const wake = useWakeNode()
  return (
    <>
      <QuietButton
        icon="play"
        label={t(wake.isPending ? 'conn.waking' : 'conn.wake')}
        disabled={wake.isPending}
        onPress={() => wake.mutate(id)}
      />
      {wake.data && (
        <Note tone="pos">
          {t(wake.data.status === 'already_online' ? 'conn.wakeAlreadyOnline' : 'conn.wakeSent')}
        </Note>
      )}
      {wake.isError && <Note tone="warn">{describeError(wake.error, t)}</Note>}
    </>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  detail: { gap: 10, paddingTop: 2 },
})
