import { isActiveRun } from '@corvane/core/agents/runChains'
import type { RunRecord } from '@corvane/core/agents/runs'
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { skipToken, type UseQueryResult, useQueries, useQuery } from '@tanstack/react-query'
import { useIsFocused } from 'expo-router'
import { useNodes } from '../data/portQueries'
import { isApprovedNode } from '../data/preferredNode'
import { queryClient } from '../data/queryClient'
import { qk, qkPult } from '../data/queryKeys'
import { isUnread } from '../data/standingFailure'
import { useScreenPoll } from '../data/useScreenPoll'
import { workspacesOn } from '../data/workspaceQueries'
import { listRuns, noteStarted, runsOn } from './runActions'
import { anyActive, mergeFleetTasks } from './taskList'
import { loadMachineTasks, loadRunEvents, type MachineTasks } from './taskLoaders'

type MaybeId = string | null | undefined

/** Every key of a machine begins with the key of its tasks. */
export const qkTasks = {
  machine: (node: string) => ['tasks', node],
  runs: (node: string) => ['tasks', node, 'runs'],
  runEvents: (node: string, run: string) => ['tasks', node, 'run-events', run],
  runDetail: (node: string, run: string) => ['tasks', node, 'run', run],
  treeDiff: (node: string, workspace: string) => ['tasks', node, 'tree-diff', workspace],
  branches: (node: string, workspace: string) => ['tasks', node, 'branches', workspace],
}

/** The machines that can take tasks. */
export const taskMachines = (nodes: readonly NodeRecord[]): NodeRecord[] =>
  nodes.filter((node) => isApprovedNode(node) && node.online)

const nameOf = ({ id, name }: NodeRecord) => name || id

const joinMachines = (results: UseQueryResult<MachineTasks>[]) => ({
  rows: mergeFleetTasks(results.map(({ data }) => data?.rows ?? [])),
  isSilent: results.map(({ data, isError }) => isError || !!data?.silent),
  loading: results.length > 0 && results.every(({ isLoading }) => isLoading),
})

/** The tasks of all machines, each machine followed on its own while `active`. */
export function useFleetTasks(active: boolean) {
  const listing = useNodes()
  const { data: nodes, isLoading, refetch } = listing
  const machines = taskMachines(nodes ?? [])
  const { rows, isSilent, loading } = useQueries({
    queries: machines.map((node) => ({
      queryKey: qkTasks.machine(node.id),
      queryFn: () => loadMachineTasks({ id: node.id, name: nameOf(node) }),
      // A list that comes back into view shows at once what was started or stopped meanwhile.
      enabled: active,
      staleTime: 0,
      refetchInterval: ({ state }: { state: { data?: MachineTasks } }) =>
        anyActive(state.data?.rows ?? []) ? 5000 : 20_000,
    })),
    combine: joinMachines,
  })
  const offline = (nodes ?? []).filter((node) => isApprovedNode(node) && !node.online)
  const silent = [...machines.filter((_, index) => isSilent[index]), ...offline].map(nameOf)
  const isUnlisted = isUnread(qk.nodes, listing)
  return {
    rows,
    machines,
    silent,
    loading: (isLoading && !isUnlisted) || loading,
    refresh: () => Promise.all([refetch(), queryClient.invalidateQueries({ queryKey: ['tasks'] })]),
    noMachines: nodes?.length === 0,
    /** There may be tasks, but the machines could not be asked for, or none of them answers. */
    unread: isUnlisted ? 'machines' : silent.length > 0 && isSilent.every(Boolean) ? 'tasks' : null,
  }
}

export const useMachineRuns = (node: MaybeId) =>
  useQuery({
    queryKey: qkTasks.runs(node ?? ''),
    queryFn: node ? () => listRuns(node) : skipToken,
    // A list from before would call a task that has just been started gone.
    staleTime: 0,
    enabled: useIsFocused(),
    refetchInterval: ({ state }) => (state.data?.some(isActiveRun) ? 2000 : 15_000),
  })

