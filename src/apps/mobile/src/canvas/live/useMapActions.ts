import type { ImportMap, ImportMapSource } from '@corvane/core/canvas/importMap'
import { useRef, useState } from 'react'
import { queryClient } from '../../data/queryClient'
import { qkPult } from '../../data/queryKeys'
import { useT } from '../../languages/useT'
import { withDeadline } from '../../service/deadline'
import { mayHaveArrived, sayFailure } from '../../service/failure'
import { ownerScope } from '../../session/ownerScope'

type Action = 'import' | 'expand'

/** What changes a workspace's map, one at a time. Each tells whether its answer became the cached map. */
export function useMapActions(nodeId: string, workspace: string | undefined, source: ImportMapSource | null) {
  const t = useT()
  const [busy, setBusy] = useState<Action | null>(null)
  const [error, setError] = useState<string | null>(null)
  const isRunning = useRef(false)

  /** `isDone` looks at the map when no answer came: the machine may have done it all the same. */
  async function run(
    action: Action,
    ask: (client: ImportMapSource, ws: string) => Promise<ImportMap>,
    isDone: (map: ImportMap) => boolean,
  ) {
    if (!source || !workspace || isRunning.current) return false
    const mine = ownerScope()
    const queryKey = qkPult.map(nodeId, workspace)
    isRunning.current = true
    setBusy(action)
    setError(null)
    const map = await ask(source, workspace).catch(async (failure) => {
      if (mayHaveArrived(failure)) {
        const now = await withDeadline(() => source.current(workspace)).catch(() => null)
        if (now && isDone(now)) return now
      }
      setError(sayFailure(failure, t, 'cv.actionFailed', 'canvas action'))
    })
    isRunning.current = false
    setBusy(null)
    if (!map || mine.ended) return false
    // A read that began before the change would bring the old map back.
    void queryClient.cancelQueries({ queryKey })
    queryClient.setQueryData(queryKey, map)
    return true
  }

  return {
    busy,
    error,
    build: () =>
      run(
        'import',
        (client, ws) => client.importRepo(ws),
        ({ nodes }) => nodes.length > 0,
      ),
    expand: (id: string) =>
      run(
        'expand',
        (client, ws) => client.expand(ws, id),
        ({ nodes }) => nodes.some((node) => node.id === id && node.expanded),
      ),
  }
}
