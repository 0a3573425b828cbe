import { type QueryKey, useMutation } from '@tanstack/react-query'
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

/** Asks for lists anew, and then for what hangs below them: a row that has gone need not ask any more. */
export async function askListsFirst(lists: QueryKey[]): Promise<void> {
  for (const queryKey of lists) void queryClient.invalidateQueries({ queryKey, refetchType: 'none' })
  await Promise.all(
    lists.map((queryKey) => queryClient.refetchQueries({ queryKey, exact: true, type: 'active' })),
  )
  for (const queryKey of lists) void queryClient.refetchQueries({ queryKey, stale: true, type: 'active' })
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
