import { useMutation, useQuery } from '@tanstack/react-query'
import {
  fetchSessions,
  revokeSession,
  type SessionRecord,
  SessionRevokeError,
  signOutEverywhere,
} from '../account/signedInSessions'
import { queryClient } from '../data/queryClient'
import { useRowMutation } from '../data/useRowMutation'
import { PERSON_WAITS_MS, withDeadline } from '../service/deadline'
import { mayHaveArrived } from '../service/failure'
import { ownerScope } from '../session/ownerScope'

const SESSIONS = { queryKey: ['signedInSessions'] }

/** Where the account is signed in; null when the service keeps no list. `enabled` while somebody is signed in. */
export const useSignedInSessions = (enabled: boolean) =>
  useQuery({ ...SESSIONS, queryFn: () => fetchSessions(), staleTime: 0, enabled })

/** When only the answer was lost, the list tells what was done. One that holds a session which is gone is old. */
function askIfUnsure(failure: Error): void {
  const isGone = failure instanceof SessionRevokeError && failure.code === 'not_found'
  if (isGone || mayHaveArrived(failure)) void queryClient.invalidateQueries(SESSIONS)
}

async function signOutDevice(id: string): Promise<void> {
  const mine = ownerScope()
  await withDeadline(() => revokeSession(id), PERSON_WAITS_MS)
  if (mine.ended) return
  // The answer to an earlier request for the list still holds the session.
  await queryClient.cancelQueries(SESSIONS)
  queryClient.setQueryData<SessionRecord[] | null>(SESSIONS.queryKey, (sessions) =>
    sessions?.filter((session) => session.id !== id),
  )
}

export const useSignOutDevice = (id: string) =>
  useRowMutation<void, void>('signOut', { mutationFn: () => signOutDevice(id), onError: askIfUnsure })

export const useSignOutEverywhere = () =>
  useMutation({
    mutationFn: () => withDeadline(() => signOutEverywhere(), PERSON_WAITS_MS),
    onSuccess: () => void queryClient.invalidateQueries(SESSIONS),
    onError: askIfUnsure,
  })
