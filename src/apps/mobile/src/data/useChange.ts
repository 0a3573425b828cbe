import { type QueryKey, useMutation } from '@tanstack/react-query'
import { queryClient } from './queryClient'

/** A change of server data. Once it has succeeded, what it touches is asked anew. */
export function useChange<Variable, Result>(
  change: (variable: Variable) => Promise<Result>,
  touched: (variable: Variable) => QueryKey[],
) {
  return useMutation({
    mutationFn: change,
    onSuccess: (_result, variable) => {
      for (const queryKey of touched(variable)) void queryClient.invalidateQueries({ queryKey })
    },
  })
}
