/*
 * Draws one machine as a card whose contents follow from two facts: whether it is approved and
 * whether it is online. An offline one can be left a task and, if it is able, be woken; an
 * approved online one gets its doors; one without approval gets the button to allow it. The agents
 * are worked out once here and used both for the tags and for the details, which unfold when the
 * card is open. Whether it is open is decided by the parent, through expanded and onToggle.
 */
import type { AgentCliState, NodeRecord } from '@corvane/core/machines/nodes'
import { Pressable, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { CardHeader } from '../../controls/cards/CardHeader'
import { Card, Note, QuietButton, Tag } from '../../controls/cards/cardParts'
import { Unfold } from '../../controls/motion/Unfold'
import { isStrayTap } from '../../controls/strayTap'
import { Hint } from '../../controls/Txt'
import { useClock } from '../../controls/useClock'
import { useApproveNode, useNodeHealth } from '../../data/portQueries'
import { isApprovedNode } from '../../data/preferredNode'
import { type Translate, useT } from '../../languages/useT'
import { isElsewhere } from '../devicesModel'
import { useWake } from '../useWake'
import { describeError } from './describeError'
import { LeaveTask } from './LeaveTask'
import { orderAgents } from './machineAgents'
import { NodeDetail } from './NodeDetail'
import { OpenDoors } from './OpenDoors'
import { PresenceTag } from './PresenceTag'

interface NodeCardProps {
  node: NodeRecord
  /** The space that is looked at; null for the personal one. */
  here: string | null
  expanded: boolean
  onToggle: () => void
}

/** For fingers only: keyboards and screen readers use the card's head. */
const TOUCH_ONLY = { accessible: false, tabIndex: -1 } as const

/** How long ago a machine was last there. */
export function seenAgo(lastSeen: number, t: Translate, now: number): string {
  // Each step rounds the one before it. 90 s is 1.5 minutes and becomes 2; 59.5 minutes becomes 60
  // and so reads as 1 hour; 23.5 hours becomes 24 and so reads as 1 day. A clock that lags behind
  // lastSeen gives a negative number, which falls under just now.
  const minutes = Math.round((now - lastSeen) / 60_000)
  if (minutes < 1) return t('conn.ago.justNow')
  if (minutes < 60) return `${minutes} ${t('conn.ago.min')}`
  const hours = Math.round(minutes / 60)
  if (hours < 24) return `${hours} ${t('conn.ago.h')}`
  return `${Math.round(hours / 24)} ${t('conn.ago.d')}`
}

/** One machine of "My computer": how it is, what it has, and what fits its state. */
export function NodeCard({ node, here, expanded, onToggle }: NodeCardProps) {
  const t = useT()
  // Minutes are the finest step seenAgo tells apart, so a finer clock would change nothing on the
  // card.
  const now = useClock(60_000)
  const approve = useApproveNode()
  // A closed card passes null in place of its id, so health is asked by id only for the open one.
  const health = useNodeHealth(expanded ? node.id : null)
  const { id, os, arch, lastSeen, online, space } = node
  // A revoked machine counts as not approved, so it too gets the button to allow it, but without
  // the hint meant for a newcomer.
  const approved = isApprovedNode(node)
  // A fresh health answer replaces the providers from the listing. Until there is one, or when it
  // fails, the listing's are used, and with neither the card says that there are no agents.
  const agents = orderAgents(health.data?.agents ?? node.providers ?? {})
  // A missing part leaves no stray separator: with only os 'linux' the text is 'linux'.
  const platform = [os, arch].filter(Boolean).join(' · ') || t('conn.unknownPlatform')

  return (
    <Pressable {...TOUCH_ONLY} onPress={(event) => !isStrayTap(event, id) && onToggle()}>
      <Card accent={expanded} name={node.name || id}>
        <CardHeader
          icon="grid"
          name={node.name || id}
          meta={lastSeen ? `${platform} · ${t('conn.seen')} ${seenAgo(lastSeen, t, now)}` : platform}
          expanded={expanded}
          onPress={onToggle}
        >
          {isElsewhere(node, here) && <Tag tone="neutral" label={space?.name || t('conn.herePersonal')} />}
          <PresenceTag node={node} />
        </CardHeader>
        {!online && node.canWake && <Wake node={node} />}
        {!online && (
          // A click into the field must not reach the card.
          <Pressable {...TOUCH_ONLY}>
            <LeaveTask id={id} />
          </Pressable>
        )}
        {approved && online && <OpenDoors node={node} />}
        {!approved && (
          <>
            {node.status !== 'revoked' && <Hint>{t('conn.allowHint')}</Hint>}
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
          <NodeDetail id={id} health={health} agents={agents} />
        </Unfold>
      </Card>
    </Pressable>
  )
}

/**
 * Signed in is tested before installed, so an agent that is installed but not signed in gets
 * 'warn'. agentSign goes through the same order and has to stay in step, or colour and sign would
 * disagree.
 */
const agentTone = ({ installed, authenticated }: AgentCliState) =>
  authenticated ? 'pos' : installed ? 'warn' : 'neutral'

const agentSign = ({ installed, authenticated }: AgentCliState) =>
  authenticated ? '✓' : installed ? '·' : '—'

/**
 * A component of its own, so that useWake runs only for offline machines that can be woken. The
 * outcome tells a machine that was already online from one that was sent a wake.
 */
function Wake({ node }: Pick<NodeCardProps, 'node'>) {
  const t = useT()
  const { wake, isPending, outcome, error } = useWake(node)
  return (
    <>
      <QuietButton
        icon="play"
        label={t(isPending ? 'conn.waking' : 'conn.wake')}
        disabled={isPending}
        onPress={wake}
      />
      {outcome && (
        <Note tone="pos">{t(outcome === 'already_online' ? 'conn.wakeAlreadyOnline' : 'conn.wakeSent')}</Note>
      )}
      {error && <Note tone="warn">{describeError(error, t)}</Note>}
    </>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