/** After a run was started or stopped. The home and the pults hold the machine's runs under a key of their own. */
export function readRunsAnew(node: string, tasks: string[]): void {
  for (const queryKey of [tasks, qkPult.runs(node)]) void queryClient.invalidateQueries({ queryKey })
}

/** Lists a run that has just been started, so that its task shows before the machine is asked again. */
export function showStartedRun(node: string, run: RunRecord): void {
  noteStarted(node, run)
  queryClient.setQueryData<RunRecord[]>(qkTasks.runs(node), (runs = []) =>
    runs.some(({ id }) => id === run.id) ? runs : [...runs, run],
  )
  readRunsAnew(node, qkTasks.machine(node))
}

interface RunLines {
  next: number
  lines: string[]
  /** The run was still at work when these were asked for, so more may follow. */
  isPartial: boolean
}

async function readMoreLines(node: string, run: string, running: boolean): Promise<RunLines> {
  const known = queryClient.getQueryData<RunLines>(qkTasks.runEvents(node, run))
  const { next, lines } = await loadRunEvents(node, run, known?.next ?? 0)
  // A cursor that falls means that the runner has started the output over.
  return { next, lines: known && next >= known.next ? known.lines.concat(lines) : lines, isPartial: running }
}

const joinOutputs = (results: UseQueryResult<RunLines>[]) => ({
  lines: results.map(({ data }) => data?.lines ?? []),
  isLoading: results.map(({ isLoading }) => isLoading),
  isCut: results.map(({ data, isError }) => isError && (!data || data.isPartial)),
  // To read `isFetching` is to subscribe to it: each poll of a run at work would draw the screen anew.
  isFetching: results.some((result) => result.isError && result.isFetching),
  refetch: () => Promise.all(results.map(({ isError, refetch }) => isError && refetch())),
})

/** The output lines of each run. Those of a run that has ended are read once more, and then kept for good. */
export function useRunChainLines(node: string, runs: readonly { id: string; running: boolean }[]) {
  const isSeen = useIsFocused()
  const output = useQueries({
    queries: runs.map(({ id, running }) => ({
      queryKey: qkTasks.runEvents(node, id),
      queryFn: () => readMoreLines(node, id, running),
      staleTime: ({ state }: { state: { data?: RunLines } }) =>
        running || state.data?.isPartial ? 0 : Infinity,
      enabled: isSeen,
      refetchInterval: running && 1500,
    })),
    combine: joinOutputs,
  })
  // A run at work is asked again soon, whatever came of the last time.
  const hasEnded = (_: unknown, index: number) => !runs[index]?.running
  return {
    ...output,
    isLoading: output.isLoading.filter(hasEnded).includes(true),
    /** The output of a run that has ended could not be read, or not to its end. */
    isCut: output.isCut.filter(hasEnded).includes(true),
  }
}

export const useRunDetail = (node: MaybeId, run: MaybeId, working: boolean) =>
  useQuery({
    queryKey: qkTasks.runDetail(node ?? '', run ?? ''),
    queryFn: node && run ? () => runsOn(node).getRun(run) : skipToken,
    staleTime: ({ state }) => (state.data && isActiveRun(state.data.run) ? 0 : 15_000),
    ...useScreenPoll(working && 5000),
  })

export const useTreeDiff = (node: MaybeId, workspace: MaybeId, enabled: boolean) =>
  useQuery({
    queryKey: qkTasks.treeDiff(node ?? '', workspace ?? ''),
    queryFn: node && workspace ? () => workspacesOn(node).gitDiff(workspace) : skipToken,
    enabled,
    refetchInterval: 10_000,
  })

export const useBranches = (node: MaybeId, workspace: MaybeId) =>
  useQuery({
    queryKey: qkTasks.branches(node ?? '', workspace ?? ''),
    queryFn: node && workspace ? () => workspacesOn(node).branches(workspace) : skipToken,
    staleTime: 30_000,
  })
