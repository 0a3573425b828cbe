import { type Transform, transform } from 'sucrase'
import { tokensOf } from './tokens'

const MAY_HAVE_ONE = /\b(namespace|module)\s+[^\s{}()'"`;]+\s*\{/
/** All that the compiler may leave of a block that holds only types. */
const REMAINS = /\/\*[\s\S]*?\*\/|\/\/.*|\bexport\b|[;\s]/g

interface Place {
  line: number
  column: number
}

/**
 * The compiler takes each TypeScript namespace for a block of types and leaves it out. This finds the first one that
 * does something, without which the script would give another answer.
 */
export function droppedNamespace(source: string, transforms: Transform[]): Place | null {
  if (!MAY_HAVE_ONE.test(source)) return null
  const tokens = tokensOf(source, transforms)
  const lines = source.split('\n')

  /** The index of the brace that opens a namespace's block; 0 where none begins. */
  function blockOf(index: number): number {
    const { text } = tokens[index]!
    const isGlobal = text === 'global' && tokens[index - 1]?.kind === 'declare'
    if (!isGlobal && text !== 'namespace' && text !== 'module') return 0
    // A variable of that name, whose type is asserted.
    if (/^(as|satisfies)$/.test(tokens[index + 1]?.text ?? '')) return 0
    let at = index + 1
    while (['name', 'string', '.'].includes(tokens[at]?.kind ?? '')) at += 1
    return tokens[at]?.kind === '{' && (isGlobal || at > index + 1) ? at : 0
  }

  function endOf(open: number): number {
    let depth = 0
    for (let at = open; at < tokens.length; at += 1) {
      const kind = tokens[at]?.kind
      if (kind === '{' || kind === '${') depth += 1
      else if (kind === '}') depth -= 1
      if (depth === 0) return at
    }
    return tokens.length - 1
  }

  function textBetween(open: number, end: number): string {
    const [from, to] = [tokens[open]!, tokens[end]!]
    const rows = lines.slice(from.line - 1, to.line)
    rows[rows.length - 1] = rows.at(-1)!.slice(0, to.column - 1)
    return rows.join('\n').slice(from.column)
  }

  for (let index = 0; index < tokens.length; index += 1) {
    const open = blockOf(index)
    if (!open) continue
    const end = endOf(open)
    const isDeclared = tokens[index - 1]?.kind === 'declare'
    if (!isDeclared && doesSomething(textBetween(open, end), transforms)) return tokens[index]!
    index = end
  }
  return null
}

/** Whether the compiler leaves anything of a namespace's body when that is a script of its own. */
function doesSomething(body: string, transforms: Transform[]): boolean {
  const types = transforms.filter((one) => one !== 'imports')
  const { code } = transform(body, { transforms: types, disableESTransforms: true })
  return code.replace(REMAINS, '') !== '' || droppedNamespace(body, types) !== null
}
