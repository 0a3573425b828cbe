import { fieldsOf } from '../json'
import { block, filled, maybe, number, or, type Read, record, rows, text } from '../read'

// The protocol counts lines and columns from 0; everything read here counts from 1.

export interface LspDiagnostic {
  sev: 'error' | 'warn' | 'info'
  file: string
  line: number
  col: number
  /** The first line of the message. */
  msg: string
  endLine?: number
  endCol?: number
}

export interface LspTarget {
  path: string
  line: number
  col: number
}

function decoded(path: string): string {
  const segments = path.split('/').map((segment) => {
    try {
      return decodeURIComponent(segment)
    } catch {
      return segment
    }
  })
  return segments.join('/')
}

/** The path in the workspace that a server's address names; null for any other address. */
export function relOf(rootUri: string, uri: unknown): string | null {
  const root = `${rootUri}/`
  const address = text(uri) ?? ''
  if (address.startsWith(root)) return decoded(address.slice(root.length))
  // The root is sent as it is, but servers encode it when it has a blank or a letter beyond ASCII.
  const plain = decoded(address)
  return plain.startsWith(root) ? plain.slice(root.length) : null
}

const fromOne = (value: unknown) => (number(value) ?? 0) + 1
const position = { line: fromOne, character: fromOne }
const range = block({ start: block(position), end: maybe(record(position)) })

const diagnostics = rows(record({ severity: maybe(number), message: or(text, ''), range }))

export const diagnosticsOf = (file: string, sent: unknown): LspDiagnostic[] =>
  diagnostics(sent).map(({ severity, message, range: { start, end } }) => ({
    sev: severity === 1 ? 'error' : severity === 2 ? 'warn' : 'info',
    file,
    line: start.line,
    col: start.character,
    msg: message.split('\n', 1)[0] ?? '',
    ...(end && { endLine: end.line, endCol: end.character }),
  }))

/** The definitions inside the workspace, from a location, a link or a list of them. */
export const targetsOf = (rootUri: string, result: unknown): LspTarget[] =>
  [result].flat().flatMap((entry) => {
    const place = fieldsOf(entry)
    const path = relOf(rootUri, place.targetUri ?? place.uri)
    const { start } = range(place.targetSelectionRange ?? place.targetRange ?? place.range)
    return path === null ? [] : [{ path, line: start.line, col: start.character }]
  })

const completion = record({ label: filled }, { keepRest: true })
export type LspCompletion = Read<typeof completion> & Record<string, unknown>

export const completionsOf = (result: unknown): LspCompletion[] =>
  rows(completion)(Array.isArray(result) ? result : fieldsOf(result).items)

export function hoverText(contents: unknown): string {
  if (Array.isArray(contents)) return contents.map(hoverText).filter(Boolean).join('\n\n')
  return text(contents) ?? text(fieldsOf(contents).value) ?? ''
}
