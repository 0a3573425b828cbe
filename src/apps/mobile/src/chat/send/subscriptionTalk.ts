import { agentLineReader, type LinePiece } from '@corvane/core/agents/lineReader'
import { type FleetSource, type RunRequest, streamRun } from '@corvane/core/agents/runs'
import { openRunEvents } from '../../agents/runEvents'
import { abortError } from '../../platform/aborted'
import { EventStreamSource } from '../../platform/streams/eventStreamSource'

/** Answers chat messages with an AI tool on the person's own computer, one run a message. */
export interface SubscriptionTalk {
  /** What the chat shows as the origin of the answer. */
  label: string
  /** Resolves when the run has succeeded; an abort cancels the run and rejects with an "AbortError". */
  run(
    instruction: string,
    onDelta: (delta: string) => void,
    signal: AbortSignal,
    onEvent?: (piece: LinePiece) => void,
  ): Promise<void>
}

interface TalkPlan {
  /** Makes the client for one run, with the session's token as it is then. */
  runs(): FleetSource
  nodeId: string
  workspaceId: string
  driver: string
  /** For an older runner that does not know `driver`. */
  olderDriver?: string
  dialect: string
  model?: string
}

export function runOnMachine(plan: TalkPlan): SubscriptionTalk['run'] {
  const { nodeId, workspaceId, driver, olderDriver, dialect, model } = plan
  return (instruction, onDelta, signal, onEvent) =>
    new Promise((resolve, reject) => {
      if (signal.aborted) return reject(abortError())
      const runs = plan.runs()
      const read = agentLineReader(dialect)
      let runId: string | null = null
      let closeStream = () => {}
      let isOver = false

      const cancel = () => runId !== null && runs.cancelRun(runId).catch(() => undefined)
      function end(error?: unknown): void {
        if (isOver) return
        isOver = true
        closeStream()
        signal.removeEventListener('abort', onAbort)
        if (error) reject(error)
        else resolve()
      }
      function onAbort(): void {
        void cancel()
        end(abortError())
      }
      signal.addEventListener('abort', onAbort)

      const handlers = {
        onLine(line: string) {
          const piece = read(line)
          if (piece.delta) onDelta(piece.delta)
          if (piece.thinking || piece.action) onEvent?.(piece)
        },
        onDone: (status: string) =>
          end(status === 'succeeded' ? null : new Error(`the run on your machine ${status}`)),
        onError: () => end(new Error('stream lost. Is your machine still up?')),
      }

      async function start(): Promise<void> {
        const request: RunRequest = {
          repoId: workspaceId,
          scope: { instruction },
          isolation: 'inplace',
          readOnly: true,
          driver,
          ...(model && { model }),
          node: { depth: 0 },
        }
        const { id } = await runs.createRun(request).catch((error) => {
          if (isOver || !olderDriver || !/unknown driver/i.test(String(error?.message))) throw error
          return runs.createRun({ ...request, driver: olderDriver })
        })
        runId = id
        if (isOver) return void cancel()
        closeStream = openRunEvents(nodeId, id, {
          ...handlers,
          onMissing() {
            closeStream = streamRun(runs.streamUrl(id), handlers, EventStreamSource)
          },
        })
      }
      start().catch(end)
    })
}
