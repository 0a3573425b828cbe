/*
 * Turns the raw output lines of agent runs into numbered transcript items. A line is parsed as
 * JSON and handed to the reader of its dialect, which gives entries and remembers calls it has
 * seen; `runLog` numbers them and keeps them for the next call. `chainReader` holds one such log
 * for each place in a chain and puts the person's ask before the items of each run. Lines have to
 * be read in order, since later ones refer back to earlier ones.
 */
import { type Fields, fieldsOf, isFields, parseJson } from '../json'
import { fields, list, rows, text } from '../read'
import { askOfInstruction, type TaskAgent } from './runChains'
import type { TranscriptItem } from './threads'

/** One run of a chain, with its output so far. */
export interface ChainRun {
  instruction: string
  lines: readonly string[]
  dialect?: TaskAgent
}

const ANSWER_KEYS = ['summary', 'message', 'answer', 'result', 'note', 'explanation']
const FILE_KEYS = ['files_changed', 'files', 'changed_files']
const UNTOLD_KEYS = new Set([...FILE_KEYS, 'status', 'committed'])

/**
 * Gives one line or none, for `flatMap`: `tests_pass: true` becomes `tests pass: yes`. Null is
 * left out along with objects and lists, as its type is `object` too.
 */
function factLine([key, value]: [string, unknown]): string[] {
  if (UNTOLD_KEYS.has(key) || typeof value === 'object') return []
  return [`${key.replaceAll('_', ' ')}: ${value === true ? 'yes' : value === false ? 'no' : value}`]
}

/** An answer as a person reads it, also when the agent gave it as a JSON object. */
export function readableAnswer(answer: string): string {
  // Plain text gives false here without being parsed, and then goes back unchanged.
  const said = answer.trimStart().startsWith('{') && parseJson(answer.trim())
  if (!isFields(said)) return answer
  const files = FILE_KEYS.map((key) => said[key]).find(Array.isArray) ?? []
  const names = files.map((file) => text(file) ?? JSON.stringify(file)).join(', ')
  const main =
    ANSWER_KEYS.map((key) => text(said[key])).find((value) => value?.trim()) ??
    Object.entries(said).flatMap(factLine).join('\n')
  // When neither an answer nor a file is found, as in an object with just a `status`, the raw JSON
  // is shown rather than nothing.
  return [main, files.length > 0 && `Files: ${names}`].filter(Boolean).join('\n\n') || answer
}

type Entry = Pick<TranscriptItem, 'kind' | 'text' | 'tool' | 'failed'>

const words = (value: unknown) => text(value) ?? ''

const answerOf = (value: unknown): Entry[] =>
  words(value).trim() ? [{ kind: 'assistant', text: readableAnswer(words(value)) }] : []

const resultText = (content: unknown): string =>
  text(content) ??
  rows(fields)(content)
    .map((part) => words(part.text))
    .filter(Boolean)
    .join('\n')

function claudeLog(): (line: Fields) => Entry[] {
  // A result names its call by id alone, so the tool's name has to be kept from the earlier line.
  const toolOfCall = new Map<unknown, string>()
  const fromAgent = (part: Fields): Entry[] => {
    if (part.type === 'text') return answerOf(part.text)
    if (part.type !== 'tool_use') return []
    const tool = words(part.name) || 'tool'
    toolOfCall.set(part.id, tool)
    return [{ kind: 'tool', tool, text: JSON.stringify(part.input ?? {}) }]
  }
  const fromTool = (part: Fields): Entry[] => {
    if (part.type !== 'tool_result') return []
    const tool = toolOfCall.get(part.tool_use_id)
    // Keys are left out rather than set to undefined, so an item carries `tool` and `failed` just
    // when they apply.
    const marks = { ...(tool && { tool }), ...(part.is_error === true && { failed: true }) }
    return [{ kind: 'tool_result', text: resultText(part.content), ...marks }]
  }
  return ({ type, message }) => {
    const parts = rows(fields)(fieldsOf(message).content)
    return type === 'assistant' ? parts.flatMap(fromAgent) : type === 'user' ? parts.flatMap(fromTool) : []
  }
}

