import { journalSource } from '@corvane/core/journal/journalSource'
import { workspaceReader } from '@corvane/core/machines/workspaces'
import { closeLiveShell, listLiveShells } from '@corvane/core/terminals/liveShells'
import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'
import { pollWhileOnAir, useOnAir } from './onAir'
import { qkPult } from './queryKeys'
import { promptFetch, relayBase, relayToken } from './relay'
import { useChange } from './useChange'
import { useScreenPoll } from './useScreenPoll'

type MaybeId = string | null | undefined

/** The workspaces of a machine. It keeps the current token: make a new one for each request. */
export const workspacesOn = (node: string) => workspaceReader(relayBase(node), relayToken())

const workspacesQuery = (node: MaybeId) =>
  queryOptions({
    queryKey: qkPult.workspaces(node ?? ''),
    queryFn: node ? () => workspacesOn(node).listWorkspaces() : skipToken,
    staleTime: 30_000,
  })

/** The repositories that are open on a machine. */
export const useWorkspaces = (node: MaybeId) => useQuery(workspacesQuery(node))

/** The same from the cache alone, for a machine that cannot answer now. */
export const useRememberedWorkspaces = (node: string) =>
  useQuery({ ...workspacesQuery(node), enabled: false }).data

/** The files and changes of a workspace. */
export const useProject = (node: MaybeId, workspace: MaybeId) =>
  useQuery({
    queryKey: qkPult.project(node ?? '', workspace ?? ''),
    queryFn: node && workspace ? () => workspacesOn(node).openProject(workspace) : skipToken,
    staleTime: 15_000,
  })

export const useFileContent = (node: MaybeId, workspace: MaybeId, path: MaybeId) =>
  useQuery({
    queryKey: qkPult.file(node ?? '', workspace ?? '', path ?? ''),
    queryFn: node && workspace && path ? () => workspacesOn(node).readFile(workspace, path) : skipToken,
    staleTime: 15_000,
  })

/** The latest agent and shell sessions in the machine's journal. */
export const useAgentSessions = (node: MaybeId, limit = 30) =>
  useQuery({
    queryKey: qkPult.sessions(node ?? ''),
    queryFn: node ? () => journalSource(relayBase(node), relayToken()).sessions({ limit }) : skipToken,
    ...useScreenPoll(pollWhileOnAir(useOnAir(node), 20_000)),
  })

export const useLiveShells = (node: MaybeId, workspace: MaybeId) =>
  useQuery({
    queryKey: qkPult.shells(node ?? '', workspace ?? ''),
    queryFn: node && workspace ? () => listLiveShells(relayBase(node), workspace, relayToken()) : skipToken,
    ...useScreenPoll(pollWhileOnAir(useOnAir(node), 10_000)),
  })

/** Closes a live shell; gives true also when it was gone already. */
export const useCloseShell = (node: MaybeId) =>
  useChange(
    ({ wsId, sid }: { wsId: string; sid: string }) =>
      closeLiveShell(relayBase(node ?? ''), wsId, sid, relayToken(), promptFetch),
    ({ wsId }) => [qkPult.shells(node ?? '', wsId)],
  )
