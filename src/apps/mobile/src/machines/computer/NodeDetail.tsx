/*
 * Draws the inside of an open card: the health answer, a row for each agent, the lanes, and the
 * button to forget the machine. Health and agents come from the card, so the details agree with
 * its tags, while the lanes are fetched here by id. Each source has its own waiting and failure
 * display, so one that fails does not hide what the others have given.
 */
import type { AgentCliState, NodeLanes } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { GroupName, Note, QuietButton, Tag } from '../../controls/cards/cardParts'
import { Loaded } from '../../controls/Loaded'
import { Spinner } from '../../controls/Spinner'
import { Caption, Hint } from '../../controls/Txt'
import { useForgetNode, type useNodeHealth, useNodeLanes } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { describeError } from './describeError'
import { describeAgent } from './machineAgents'

interface NodeDetailProps {
  id: string
  /**
   * The card's own query result and not a second one, so waiting, error and data belong to the
   * same request as the agents beside it.
   */
  health: ReturnType<typeof useNodeHealth>
  /**
   * Already in display order; the rows are drawn as they come.
   */
  agents: [string, AgentCliState][]
}

/** The details in an open card, as the machine itself gives them. */
export function NodeDetail({ id, health, agents }: NodeDetailProps) {
  const t = useT()
  const theme = useTheme()
  const lanes = useNodeLanes(id)
  const forget = useForgetNode()
  const spinner = <Spinner size={18} color={theme.ink3} />
  // Shared by health, lanes and forgetting, so that the three failures look alike.
  const failed = (error: Error) => <Note tone="warn">{describeError(error, t)}</Note>
  // A value that was not reported reads as no, just like false.
  const yesNo = (isSo: boolean | undefined) => t(isSo ? 'conn.yes' : 'conn.no')
  // The agents do not depend on health having succeeded: after an error the note stands above the
  // rows taken from the listing.
  return (
    <View style={[styles.detail, { borderTopColor: theme.hairline }]}>
      {health.isLoading && spinner}
      {health.error && failed(health.error)}
      {agents.map(([name, agent]) => (
        <AgentRow key={name} name={name} agent={agent} />
      ))}
      {health.data && (
        <Hint>
          {`${t('conn.freshPoll.pre')}${yesNo(health.data.workspaces)}${t('conn.freshPoll.mid')}${yesNo(health.data.companion)}.`}
        </Hint>
      )}
      <GroupName>{t('conn.lanes')}</GroupName>
      <Loaded query={lanes} loading={spinner} failed={failed}>
        {(table) => <Lanes table={table} />}
      </Loaded>
      <QuietButton
        icon="x"
        label={t(forget.isPending ? 'conn.forgetting' : 'conn.forget')}
        disabled={forget.isPending}
        onPress={() => forget.mutate(id)}
      />
      {forget.error && failed(forget.error)}
    </View>
  )
}

function AgentRow({ name, agent }: { name: string; agent: AgentCliState }) {
  const t = useT()
  return (
    <View>
      <Hint font="semibold" color="ink">
        {name}
      </Hint>
      <Hint>{describeAgent(agent, t)}</Hint>
    </View>
  )
}

/**
 * An empty prefer is shown as a dash, and the text for denyEgress is joined on without a space
 * between. A lane without a where is named by its egress flag: with egress set and the effects
 * 'read' and 'write' it gives the egress word, then ' · read, write'.
 */
function Lanes({ table: { prefer, denyEgress, lanes } }: { table: NodeLanes }) {
  const t = useT()
  return (
    <>
      <Caption font="mono" color="ink2">
        {`${t('conn.prefer')} ${prefer || '—'}${denyEgress ? t('conn.denyEgress') : ''}`}
      </Caption>
      {lanes.map(({ id, egress, where, effects }) => (
        <View key={id} style={styles.lane}>
          <Tag tone={egress ? 'warn' : 'pos'} label={id} />
          <Caption font="mono" size={11} style={styles.fill}>
            {`${where || t(egress ? 'conn.egress' : 'conn.local')} · ${effects.join(', ')}`}
          </Caption>
        </View>
      ))}
    </>
  )
}

/**
 * In a lane, fill lets the text take the width that the tag leaves, so long effects wrap beside
 * it.
 */
const styles = StyleSheet.create({
  detail: { gap: 12, paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth },
  lane: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  fill: { flex: 1 },
})
