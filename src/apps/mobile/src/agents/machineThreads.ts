import { listAllMachineSessions, listMachineSessions, type SessionEntry } from '@corvane/core/agents/threads'
import { workspaceReader } from '@corvane/core/machines/workspaces'
import { skipToken, useQuery } from '@tanstack/react-query'
import { machineKey } from '../data/queryKeys'
import { relayBase, relayToken } from '../data/relay'
import { useScreenPoll } from '../data/useScreenPoll'
import { NodeRelayError } from '../service/failure'
import { type ThreadRow, tagWorkspace, threadRows } from './threads'

const LIMIT = 60

export interface ThreadListing {
  /** Newest activity first. */
  rows: ThreadRow[]
  problem: 'forbidden' | 'unreachable' | 'too_old' | null
  /** Gathered workspace by workspace, as older machines ask for. */
  perWorkspace: boolean
  /** Why the machine may not be read. */
  reason?: string
}

export const qkThreads = { list: (node: string) => [...machineKey(node), 'threads'] }

/** The conversations and shells of a machine. Never rejects: what goes wrong is the listing's problem. */
export async function loadMachineThreads(node: string, limit = LIMIT): Promise<ThreadListing> {
  const answer = await listAllMachineSessions(relayBase(node), relayToken(), limit)
  const failed = (problem: ThreadListing['problem'], reason?: string): ThreadListing => ({
    rows: [],
    problem,
    perWorkspace: false,
    ...(reason && { reason }),
  })
  switch (answer.kind) {
    case 'ok':
      return { rows: threadRows(answer.value), problem: null, perWorkspace: false }
    case 'too_old':
      return gatherThreads(node, limit)
    case 'forbidden':
      // An older relay refuses the machine's own list, but passes on the lists of its workspaces.
      if (answer.reason === NodeRelayError.BLOCKED) return gatherThreads(node, limit)
      return failed('forbidden', answer.reason)
    default:
      return failed('unreachable')
  }
}

async function gatherThreads(node: string, limit: number): Promise<ThreadListing> {
  const base = relayBase(node)
  const token = relayToken()
  const gathered = (problem: ThreadListing['problem'], entries: SessionEntry[] = []): ThreadListing => ({
    rows: threadRows(entries),
    problem,
    perWorkspace: true,
  })
  const workspaces = await workspaceReader(base, token)
    .listWorkspaces()
    .catch(() => null)
  if (!workspaces) return gathered('unreachable')

  const answers = await Promise.all(
    workspaces.map(async ({ id }) => ({ id, ...(await listMachineSessions(base, id, token, limit)) })),
  )
  const lists = answers.flatMap((one) => (one.kind === 'ok' ? [tagWorkspace(one.id, one.sessions)] : []))
  if (lists.length || !answers.length) return gathered(null, lists.flat())
  return gathered(answers.some(({ kind }) => kind === 'too_old') ? 'too_old' : 'unreachable')
}

/** The threads of one machine, followed while `poll` is set. */
export const useMachineThreads = (node: string | null | undefined, poll = true) =>
  useQuery({
    queryKey: qkThreads.list(node ?? ''),
    queryFn: node ? () => loadMachineThreads(node) : skipToken,
    ...useScreenPoll(poll && 10_000),
  })
