import { MutationObserver, type MutationObserverOptions, notifyManager } from '@tanstack/react-query'
import { useCallback, useEffect, useSyncExternalStore } from 'react'
import { useKept } from '../controls/frame/scrolling/rowMemory'
import { queryClient } from './queryClient'

/**
 * `useMutation` for a row of a list, under a name of its own there. A request that is under way, and how the last one
 * went, are still known when the row has been out of sight.
 */
export function useRowMutation<Result, Variable>(
  name: string,
  options: MutationObserverOptions<Result, Error, Variable>,
) {
  const observer = useKept(name, () => new MutationObserver(queryClient, options))
  useEffect(() => observer.setOptions(options))
  const subscribe = useCallback(
    (changed: () => void) => observer.subscribe(notifyManager.batchCalls(changed)),
    [observer],
  )
  const current = () => observer.getCurrentResult()
  const result = useSyncExternalStore(subscribe, current, current)
  const mutate = (...args: Parameters<typeof observer.mutate>) =>
    void observer.mutate(...args).catch(() => {})
  return { ...result, mutate, mutateAsync: observer.mutate }
}
