/*
 * Runs a command in a workspace, and sends blocks and whole graphs to the runner for execution. A
 * command's answer is read piece by piece as text, handed on while it arrives, and its exit code
 * is then taken from a trailer at the end of the collected text. The graph calls instead read one
 * structured answer each.
 */
import { asSent, block, field, fields, maybe, or } from '../../read'
import { readPieces } from '../../streams/textPieces'
import type { RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given } from './shapes'

export interface CommandResult {
  output: string
  /** Null when the runner did not say how the command ended. */
  exit: number | null
}

/**
 * Matches only at the very end of the output: "done\n[exit 2]\n" gives the output "done" and exit
 * 2, while the same words further up stay part of the output.
 */
const EXIT_TRAILER = /\n\[exit (-?\d+)\]\n$/

/** Commands in a workspace, and the blocks of a graph. */
export function commandDoors({ request, call }: RunnerRequests) {
  return {
    async exec(
      id: string,
      cmd: string,
      onChunk?: (piece: string) => void,
      secrets?: object,
    ): Promise<CommandResult> {
      const response = await request('POST', doorOf(id, '/exec'), { body: { cmd, secrets: given(secrets) } })
      let output = ''
      await readPieces(response, (piece) => {
        output += piece
        // The piece goes on as it arrived, so a callback can also see the trailer that the
        // returned output leaves out.
        onChunk?.(piece)
      })
      const trailer = EXIT_TRAILER.exec(output)
      return trailer
        ? { output: output.slice(0, trailer.index), exit: Number(trailer[1]) }
        : { output, exit: null }
    },
    invokeBlock: (block: unknown, inputs?: object, secrets?: object) =>
      call('POST', '/graph/invoke', {
        body: { block, inputs: given(inputs), secrets: given(secrets) },
        read: field('outputs', or(fields, {})),
      }),
    executeGraph: (graph: object) =>
      call('POST', '/graph/execute', {
        body: graph,
        read: block({ plan: maybe(asSent<unknown>), result: or(fields, { values: {} }) }),
      }),
  }
}
