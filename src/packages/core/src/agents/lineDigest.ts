import { type Fields, fieldsOf, isFields, parseJson, withoutGaps } from '../json'
import { fields, filled, list, text } from '../read'

/** Whose lines are read. It decides only whether a line that is not JSON is text or noise. */
export type AgentDialect = 'claude' | 'codex' | 'opencode' | 'any' | (string & {})

/** A tool that the agent starts, with its most telling argument. */
export interface ToolAction {
  name: string
  detail?: string
}

/** What one line of an agent tool says: at most one of text, thinking, action and result. */
export interface LineDigest {
  text?: string
  thinking?: string
  action?: ToolAction
  result?: string
  /** The text or thinking is a streamed piece, not a whole message. */
  delta?: true
  /** The item that a whole text belongs to; a later line may repeat it grown longer. */
  id?: string
}

const DETAIL_KEYS = [
  'filePath',
  'file_path',
  'target_file',
  'path',
  'notebookPath',
  'notebook_path',
  'command',
  'pattern',
  'query',
  'url',
  'prompt',
]

function actionOf(name: unknown, input: unknown): LineDigest {
  const given = fieldsOf(input)
  const detail = DETAIL_KEYS.map((key) => text(given[key])?.trim()).find(Boolean)
  return { action: withoutGaps({ name: text(name)?.trim() || 'tool', detail }) }
}

type Voice = 'text' | 'thinking'

const streamed = (voice: Voice, piece: unknown): LineDigest =>
  filled(piece) ? { [voice]: piece, delta: true } : {}

/** Null when the value is no text, so that the next rule gets its turn. */
function whole(voice: Voice, value: unknown, id?: unknown): LineDigest | null {
  return typeof value === 'string' ? { [voice]: value, ...(id ? { id: String(id) } : {}) } : null
}

const shell = (command: unknown): LineDigest | null =>
  typeof command === 'string' ? { action: { name: 'shell', detail: command } } : null

function partialMessage(event: Fields): LineDigest {
  const delta = fieldsOf(event.delta)
  const block = fieldsOf(event.content_block)
  if (event.type === 'content_block_delta') {
    if (delta.type === 'text_delta') return streamed('text', delta.text)
    if (delta.type === 'thinking_delta') return streamed('thinking', delta.thinking)
  }
  const startsTool = event.type === 'content_block_start' && block.type === 'tool_use'
  return startsTool ? actionOf(block.name, block.input) : {}
}

function wholeMessage(parts: Fields[]): LineDigest {
  for (const voice of ['text', 'thinking'] as const) {
    const said = parts.map((part) => (part.type === voice && text(part[voice])) || '').join('')
    if (said) return { [voice]: said }
  }
  const call = parts.find((part) => part.type === 'tool_use' && typeof part.name === 'string')
  return call ? actionOf(call.name, call.input) : {}
}

function claudeEvent(line: Fields): LineDigest | null {
  if (line.type === 'stream_event') return partialMessage(fieldsOf(line.event))
  const parts = line.type === 'assistant' && list(fields)(fieldsOf(line.message).content)
  if (parts) return wholeMessage(parts)
  return line.type === 'result' && typeof line.result === 'string' ? { result: line.result } : null
}

function dataEvent({ type, data, toolName, rawInput }: Fields): LineDigest | null {
  if (type === 'text' && typeof data === 'string') return streamed('text', data)
  if (type === 'thought' && typeof data === 'string') return streamed('thinking', data)
  return type === 'tool_call' && typeof toolName === 'string' ? actionOf(toolName, rawInput) : null
}

function codexEvent(line: Fields): LineDigest | null {
  const item = fieldsOf(line.item)
  const msg = fieldsOf(line.msg)
  return (
    (item.type === 'agent_message' && whole('text', item.text, item.id)) ||
    (msg.type === 'agent_message' && whole('text', msg.message)) ||
    (item.type === 'reasoning' && whole('thinking', item.text, item.id)) ||
    (msg.type === 'agent_reasoning' && whole('thinking', msg.text ?? msg.message)) ||
    (item.type === 'command_execution' && shell(item.command)) ||
    (msg.type === 'exec_command_begin' && shell(msg.command)) ||
    null
  )
}

function opencodeEvent(line: Fields): LineDigest | null {
  const part = fieldsOf(line.part)
  if (line.type === 'text' && part.type === 'text') return whole('text', part.text, part.id)
  if (line.type === 'reasoning' && part.type === 'reasoning') return whole('thinking', part.text, part.id)
  const isTool = line.type === 'tool_use' && part.type === 'tool'
  return isTool ? actionOf(part.tool, fieldsOf(part.state).input) : null
}

/** Reads one output line of any agent tool. */
export function digestLine(line: string, dialect: AgentDialect = 'any'): LineDigest {
  const value = parseJson(line)
  if (value === undefined) {
    const isNoise = dialect === 'claude' || dialect === 'opencode' || !line.trim()
    return isNoise ? {} : { text: line.trim() }
  }
  if (!isFields(value)) return {}
  return claudeEvent(value) ?? dataEvent(value) ?? codexEvent(value) ?? opencodeEvent(value) ?? {}
}
