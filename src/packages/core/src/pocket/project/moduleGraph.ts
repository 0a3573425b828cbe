import { basename, dirname, foldersAround, isCodeFile, isRelative, normalize, resolveRelative } from './paths'
import { isWranglerConfig } from './wrangler'

export interface EntryPaths {
  /** The three lists below, together. */
  checkout: string[]
  graph: string[]
  configs: string[]
  data: string[]
  /** An empty importer stands for the entry itself. */
  unresolved: { import: string; importer: string }[]
}

const DATA_FILE = /(^|\/)((migrations|drizzle|seeds?)\/|seeds?\.(ts|js|mjs|sql)$)/
const CONFIG_NAME = /^(package\.json|tsconfig(\.[\w-]+)?\.json|drizzle\.config\.(ts|js|mjs|json))$/

const STRING_OR_COMMENT = /(["'`])(?:\\[\s\S]?|(?!\1)[^\\])*(?:\1|$)|\/\/[^\n]*|\/\*[\s\S]*?(?:\*\/|$)/g

const stripComments = (script: string) =>
  script.replace(STRING_OR_COMMENT, (found, quote) => {
    if (quote) return found
    return found.startsWith('//') ? '' : ' '
  })

const IMPORT_FORMS = [
  /\bfrom\s*(["'])([^"'\r\n]+)\1/g,
  /\bimport\s*(["'])([^"'\r\n]+)\1/g,
  /\bimport\s*\(\s*(["'])([^"'\r\n]+)\1\s*\)/g,
  /\brequire\s*\(\s*(["'])([^"'\r\n]+)\1\s*\)/g,
]

/** Each module specifier that a script names, once. */
export function importsOf(script: string): string[] {
  const code = stripComments(script)
  return [...new Set(IMPORT_FORMS.flatMap((form) => [...code.matchAll(form)].map((found) => found[2]!)))]
}

type MaybeText = string | null | undefined

/** Every path that an entry needs: what it imports, the configs around that, and the project's data files. */
export async function pathsForEntry(
  entry: string,
  projectPaths: readonly string[],
  read: (path: string) => MaybeText | Promise<MaybeText>,
): Promise<EntryPaths> {
  const paths = new Set(projectPaths.map(normalize))
  const data = [...paths].filter((path) => DATA_FILE.test(path))
  const start = normalize(entry)
  const unresolved = paths.has(start) ? [] : [{ import: entry, importer: '' }]
  // A set is walked in the order of insertion, also of what joins it on the way: the queue and the visited in one.
  const graph = new Set([...(paths.has(start) ? [start] : []), ...data.filter(isCodeFile)])
  for (const importer of graph) {
    const script = isCodeFile(importer) ? await read(importer) : null
    for (const specifier of importsOf(script ?? '').filter(isRelative)) {
      const path = resolveRelative(specifier, importer, (one) => paths.has(one))
      if (path === null) unresolved.push({ import: specifier, importer })
      else graph.add(path)
    }
  }
  const reached = new Set(['', ...[...graph].flatMap(foldersAround)])
  const configs = [...paths].filter(
    (path) => reached.has(dirname(path)) && (CONFIG_NAME.test(basename(path)) || isWranglerConfig(path)),
  )
  return {
    checkout: [...new Set([...graph, ...configs, ...data])].sort(),
    graph: [...graph].sort(),
    configs: configs.sort(),
    data: data.sort(),
    unresolved,
  }
}
