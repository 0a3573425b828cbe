import type { QueryKey, UseQueryResult } from '@tanstack/react-query'
import type { Loadable } from '../controls/Loaded'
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

/** Whether there may be data, which could not be read. That stands also while it is asked for again. */
export const isUnread = (queryKey: QueryKey, query: UseQueryResult): boolean =>
  !query.data && standingFailure(queryKey, query) !== null

/** A query for `Loaded`, whose failure stands also while it asks again. */
export function steady<Data>(queryKey: QueryKey, query: UseQueryResult<Data>): Loadable<Data> {
  const { data, refetch } = query
  const error = standingFailure(queryKey, query)
  // To read `isFetching` is to be drawn anew at each poll.
  return { data, error, refetch, isFetching: error !== null && query.isFetching }
}
