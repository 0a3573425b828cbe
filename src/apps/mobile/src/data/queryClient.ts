import { Refusal } from '@corvane/core/refusal'
import { focusManager, notifyManager, QueryClient } from '@tanstack/react-query'
import { onAppActivity } from '../platform/activity'
import { onOwnerChange } from '../session/ownerScope'

/** Whether a failed query is tried once more; `failureCount` counts the failures before this one. */
export function retryRelay(failureCount: number, error: unknown): boolean {
  const isFinal =
    error instanceof Refusal && (error.code === 'node_offline' || [401, 403, 404].includes(error.status))
  return !isFinal && failureCount < 1
}

// Polls rest while the app is in the background.
focusManager.setEventListener(onAppActivity)

/** The one cache of server data. */
export const queryClient = new QueryClient({
  defaultOptions: {
    // Without a network a request fails and says so, on the web too, instead of waiting for one in silence.
    queries: {
      staleTime: 15_000,
      retry: retryRelay,
      refetchOnWindowFocus: false,
      refetchOnReconnect: true,
      networkMode: 'always',
    },
    mutations: { networkMode: 'always' },
  },
})

/**
 * Drops all server data at once, with the answers still under way. Screens that are shown are empty from
 * here on, and ask again as soon as they have been drawn anew.
 */
export function emptyQueryCache(): void {
  const cache = queryClient.getQueryCache()
  notifyManager.batch(() => {
    for (const query of cache.getAll()) {
      // A query that a screen follows stays in place: removed, the screen would go on showing its data.
      query.reset()
      if (query.getObserversCount() === 0) cache.remove(query)
    }
    queryClient.getMutationCache().clear()
  })
  // Only after the screens are drawn anew: they may need other data by then (another machine, nobody signed in).
  notifyManager.schedule(askAgain)
}

onOwnerChange(emptyQueryCache)

function askAgain(): void {
  void queryClient.refetchQueries({
    type: 'active',
    predicate: ({ state }) => state.status === 'pending' && state.fetchStatus === 'idle',
  })
}
