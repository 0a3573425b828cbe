import {
  agentOfDriver,
  isActiveRun,
  isTaskRun,
  type RunChain,
  runChains,
} from '@corvane/core/agents/runChains'
import { chainReader } from '@corvane/core/agents/runLog'
import type { RunRecord } from '@corvane/core/agents/runs'
import { buildTaskThread } from '@corvane/core/agents/tasks/taskThread'
import { firstLine } from '@corvane/core/text/wording'
import { useEffect, useMemo, useState } from 'react'
import { qkTasks, useMachineRuns, useRunChainLines, useRunDetail } from '../../agents/taskQueries'
import { queryClient } from '../../data/queryClient'

/** The chain that a run belongs to, with its thread and its changed files. */
export function useRunTask(node: string, id: string, title: string) {
  const listed = useMachineRuns(node)
  const chain = useChain(listed.data, id)
  const runs = chain?.runs ?? []
  const output = useRunChainLines(
    node,
    runs.map((run) => ({ id: run.id, running: isActiveRun(run) })),
  )
  const detail = useRunDetail(node, chain?.latest.id, !!chain && isActiveRun(chain.latest))

  // The polls of a run end with it, a moment before its last words and edits would have been read.
  const running = runs.filter(isActiveRun).map((run) => run.id)
  const [seenRunning] = useState(() => new Set<string>())
  useEffect(() => {
    for (const run of seenRunning) {
      if (running.includes(run)) continue
      seenRunning.delete(run)
      void readAnew(qkTasks.runEvents(node, run))
      void readAnew(qkTasks.runDetail(node, run))
    }
    for (const run of running) seenRunning.add(run)
  }, [node, running, seenRunning])

  return { listed, chain, thread: useChainThread(chain, output.lines, id, title), output, detail }
}

function useChain(listed: readonly RunRecord[] | undefined, id: string) {
  return useMemo(
    () => runChains((listed ?? []).filter(isTaskRun)).find(({ runs }) => runs.some((run) => run.id === id)),
    [listed, id],
  )
}

/** Built anew only when the runs or their lines change, not for every key stroke or poll. */
function useChainThread(chain: RunChain | undefined, lines: string[][], id: string, title: string) {
  const [readChain] = useState(chainReader)
  return useMemo(() => {
    const items = readChain(
      (chain?.runs ?? []).map((run, index) => ({
        instruction: run.scope.instruction,
        lines: lines[index] ?? [],
        dialect: agentOfDriver(run.driver),
      })),
    )
    const entry = { id, title: title || firstLine(chain?.root.scope.instruction ?? '') }
    return buildTaskThread({ items, entry })
  }, [readChain, chain, lines, id, title])
}

/** Also when the first read is still under way, whose answer may be from before the end. */
async function readAnew(queryKey: string[]): Promise<void> {
  await queryClient.cancelQueries({ queryKey })
  await queryClient.invalidateQueries({ queryKey })
}
