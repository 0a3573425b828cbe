import { bridgedFetch, type Transport } from '../bridge'
import { jsonRequest } from '../http'
import { type Fields, fieldsOf, listOf, textOf, withoutGaps } from '../json'
import { runnerJson } from '../machines/runnerCalls'

/** A repository's packages and symbols, as far as its machine has mapped them. */
export interface ImportMap {
  nodes: ImportMapNode[]
  edges: ImportMapEdge[]
  orphans?: ImportMapOrphan[]
  progress: { mapped: number; total: number }
}

export interface ImportMapNode {
  id: string
  /** A package is a folder of the repository; a symbol is defined in a file. */
  level: 'pkg' | 'sym'
  /** The folder or file, from the repository's root; "." is the root itself. */
  path: string
  name?: string
  /** Any other word counts as "unmapped". */
  status: 'pure' | 'effect' | 'unmapped'
  /** An effect whose result is not always the same. */
  nonDet?: boolean
  /** The package's symbols have been mapped. */
  expanded?: boolean
  why: string
  doors?: string[]
  proposeGaps?: number
  lang?: string
}

export interface ImportMapEdge {
  from: string
  to: string
  kind: 'contains' | 'uses'
}

export interface ImportMapOrphan {
  node: string
  side: string
  why?: string
  by?: string
  at?: string
}

/** Packages that belong together. */
export interface MapGroup {
  name: string
  does: string
  /** Paths of package nodes. */
  packages: string[]
}

/** A client of the import maps that one machine's runner keeps. */
export function importMapSource(base: string, token = '', transport: Transport = bridgedFetch) {
  const call = runnerJson(base, token, transport)
  const door = (workspace: string, path: string) => `/workspaces/${encodeURIComponent(workspace)}${path}`
  const map = async (path: string, init?: RequestInit) => withPlainOrphans(await call<ImportMap>(path, init))
  const groups = async (workspace: string, init?: RequestInit) =>
    listOf<MapGroup>(fieldsOf(await call(door(workspace, '/map/groups'), init)).groups)

  return {
    current: (workspace: string) => map(door(workspace, '/map')),
    /** Has the machine survey the repository. */
    importRepo: (workspace: string) => map(door(workspace, '/import'), { method: 'POST' }),
    /** Maps the symbols of one package. */
    expand: (workspace: string, node: string) =>
      map(door(workspace, '/map/expand'), jsonRequest('POST', { node })),
    decide: (workspace: string, decision: Fields) =>
      map(door(workspace, '/map/decide'), jsonRequest('POST', decision)),
    groups: (workspace: string) => groups(workspace),
    /** Has the machine describe the groups anew. */
    describeGroups: (workspace: string) => groups(workspace, { method: 'POST' }),
  }
}

export type ImportMapSource = ReturnType<typeof importMapSource>

/** Some runners write the keys of orphans with a capital letter. */
function withPlainOrphans(map: ImportMap): ImportMap {
  const orphans = listOf<Fields>(map.orphans)
  if (!orphans.length) return map
  return {
    ...map,
    orphans: orphans.map((orphan) =>
      withoutGaps({
        node: textOf(orphan.node) ?? textOf(orphan.Node) ?? '',
        side: textOf(orphan.side) ?? textOf(orphan.Side) ?? 'pure',
        why: textOf(orphan.why ?? orphan.Why),
        by: textOf(orphan.by ?? orphan.By),
        at: textOf(orphan.at ?? orphan.At),
      }),
    ),
  }
}
