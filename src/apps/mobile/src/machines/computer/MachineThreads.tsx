/*
 * Draws the head of the shown machine and, below it, one line on why no threads follow. NoThreads
 * first rules out the states in which the machine is not asked at all, from the node alone, and
 * only then turns to the query. The query is handed in because the screen also makes its list rows
 * from the same answer.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import type { ThreadListing } from '../../agents/machineThreads'
import { CardName } from '../../controls/cards/CardHeader'
import { GroupName, Note, Tag } from '../../controls/cards/cardParts'
import { type Loadable, Loaded } from '../../controls/Loaded'
import { Hint } from '../../controls/Txt'
import { isApprovedNode } from '../../data/preferredNode'
import { useT } from '../../languages/useT'
import { describeError } from './describeError'
import { PresenceTag } from './PresenceTag'

interface MachineThreadsProps {
  node: NodeRecord
  threads: Loadable<ThreadListing>
}

/** The head of a machine's threads, and why there are none. The threads themselves are rows of the screen's list. */
export function MachineThreads({ node, threads }: MachineThreadsProps) {
  const t = useT()
  const isWork = node.privacy === 'work'
  return (
    <>
      <View style={styles.head}>
        <CardName icon="grid">{node.name || node.id}</CardName>
        {isWork && <Tag tone="warn" label={t('thr.work')} />}
        <PresenceTag node={node} />
      </View>
      {isWork && <Hint>{t('thr.workHint')}</Hint>}
      <GroupName>{t('thr.title')}</GroupName>
      <NoThreads node={node} threads={threads} />
    </>
  )
}

/**
 * The order matters. A revoked machine is not approved either, so it has to be caught first or it
 * would get the hint for a newcomer; an offline one is caught before Loaded because no threads
 * were asked of it.
 */
function NoThreads({ node, threads }: MachineThreadsProps) {
  const t = useT()
  // Without a reason the text would end in a space, which trim removes.
  const forbidden = (reason = '') => <Note tone="neg">{`${t('thr.forbidden')} ${reason}`.trim()}</Note>
  if (node.status === 'revoked') return forbidden(t('conn.revoked'))
  if (!isApprovedNode(node)) return <Note tone="warn">{t('conn.allowHint')}</Note>
  if (!node.online) return <Note>{t('thr.offline')}</Note>
  return (
    <Loaded query={threads} failed={(error) => <Note tone="warn">{describeError(error, t)}</Note>}>
      {({ problem, reason, rows }) => {
        // A query that succeeded can still carry a problem, so this is looked at before the rows
        // are counted.
        if (problem === 'forbidden') return forbidden(reason)
        // Only 'too_old' has its own text; every other problem reads as unreachable.
        if (problem)
          return <Note tone="warn">{t(problem === 'too_old' ? 'thr.tooOld' : 'thr.unreachable')}</Note>
        // With rows present this is false and draws nothing, since the screen's list shows them.
        return !rows.length && <Note>{t('thr.empty')}</Note>
      }}
    </Loaded>
  )
}

const styles = StyleSheet.create({ head: { flexDirection: 'row', alignItems: 'center', gap: 8 } })
