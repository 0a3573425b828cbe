import { getFormattedTokens, type Transform } from 'sucrase'

const MAY_HAVE_ONE = /\b(namespace|module)\s+[^\s{}()'"`;]+\s*\{/
/** A token's line and column, its kind and its text. The name of a property is a "name", even if it reads "class". */
const TOKEN = /^(\d+):(\d+)-\S+ +(\S+) +(\S+)/
const VALUES = ['const', 'let', 'var', 'function', 'class', 'enum']

interface Block {
  /** Written with `declare`: it only describes what exists elsewhere. */
  isDeclared: boolean
  line: number
  column: number
}

/**
 * The compiler takes each TypeScript namespace for a block of types and leaves it out. This finds the first one that
 * has values, without which the script would do something else.
 */
export function droppedNamespace(source: string, transforms: Transform[]): Block | null {
  if (!MAY_HAVE_ONE.test(source)) return null
  const tokens = getFormattedTokens(source, { transforms })
    .split('\n')
    .flatMap((row) => {
      const [, line, column, kind, text] = TOKEN.exec(row) ?? []
      return kind ? [{ line: Number(line), column: Number(column), kind, text }] : []
    })

  function opensNamespace(index: number): boolean {
    if (!['namespace', 'module'].includes(tokens[index]?.text ?? '')) return false
    let last = index + 1
    while (tokens[last + 1]?.kind === '.') last += 2
    return tokens[last]?.kind === 'name' && tokens[last + 1]?.kind === '{'
  }

  /** The blocks around a token. Those outside of any namespace are null. */
  const blocks: (Block | null)[] = []
  let next: Block | null = null
  for (const [index, { line, column, kind }] of tokens.entries()) {
    const block = blocks.at(-1) ?? null
    const isDeclared = tokens[index - 1]?.kind === 'declare'
    if (kind === 'declare') next = { isDeclared: true, line, column }
    else if (opensNamespace(index)) next = block ?? { isDeclared, line, column }
    else if (kind === '{' || kind === '${') {
      blocks.push(next ?? block)
      next = null
    } else if (kind === '}') blocks.pop()
    else if (block && !block.isDeclared && !isDeclared && VALUES.includes(kind)) return block
  }
  return null
}
