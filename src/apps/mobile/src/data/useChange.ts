import { type QueryKey, useMutation } from '@tanstack/react-query'
import { queryClient } from './queryClient'
import { useRowMutation } from './useRowMutation'

type Change<Variable, Result> = (variable: Variable) => Promise<Result>
type Touched<Variable> = (variable: Variable) => QueryKey[]

const askingAnew = <Variable, Result>(change: Change<Variable, Result>, touched: Touched<Variable>) => ({
  mutationFn: change,
  onSuccess: (_result: Result, variable: Variable) => {
    for (const queryKey of touched(variable)) void queryClient.invalidateQueries({ queryKey })
  },
})

/** A change of server data. Once it has succeeded, what it touches is asked anew. */
export const useChange = <Variable, Result>(change: Change<Variable, Result>, touched: Touched<Variable>) =>
  useMutation(askingAnew(change, touched))

/** The same from a row of a list: see `useRowMutation`. */
export const useRowChange = <Variable, Result>(
  name: string,
  change: Change<Variable, Result>,
  touched: Touched<Variable>,
) => useRowMutation(name, askingAnew(change, touched))