function codexLog(): (line: Fields) => Entry[] {
  const started = new Set<string>()
  const completed = new Set<string>()
  // Tests and marks in one step: true the first time an id is seen, false after that.
  const isFirst = (seen: Set<string>, id: string) => !seen.has(id) && !!seen.add(id)
  return ({ type, item }) => {
    if (!isFields(item)) return []
    const id = words(item.id)
    const ends = type === 'item.completed' && isFirst(completed, id)
    if (item.type === 'command_execution') {
      const entries: Entry[] = []
      // `isFirst` stands last because it marks the id; an update event must not use it up. After a
      // start, the completion adds just the output; without a start, it gives the command as well.
      if ((ends || type === 'item.started') && isFirst(started, id))
        entries.push({ kind: 'tool', tool: 'shell', text: JSON.stringify({ command: words(item.command) }) })
      if (ends) entries.push({ kind: 'tool_result', tool: 'shell', text: words(item.aggregated_output) })
      return entries
    }
    if (!ends) return []
    if (item.type === 'agent_message') return answerOf(item.text)
    const changes = item.type === 'file_change' && list(fields)(item.changes)
    if (!changes) return []
    const told = changes.map(({ kind, path }) => `${words(kind)} ${words(path)}`.trim())
    return [{ kind: 'tool', tool: 'file_change', text: told.join(', ') }]
  }
}

/** The transcript of one run so far, which further lines can be added to. */
function runLog(dialect: string, firstSeq: number) {
  // A dialect other than `claude` is read as codex.
  const read = dialect === 'claude' ? claudeLog() : codexLog()
  const items: TranscriptItem[] = []
  let known: readonly string[] = []
  return {
    // A log can be continued if the lines read so far still stand at the front, and its number and
    // dialect are unchanged. Output that became shorter fails too, as the missing lines compare as
    // undefined.
    isStartOf: (lines: readonly string[], seq: number, other: string) =>
      seq === firstSeq && other === dialect && known.every((line, index) => line === lines[index]),
    itemsOf(lines: readonly string[]): TranscriptItem[] {
      for (const line of lines.slice(known.length))
        for (const entry of read(fieldsOf(parseJson(line))))
          items.push({ seq: firstSeq + items.length, ...entry })
      // The array is kept, not copied, so grown output has to come as a new array; lines pushed
      // onto the same one would count as known.
      known = lines
      // This is the log's own array, which later calls add to; `chainReader` copies it through
      // `concat`.
      return items
    },
  }
}

/** The output lines of one run as a transcript, numbered from `firstSeq`. */
export const runLinesToItems = (lines: readonly string[], dialect: string, firstSeq = 0): TranscriptItem[] =>
  runLog(dialect, firstSeq).itemsOf(lines)

/** `runChainItems` for a chain that grows: called again, it reads only the lines that are new. */
export function chainReader(): (runs: readonly ChainRun[]) => TranscriptItem[] {
  const logs: ReturnType<typeof runLog>[] = []
  return (runs) =>
    runs.reduce<TranscriptItem[]>((items, { instruction, lines, dialect = 'claude' }, index) => {
      const seq = items.length
      // The ask takes `seq`, so the output starts one later. When an earlier run gains an item,
      // the runs after it shift and are read from the start again.
      const log = logs[index]?.isStartOf(lines, seq + 1, dialect) ? logs[index] : runLog(dialect, seq + 1)
      logs[index] = log
      return items.concat({ seq, kind: 'user', text: askOfInstruction(instruction) }, log.itemsOf(lines))
    }, [])
}

/** A chain as one transcript: each ask of the person, and what the agent made of it. */
export const runChainItems = (runs: readonly ChainRun[]): TranscriptItem[] => chainReader()(runs)
