/*
 * Interprets the input and result of an agent's tool calls, which arrive as text. `toolLine` sums
 * a call up in one line, `editsOfTool` gives the file changes that it describes, and
 * `resultFailed` looks for signs of failure in the answer. Input may be a JSON object, a bare
 * patch or JSON that was cut short, so the first two try to parse it and then fall back to
 * searching the raw text. Nothing here opens the files themselves; diffs rest on what the call
 * says.
 */
import { type Fields, fieldsOf, isFields, parseJson } from '../../json'
import { readJson, rows, text } from '../../read'
import { clip } from '../../text/wording'
import { PATCH_START, parseApplyPatch } from '../edits/applyPatch'
import { type FileEdit, fileEdit, lineDiff } from '../edits/hunks'
import { firstWords, relPath } from './shortTexts'

export interface ToolEdit extends FileEdit {
  /** The input was cut short, so only the path is known. */
  partial: boolean
}

const words = (value: unknown) => text(value) ?? ''

const looksLikeObject = (input: string) => input.trimStart().startsWith('{')

/**
 * Null stands for plain text and for broken JSON alike; callers then turn to `fieldOfClipped`.
 */
function parsedInput(input: string): Fields | null {
  const value = looksLikeObject(input) && parseJson(input.trim())
  return isFields(value) ? value : null
}

/** A text field of an input that was cut short, when the field stands whole before the cut. */
function fieldOfClipped(input: string, name: string): string {
  // The closing quote must be there, so a value that was itself cut gives an empty string instead
  // of half a path. Escaped characters are matched in pairs, which keeps \" from ending the value,
  // and `readJson` then undoes the escapes.
  const literal = new RegExp(`"${name}"\\s*:\\s*"((?:[^"\\\\]|\\\\.)*)"`).exec(input)?.[1] ?? ''
  return readJson(`"${literal}"`, text) ?? literal
}

/** The command line of a shell call, without the shell that merely wraps it. */
function commandOf(command: unknown): string {
  if (typeof command === 'string') return command
  const parts = rows(text)(command)
  // Drops the first two parts only for sh, bash or zsh, with or without a folder, followed by -c
  // or -lc. ["/usr/bin/zsh", "-c", "ls"] gives "ls", while ["fish", "-c", "ls"] stays "fish -c
  // ls".
  const isWrapped = parts.length > 2 && /(^|\/)(ba|z)?sh$/.test(parts[0]!) && /^-l?c$/.test(parts[1]!)
  return parts.slice(isWrapped ? 2 : 0).join(' ')
}

function patchedFiles(input: string, parsed: Fields | null): FileEdit[] {
  if (!input.includes(PATCH_START)) return []
  // A field may hold the patch as one string or as one argument in a list, and `flat` makes both a
  // list. When no part holds the start of a patch, the raw input is read as the patch.
  const given = rows(text)([parsed?.command ?? parsed?.cmd ?? parsed?.input].flat())
  return parseApplyPatch(given.find((part) => part.includes(PATCH_START)) ?? input)
}

/** The summary of a call to a tool that is known; null for any other. */
function knownSummary(tool: string, input: string, root?: string): string | null {
  const parsed = parsedInput(input)
  // Works for whole and cut input: a field that parsing did not yield as text is searched for in
  // the raw input.
  const value = (name: string) => text(parsed?.[name]) ?? fieldOfClipped(input, name)
  const path = (name: string) => relPath(value(name), root)
  switch (tool) {
    case 'Read':
      return `Read ${path('file_path')}`
    case 'Edit':
    case 'MultiEdit':
      return `Edited ${path('file_path')}`
    case 'Write':
      return `Wrote ${path('file_path')}`
    case 'NotebookEdit':
      return `Edited ${path('notebook_path')}`
    case 'Bash':
    case 'shell':
    case 'exec_command':
    case 'local_shell':
    case 'container.exec': {
      const command = commandOf(parsed?.command ?? parsed?.cmd) || fieldOfClipped(input, 'command')
      return `Ran ${firstWords(command) || 'a command'}`
    }
    case 'Grep':
      return `Searched for ${value('pattern')}`
    case 'Glob':
      return `Listed ${value('pattern')}`
    case 'LS':
      return `Listed ${path('path')}`
    case 'WebFetch':
      return `Fetched ${words(parsed?.url)}`
    case 'WebSearch':
      return `Searched the web for ${words(parsed?.query)}`
    case 'Task':
    case 'Agent':
      return `Agent: ${words(parsed?.description) || firstWords(words(parsed?.prompt))}`
    case 'TodoWrite':
    case 'update_plan':
      return PLAN_UPDATED
    case 'apply_patch': {
      const paths = patchedFiles(input, parsed).map((file) => relPath(file.path, root))
      return `Edited ${paths.join(', ') || 'files'}`
    }
    default:
      return null
  }
}

