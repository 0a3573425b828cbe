import type { QueryKey, UseQueryResult } from '@tanstack/react-query'
import { queryClient } from './queryClient'

const cache = queryClient.getQueryCache()
const lastFailures = new WeakMap<object, Error>()

cache.subscribe((event) => {
  if (event.type === 'updated' && event.action.type === 'error')
    lastFailures.set(event.query, event.action.error)
})

/**
 * A query's failure, also while it asks again. The cache forgets the failure of a query without data whenever a
 * poll begins, so what a screen says of it would come and go.
 */
export function standingFailure(
  queryKey: QueryKey,
  { error, data, errorUpdateCount }: Pick<UseQueryResult, 'error' | 'data' | 'errorUpdateCount'>,
): Error | null {
  if (error || data !== undefined || errorUpdateCount === 0) return error
  const query = cache.find({ queryKey })
  return (query && lastFailures.get(query)) ?? null
}
