import type { ImportMapNode } from '../canvas/importMap'
import { type Fields, isFields, parseJson } from '../json'

/** The prompt of a run about one unit of an import map: "explain", "verify", or anything else for a proposal. */
export function buildInstruction(
  kind: string,
  { name, path, status, why }: Pick<ImportMapNode, 'name' | 'path' | 'status' | 'why'>,
): string {
  const unit = name ? `"${name}" in ${path}` : path
  const belief = `The import map currently believes it is ${status} (${why}).`
  switch (kind) {
    case 'explain':
      return [
        `Explain the code unit ${unit} of this repository.`,
        'Read the file and enough of its direct dependencies to be accurate.',
        `Do NOT modify any files. ${belief}`,
        'Expected output keys: summary (2-4 plain sentences), blade ("pure" or "effect" — your own verdict), reasons (why, naming the concrete doors/calls if any).',
      ].join(' ')
    case 'verify':
      return [
        `Verify the code unit ${unit} of this repository.`,
        'Read its code and its tests; if a narrowly-scoped test command exists, run it.',
        `Look for real bugs and for blade misclassification. ${belief}`,
        'Do not fix anything — report. Expected output keys: verdict ("ok" or "issues"), findings (plain sentences; empty string when clean), blade ("pure" or "effect" — your own verdict).',
      ].join(' ')
    default:
      return [
        `Propose a change for the code unit ${unit} of this repository as a Corvane block graph.`,
        `${belief} Read the unit and its direct dependencies first.`,
        `Design blocks with typed ports; mark each block's side ("pure" or "effect") honestly.`,
        '"kind" is one of "deterministic"|"non-deterministic"|"compute"|"data"|"repository"|"integration".',
        'Law: a "pure" block must have kind "deterministic" — pure logic is deterministic by definition.',
        'Do NOT execute anything and do NOT modify files outside your worktree.',
        'Expected output keys: flow (a JSON OBJECT of shape {"id","root","blocks":[{id,name,kind,side,inputs,outputs,refs}]}, "root" is the id of the entry block, ports are {name,type,required?}, refs are {kind:"uses"|"contains",to}), rationale (2-4 plain sentences), blade ("pure" or "effect" for the change as a whole).',
      ].join(' ')
  }
}

function withFlow(json: string): Fields | null {
  const value = parseJson(json)
  return isFields(value) && 'flow' in value ? value : null
}

/** The last JSON object of a text that has the key "flow". Braces inside its strings count like any other. */
function lastJsonObject(text: string): Fields | null {
  const opened: number[] = []
  const spans: [start: number, end: number][] = []
  for (const { 0: brace, index } of text.matchAll(/[{}]/g)) {
    if (brace === '{') opened.push(index)
    else if (opened.length) spans.push([opened.pop()!, index + 1])
  }
  for (const [start, end] of spans.reverse()) {
    const found = withFlow(text.slice(start, end))
    if (found) return found
  }
  return null
}

/** The record with the proposed flow: the run's final result when it is one, else the last one in its answer. */
export const parseProposeReply = (result: string | null | undefined, text: string): Fields | null =>
  withFlow(result ?? '') ?? lastJsonObject(text)