const PLAN_UPDATED = 'Updated the plan'

/** A tool call in one line. */
export function toolLine(tool: string, input: string, root?: string, limit = 96): string {
  // A known tool is summed up by its fields only if the input looks like an object; `apply_patch`
  // is exempt because its input can be the bare patch. Anything else becomes the tool's name and
  // the first words, as in "tool: plain" for a nameless call.
  const known = looksLikeObject(input) || tool === 'apply_patch' ? knownSummary(tool, input, root) : null
  if (known === PLAN_UPDATED) return known
  return clip(known ?? [tool || 'tool', firstWords(input)].filter(Boolean).join(': '), limit)
}

/**
 * A missing text counts as empty, so an edit with only a new string reads as a pure addition.
 */
const replacement = (edit: Fields) => lineDiff(words(edit.old_string), words(edit.new_string))

/**
 * Write and NotebookEdit carry no earlier text, so they are compared with nothing and their whole
 * content counts as added.
 */
const EDITORS = new Map<string, (input: Fields) => FileEdit['hunks']>([
  ['Edit', (input) => [replacement(input)]],
  ['MultiEdit', (input) => rows(fieldsOf)(input.edits).map(replacement)],
  ['Write', (input) => [lineDiff('', words(input.content))]],
  ['NotebookEdit', (input) => [lineDiff('', words(input.new_source))]],
])

/** The edits that a tool call describes. */
export function editsOfTool(tool: string, input: string): ToolEdit[] {
  const hunksOf = EDITORS.get(tool)
  // A patch may come through a tool that is no editor, such as a shell, so its start marker is
  // looked for too. An editor goes by its own fields even if the text it writes contains that
  // marker.
  if (!hunksOf && !input.includes(PATCH_START)) return []
  const parsed = parsedInput(input)
  if (!hunksOf) return patchedFiles(input, parsed).map((edit) => ({ ...edit, partial: false }))
  const pathField = tool === 'NotebookEdit' ? 'notebook_path' : 'file_path'
  if (parsed) {
    const change = tool === 'Write' ? 'created' : 'modified'
    return [{ ...fileEdit(words(parsed[pathField]), change, hunksOf(parsed)), partial: false }]
  }
  // Without whole input there are no hunks, so the file is listed with no lines counted, and as
  // modified even for Write. If the path was cut as well, there is no edit at all.
  const path = fieldOfClipped(input, pathField)
  return path ? [{ ...fileEdit(path, 'modified', []), partial: true }] : []
}

const FAILURES = [
  /^(<tool_use_error>|[Ee]rror:)/,
  /^apply_patch verification failed/i,
  /^This (Bash )?command (requires approval|contains multiple operations\. The following parts? requires? approval)/,
  /"exit_code"\s*:\s*[1-9]/,
]

/** Whether the result of a tool call tells of a failure. */
export function resultFailed(result: string): boolean {
  // Only the start is searched, which bounds the work on long output and ignores an exit code
  // quoted further down. Trimming lets the patterns that begin with ^ match after leading blanks.
  const start = result.trimStart().slice(0, 2048)
  return FAILURES.some((failure) => failure.test(start))
}
