/*
 * Turns the steps of a script into the output lines of several agent tools, and into transcript
 * entries. `dialectOf` finds the writer for a driver, `Agents.play` calls it once for each step
 * that it carries out, and `entriesOf` gives the same step in a form that does not depend on the
 * tool. Nothing is kept between calls, so lines that belong together are tied by the `id` passed
 * in.
 */
import type { TranscriptItem } from '@corvane/core/agents/threads'
import type { Step } from './script'

/** One output line of an agent tool. A `piece` of a streamed text follows the one before it quickly. */
export interface Line {
  event: unknown
  piece?: boolean
}

/** Writes a step as an agent tool would; `id` tells the steps of one run apart. */
export type Dialect = (step: Step, id: string) => Line[]

const wordsOf = (text: string) => text.match(/\s*\S+/g) ?? []

/**
 * Null for a step that uses no tool: thinking, speaking, lingering and failing.
 */
function toolCallOf(step: Step) {
  switch (step.do) {
    case 'read':
      return { name: 'Read', input: { file_path: step.path }, result: step.result, failed: false }
    case 'run':
      return { name: 'Bash', input: { command: step.command }, result: step.result, failed: !!step.failed }
    case 'edit': {
      const input = { file_path: step.path, old_string: step.before, new_string: step.after }
      return { name: 'Edit', input, result: `${step.path} has been updated.`, failed: false }
    }
    default:
      return null
  }
}

const claude: Dialect = (step, id) => {
  const message = (type: string, part: unknown) => ({ event: { type, message: { content: [part] } } })
  const piece = (delta: unknown) => ({
    event: { type: 'stream_event', event: { type: 'content_block_delta', delta } },
    piece: true,
  })
  if (step.do === 'think') return [piece({ type: 'thinking_delta', thinking: step.text })]
  if (step.do === 'say') {
    // Each text ends its paragraph, or two streamed ones would run into each other.
    const pieces = [...wordsOf(step.text), '\n\n'].map((text) => piece({ type: 'text_delta', text }))
    // The whole text once more, after its pieces. It is marked as a piece itself so that it
    // follows them without a full pause.
    return [...pieces, { ...message('assistant', { type: 'text', text: step.text }), piece: true }]
  }
  const call = toolCallOf(step)
  if (!call) return []
  // The result names its call by `id`, so both lines need the same one.
  return [
    message('assistant', { type: 'tool_use', id, name: call.name, input: call.input }),
    message('user', { type: 'tool_result', tool_use_id: id, content: call.result, is_error: call.failed }),
  ]
}

const codex: Dialect = (step, id) => {
  const item = (type: string, fields: object) => ({
    event: { type: `item.${type}`, item: { id, ...fields } },
  })
  // Both lines carry the step's `id`, which shows that the second completes the first.
  const command = (line: string, output: string) => [
    item('started', { type: 'command_execution', command: line }),
    item('completed', { type: 'command_execution', command: line, aggregated_output: output }),
  ]
  switch (step.do) {
    case 'think':
      return [item('completed', { type: 'reasoning', text: step.text })]
    case 'say':
      return [item('completed', { type: 'agent_message', text: step.text })]
    // There is no line of its own for reading: a file is shown as a command, such as `cat
    // till/menu.js`.
    case 'read':
      return command(`cat ${step.path}`, step.result)
    case 'run':
      return command(step.command, step.result)
    case 'edit':
      return [item('completed', { type: 'file_change', changes: [{ kind: 'update', path: step.path }] })]
    default:
      return []
  }
}

const opencode: Dialect = (step, id) => {
  if (step.do === 'say' || step.do === 'think') {
    const type = step.do === 'say' ? 'text' : 'reasoning'
    return [{ event: { type, part: { id, type, text: step.text } } }]
  }
  const call = toolCallOf(step)
  // The tool names come from `toolCallOf` and are put in lower case here: "Bash" becomes "bash".
  const part = call && { id, type: 'tool', tool: call.name.toLowerCase(), state: { input: call.input } }
  return part ? [{ event: { type: 'tool_use', part } }] : []
}

const dataEvents: Dialect = (step) => {
  if (step.do === 'think') return [{ event: { type: 'thought', data: step.text } }]
  if (step.do === 'say')
    return wordsOf(step.text).map((data) => ({ event: { type: 'text', data }, piece: true }))
  const call = toolCallOf(step)
  return call ? [{ event: { type: 'tool_call', toolName: call.name, rawInput: call.input } }] : []
}

/**
 * The key is the driver without its last "-cli" or "-chat": "claude-chat" gives "claude", and
 * "opencode-local-cli" gives "opencode-local". "auto" has no such ending and finds nothing.
 */
const DIALECTS = new Map(
  Object.entries({ claude, codex, google: dataEvents, grok: dataEvents, 'opencode-local': opencode }),
)

/** Null for a driver that no runner has. */
export const dialectOf = (driver: string): Dialect | null =>
  DIALECTS.get(/^(.+)-(?:cli|chat)$/.exec(driver)?.[1] ?? '') ?? null

/**
 * What a step itself can tell of an item; `Agents.write` adds the number and the time.
 */
export type Entry = Pick<TranscriptItem, 'kind' | 'text' | 'tool' | 'failed'>

/** A step as a session's transcript keeps it. */
export function entriesOf(step: Step): Entry[] {
  if (step.do === 'say') return [{ kind: 'assistant', text: step.text }]
  if (step.do === 'fail') return [{ kind: 'system', text: step.error }]
  // Thinking and lingering leave no trace in the transcript, while a tool step leaves two items,
  // the call and its result.
  const call = toolCallOf(step)
  if (!call) return []
  return [
    { kind: 'tool', tool: call.name, text: JSON.stringify(call.input) },
    { kind: 'tool_result', tool: call.name, text: call.result, failed: call.failed },
  ]
}
