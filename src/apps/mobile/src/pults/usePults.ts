import { useQuery } from '@tanstack/react-query'
import { service } from '../service/service'
import { useSession } from '../session/sessionStore'
import { PHONE_PULT, pultShells } from './pultModel'

const fetchPults = () => service.json('GET', '/api/shells', { read: pultShells }).catch(() => [])

/** The built-in pult, then those of the account. A failure reads as an account without any. */
export function usePults() {
  const { isSignedIn, status } = useSession()
  const {
    data = [],
    isLoading,
    isRefetching,
    refetch,
  } = useQuery({
    queryKey: ['pults'],
    queryFn: fetchPults,
    enabled: isSignedIn,
    staleTime: 30_000,
  })
  return {
    pults: [PHONE_PULT, ...data.filter(({ id }) => id !== PHONE_PULT.id)],
    mine: data.length,
    // While the session is restored, a link to a pult of the account must not show the built-in one first.
    loading: isLoading || status === 'loading',
    refetch: async () => void (isSignedIn && (await refetch())),
    refreshing: isRefetching,
  }
}
