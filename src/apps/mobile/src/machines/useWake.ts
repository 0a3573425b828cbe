import type { NodeRecord } from '@corvane/core/machines/nodes'
import { useRowState } from '../controls/frame/scrolling/rowMemory'
import { useWakeNode } from '../data/portQueries'

/** Wakes a machine from its card. */
export function useWake({ id, lastSeen = 0 }: Pick<NodeRecord, 'id' | 'lastSeen'>) {
  const { mutate, data, error, isPending } = useWakeNode()
  /** When the machine was last there before it was woken. */
  const [wokenSince, setWokenSince] = useRowState('woken since', 0)
  return {
    isPending,
    error,
    /** What came of it, until the machine is there again: it says nothing of a later sleep. */
    outcome: wokenSince === lastSeen ? data?.status : undefined,
    wake() {
      setWokenSince(lastSeen)
      mutate(id)
    },
  }
}
