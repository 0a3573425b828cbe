import { fieldsOf, parseJson } from '../../json'
import { basename, foldersAround } from './paths'
import { tomlSubset } from './toml'

/** Binding names by kind. No config names `databases`; the caller of the in-process executor may. */
export type Bindings = Partial<Record<'kv' | 'r2' | 'queues' | 'durableObjects' | 'databases', string[]>>

export interface WranglerConfig {
  file: string | null
  bindings: Bindings
  vars: Record<string, string>
}

/** In the order of preference within one folder. */
const CONFIG_NAMES = ['wrangler', 'wrangler.example'].flatMap((name) =>
  ['toml', 'jsonc', 'json'].map((ending) => `${name}.${ending}`),
)

const BINDING_PATHS = {
  kv: 'kv_namespaces',
  r2: 'r2_buckets',
  queues: 'queues.producers',
  durableObjects: 'durable_objects.bindings',
}

export const isWranglerConfig = (path: string): boolean => CONFIG_NAMES.includes(basename(path))

/** The config nearest to the entry. */
export function findWranglerConfig(entry: string, paths: readonly string[]): string | null {
  const known = new Set(paths)
  const candidates = foldersAround(entry).flatMap((folder) =>
    CONFIG_NAMES.map((name) => (folder ? `${folder}/${name}` : name)),
  )
  return candidates.find((path) => known.has(path)) ?? null
}

/** JSON with comments and trailing commas. Each pattern matches strings first, to put them back as they are. */
function jsonc(text: string): unknown {
  const plain = text
    .replace(/("(?:[^"\\]|\\.)*")|\/\/[^\n]*|\/\*[\s\S]*?\*\//g, '$1')
    .replace(/("(?:[^"\\]|\\.)*")|,(?=\s*[}\]])/g, '$1')
  return parseJson(plain) ?? {}
}

function namesAt(config: unknown, path: string): string[] {
  const entries = path.split('.').reduce((table, key) => fieldsOf(table)[key], config)
  if (!Array.isArray(entries)) return []
  return entries
    .map((entry) => fieldsOf(entry).binding ?? fieldsOf(entry).name)
    .filter((name) => typeof name === 'string')
}

/** Throws only for TOML that `tomlSubset` cannot read; JSON that does not parse counts as empty. */
export function readWrangler(file: string | null, text?: string | null): WranglerConfig {
  if (!file || text == null) return { file: null, bindings: {}, vars: {} }
  const config = file.endsWith('.toml') ? tomlSubset(text) : jsonc(text)
  const bindings = Object.entries(BINDING_PATHS)
    .map(([kind, path]) => [kind, namesAt(config, path)] as const)
    .filter(([, names]) => names.length > 0)
  const vars = Object.entries(fieldsOf(fieldsOf(config).vars))
    .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
    .map(([name, value]) => [name, String(value)])
  return { file, bindings: Object.fromEntries(bindings), vars: Object.fromEntries(vars) }
}
