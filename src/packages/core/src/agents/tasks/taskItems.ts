/*
 * Reads a transcript in order and gives the items that a task view lists. Messages and notices
 * become one item each, while a tool call becomes one step, or one for each file that it edits.
 * The steps of a call also wait in a queue until a later result is written onto them. What was
 * read from a call is remembered between builds, so callers get copies that they may change.
 */
import type { TranscriptItem } from '../threads'
import { relPath } from './shortTexts'
import { editsOfTool, resultFailed, type ToolEdit, toolLine } from './toolCalls'

interface Placed {
  key: string
  seq: number
  at?: string
}

interface Step extends Placed {
  tool: string
  result?: string
  failed: boolean
}

export type ToolItem = Step & { kind: 'tool'; summary: string; detail: string }
export type EditItem = Step & ToolEdit & { kind: 'edit' }
export type StepItem = ToolItem | EditItem

export type TaskItem =
  | (Placed & { kind: 'user' | 'agent'; text: string })
  | (Placed & { kind: 'notice'; tone: 'info' | 'error'; text: string; event?: unknown })
  | StepItem

const placeOf = ({ seq, at }: TranscriptItem): Placed => ({ key: String(seq), seq, ...(at && { at }) })

function readCall(call: TranscriptItem, project?: string): StepItem[] {
  const { tool = '', text } = call
  const step = { ...placeOf(call), tool, failed: false }
  const edits = editsOfTool(tool, text)
  if (!edits.length) return [{ ...step, kind: 'tool', summary: toolLine(tool, text, project), detail: text }]
  // A call with several edits needs a key for each: call 1 with two files gives "1:0" and "1:1",
  // while a single edit keeps "1".
  return edits.map((edit, index) => ({
    ...step,
    ...edit,
    kind: 'edit',
    key: edits.length > 1 ? `${step.key}:${index}` : step.key,
    path: relPath(edit.path, project),
  }))
}

/** A thread is built anew with every page, and reading a call may mean comparing two long texts. */
const readCalls = new WeakMap<TranscriptItem, { project?: string; steps: StepItem[] }>()

/**
 * The cache goes by the identity of the entry, and a changed project means a new reading because
 * paths and summaries depend on it. Steps are copied since `taskItemsOf` writes results onto them,
 * which would otherwise show up in threads built earlier.
 */
function stepsOf(call: TranscriptItem, project?: string): StepItem[] {
  let known = readCalls.get(call)
  if (!known || known.project !== project) {
    known = { project, steps: readCall(call, project) }
    readCalls.set(call, known)
  }
  return known.steps.map((step) => ({ ...step }))
}

/** A transcript as the items of a task: every tool call is joined with its result. */
export function taskItemsOf(transcript: readonly TranscriptItem[], project?: string): TaskItem[] {
  const items: TaskItem[] = []
  const waiting: StepItem[][] = []

  function takeResult(entry: TranscriptItem): void {
    const { tool = '', text } = entry
    const outcome = { result: text, failed: entry.failed === true || resultFailed(text) }
    // The oldest waiting call of the same tool takes the result, or the oldest of any tool when
    // the result names none. The first step is enough to compare, as the steps of one call share
    // their tool.
    const index = waiting.findIndex(([step]) => !tool || step?.tool === tool)
    if (index < 0) {
      const summary = toolLine(tool ? `${tool} result` : 'result', text)
      items.push({ ...placeOf(entry), kind: 'tool', tool, summary, detail: '', ...outcome })
    } else for (const step of waiting.splice(index, 1)[0]!) Object.assign(step, outcome)
  }

  for (const entry of transcript) {
    const { kind, text, event } = entry
    if (kind === 'user' || kind === 'assistant') {
      items.push({ ...placeOf(entry), kind: kind === 'user' ? 'user' : 'agent', text })
    } else if (kind === 'system') {
      const told = { text: text.trim(), ...(event ? { event } : {}) }
      const tone = event || /^conversation compacted$/i.test(told.text) ? 'info' : 'error'
      items.push({ ...placeOf(entry), kind: 'notice', tone, ...told })
    } else if (kind === 'tool') {
      const steps = stepsOf(entry, project)
      items.push(...steps)
      // These are the same objects as in `items`, so a result assigned to them later appears in
      // the list.
      waiting.push(steps)
    } else if (kind === 'tool_result') takeResult(entry)
  }
  return items
}
