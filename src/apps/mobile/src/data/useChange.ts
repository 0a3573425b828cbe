import { type QueryKey, useMutation } from '@tanstack/react-query'
import { mayHaveArrived } from '../service/failure'
import { queryClient } from './queryClient'
import { useRowMutation } from './useRowMutation'

type Change<Variable, Result> = (variable: Variable) => Promise<Result>
type Touched<Variable> = (variable: Variable) => QueryKey[]

const askingAnew = <Variable, Result>(change: Change<Variable, Result>, touched: Touched<Variable>) => ({
  mutationFn: change,
  onSettled: (_result: Result | undefined, failure: Error | null, variable: Variable) => {
    // Perhaps only the answer was lost.
    if (failure && !mayHaveArrived(failure)) return
    for (const queryKey of touched(variable)) void queryClient.invalidateQueries({ queryKey })
  },
})

/** A change of server data. Once it has succeeded, or may have, what it touches is asked anew. */
export const useChange = <Variable, Result>(change: Change<Variable, Result>, touched: Touched<Variable>) =>
  useMutation(askingAnew(change, touched))

/** The same from a row of a list: see `useRowMutation`. */
export const useRowChange = <Variable, Result>(
  name: string,
  change: Change<Variable, Result>,
  touched: Touched<Variable>,
) => useRowMutation(name, askingAnew(change, touched))
