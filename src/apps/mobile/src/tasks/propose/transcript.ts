/*
 * Recovers an agent's reply from the event stream text of its run: the stream is split into agent
 * lines and a status, one reader goes through the lines in order, and the outcome is handed to the
 * reply parser.
 */
import { agentLineReader } from '@corvane/core/agents/lineReader'
import { unwrapSseData } from '@corvane/core/agents/runs'
import { streamBlocks } from '@corvane/core/agents/streamBlocks'
import { parseProposeReply } from '@corvane/core/agents/unitPrompts'

/** The whole event stream of a run that has ended. */
export interface SseTranscript {
  lines: string[]
  status: string | null
}

export function parseSseTranscript(text: string): SseTranscript {
  const transcript: SseTranscript = { lines: [], status: null }
  // An SSE event ends at a blank line, so the added newlines close a last block that the text left
  // open.
  streamBlocks(({ event, data }) => {
    if (data === undefined) return
    if (event?.trim() === 'done') transcript.status = unwrapSseData(data)
    else transcript.lines.push(unwrapSseData(data))
  }).push(`${text}\n\n`)
  return transcript
}

export function transcriptReply(lines: readonly string[]): { text: string; result: string | null } {
  const read = agentLineReader('claude')
  const pieces = lines.map((line) => read(line))
  // Deltas 'He', none and 'llo' give 'Hello'; of several results the last one counts.
  return {
    text: pieces.map(({ delta }) => delta ?? '').join(''),
    result: pieces.findLast(({ result }) => result !== undefined)?.result ?? null,
  }
}

export function proposeReplyFromTranscript(transcript: string) {
  const { text, result } = transcriptReply(parseSseTranscript(transcript).lines)
  return parseProposeReply(result, text)
}
