import type { NodeRecord } from '@corvane/core/machines/nodes'
import { Tag } from '../../controls/cards/cardParts'
import { isApprovedNode } from '../../data/preferredNode'
import { useT } from '../../languages/useT'
import { standingKey } from '../machineState'

/** Whether a machine is there, or why it may do nothing. */
export function PresenceTag({ node }: { node: NodeRecord }) {
  const t = useT()
  const kept = node.status === 'revoked' ? 'neg' : 'warn'
  return (
    <Tag
      tone={isApprovedNode(node) ? (node.online ? 'pos' : 'neutral') : kept}
      label={t(standingKey(node))}
    />
  )
}
