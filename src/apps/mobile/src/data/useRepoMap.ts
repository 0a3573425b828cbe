import { importMapSource } from '@corvane/core/canvas/importMap'
import { skipToken, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useSessionStore } from '../session/sessionStore'
import { qkPult } from './queryKeys'
import { relayBase } from './relay'

/** The import map of a workspace, with the client that can change it. */
export function useRepoMap(node: string | null | undefined, workspace: string | null | undefined) {
  const token = useSessionStore((session) => session.token ?? '')
  // One client for as long as the machine and the person stay: callers keep it between renders.
  const source = useMemo(() => (node ? importMapSource(relayBase(node), token) : null), [node, token])
  const query = useQuery({
    queryKey: qkPult.map(node ?? '', workspace ?? ''),
    queryFn: source && workspace ? () => source.current(workspace) : skipToken,
    staleTime: 60_000,
  })
  return { ...query, source }
}
