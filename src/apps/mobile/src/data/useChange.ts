import { hashKey, type QueryKey, useMutation } from '@tanstack/react-query'
import { mayHaveArrived } from '../service/failure'
import { queryClient } from './queryClient'
import { useRowMutation } from './useRowMutation'

type Change<Variable, Result> = (variable: Variable) => Promise<Result>
type Touched<Variable> = (variable: Variable) => QueryKey[]

/** Perhaps only the answer was lost. */
const mayHaveChanged = (failure: Error | null) => !failure || mayHaveArrived(failure)

/** A change of server data. Once it has succeeded, or may have, what it touches is asked anew. */
export const useChange = <Variable, Result>(change: Change<Variable, Result>, touched: Touched<Variable>) =>
  useMutation({
    mutationFn: change,
    onSettled(_result, failure, variable) {
      if (!mayHaveChanged(failure)) return
      for (const queryKey of touched(variable)) void queryClient.invalidateQueries({ queryKey })
    },
  })

/** Asks for the lists themselves, and then for what hangs below them: a row that has gone need not ask any more. */
async function askListsFirst(lists: QueryKey[]): Promise<void> {
  await Promise.all(lists.map((queryKey) => queryClient.invalidateQueries({ queryKey, exact: true })))
  const read = new Set(lists.map(hashKey))
  for (const queryKey of lists)
    void queryClient.invalidateQueries({ queryKey, predicate: ({ queryHash }) => !read.has(queryHash) })
}

/**
 * The same from a row of a list: see `useRowMutation`. It is under way until the list shows what has changed, so that
 * the row does not offer it again.
 */
export const useRowChange = <Variable, Result>(
  name: string,
  change: Change<Variable, Result>,
  touched: Touched<Variable>,
) =>
  useRowMutation<Result, Variable>(name, {
    mutationFn: change,
    onSettled(_result, failure, variable) {
      if (!mayHaveChanged(failure)) return
      const asked = askListsFirst(touched(variable))
      // Who is to be told of a failure does not wait for the list.
      return failure ? undefined : asked
    },
  })
