type Table = Record<string, unknown>

const QUOTED = /"(?:[^"\\]|\\.)*"|'[^']*'/g

/** The text at its own length with the quoted stretches blanked, so that nothing in them is taken for syntax. */
const syntaxOf = (text: string) => text.replace(QUOTED, (quoted) => '_'.repeat(quoted.length))

function withoutComment(line: string): string {
  const at = syntaxOf(line).search(/(^|\s)#/)
  return (at < 0 ? line : line.slice(0, at)).trim()
}

const depthStep = (char: string) => Number('[{'.includes(char)) - Number(']}'.includes(char))

const balance = (text: string) => [...syntaxOf(text)].reduce((depth, char) => depth + depthStep(char), 0)

/** The parts between the commas of the top level. */
function split(text: string): string[] {
  const syntax = syntaxOf(text)
  const parts: string[] = []
  let depth = 0
  let from = 0
  for (let at = 0; at < syntax.length; at++) {
    depth += depthStep(syntax.charAt(at))
    if (syntax[at] !== ',' || depth !== 0) continue
    parts.push(text.slice(from, at))
    from = at + 1
  }
  return [...parts, text.slice(from)].filter((part) => part.trim() !== '')
}

const keyOf = (text: string) => text.trim().replace(/^["']|["']$/g, '')

function value(written: string): unknown {
  const text = written.trim()
  if (/^"(?:[^"\\]|\\.)*"$/.test(text)) return JSON.parse(text)
  if (/^'[^']*'$/.test(text)) return text.slice(1, -1)
  if (text === 'true' || text === 'false') return text === 'true'
  if (/^-?\d+(\.\d+)?$/.test(text)) return Number(text)
  if (text.startsWith('[') && text.endsWith(']')) return split(text.slice(1, -1)).map(value)
  if (!text.startsWith('{') || !text.endsWith('}')) return undefined
  const table = {}
  for (const part of split(text.slice(1, -1))) {
    const at = part.indexOf('=')
    if (at > 0) put(table, keyOf(part.slice(0, at)), value(part.slice(at + 1)))
  }
  return table
}

// Own keys only, both ways: a table named "__proto__" or "constructor" is a table like any other.
const own = (table: unknown, key: string): unknown =>
  typeof table === 'object' && table !== null && Object.hasOwn(table, key) ? (table as Table)[key] : undefined

function put<T>(table: unknown, key: string, content: T): T {
  if (typeof table !== 'object') throw new Error(`the config puts "${key}" inside a plain value`)
  Object.defineProperty(table, key, { value: content, enumerable: true, writable: true, configurable: true })
  return content
}

const enter = (table: unknown, key: string): unknown => own(table, key) ?? put(table, key, {})

function appendTable(root: Table, path: string[]): Table {
  const key = path.at(-1)!
  const parent = path.slice(0, -1).reduce<unknown>(enter, root)
  const standing = own(parent, key)
  const list: unknown[] = Array.isArray(standing) ? standing : put(parent, key, [])
  const table = {}
  list.push(table)
  return table
}

/**
 * The part of TOML that worker configs use; a value of another form reads as undefined. Throws for an escape that
 * JSON lacks, and for a key inside something that is no table.
 */
export function tomlSubset(text: string): Table {
  const root: Table = {}
  let table: unknown = root
  const lines = text.split('\n').map(withoutComment)
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!
    const listName = /^\[\[([\w.-]+)\]\]$/.exec(line)?.[1]
    const tableName = /^\[([\w.-]+)\]$/.exec(line)?.[1]
    const equals = line.indexOf('=')
    if (listName) table = appendTable(root, listName.split('.'))
    else if (tableName) table = tableName.split('.').reduce<unknown>(enter, root)
    else if (equals >= 0) {
      const written = [line.slice(equals + 1)]
      for (let open = balance(written[0]!); open > 0 && at + 1 < lines.length; open += balance(lines[at]!))
        written.push(lines[++at]!)
      put(table, keyOf(line.slice(0, equals)), value(written.join(' ')))
    }
  }
  return root
}
