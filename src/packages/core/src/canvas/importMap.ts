import type { Transport } from '../bridge'
import { encoded } from '../http'
import type { Fields } from '../json'
import { runnerPeer } from '../machines/runnerPeers'
import {
  block,
  field,
  fields,
  filled,
  flag,
  list,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  text,
  word,
} from '../read'

const mapNode = record(
  {
    id: filled,
    /** A package is a folder of the repository; a symbol is defined in a file. */
    level: or(word<'pkg' | 'sym'>, ''),
    /** The folder or file, from the repository's root; "." is the root itself. */
    path: or(text, ''),
    name: maybe(text),
    status: or(oneOf('pure', 'effect', 'unmapped'), 'unmapped'),
    /** An effect whose result is not always the same. */
    nonDet: maybe(flag),
    /** The package's symbols have been mapped. */
    expanded: maybe(flag),
    why: or(text, ''),
    doors: maybe(list(text)),
    proposeGaps: maybe(number),
    lang: maybe(text),
  },
  { keepRest: true },
)
export type ImportMapNode = Read<typeof mapNode>

const mapEdge = record({ from: text, to: text, kind: word<'contains' | 'uses'> }, { keepRest: true })
export type ImportMapEdge = Read<typeof mapEdge>

const plainOrphan = record({
  node: or(filled, ''),
  side: or(filled, 'pure'),
  why: maybe(filled),
  by: maybe(filled),
  at: maybe(filled),
})
export type ImportMapOrphan = Read<typeof plainOrphan>

/** Some runners write the keys of orphans with a capital letter. */
const orphan = mapped(fields, (sent) =>
  plainOrphan({
    node: sent.node || sent.Node,
    side: sent.side || sent.Side,
    why: sent.why ?? sent.Why,
    by: sent.by ?? sent.By,
    at: sent.at ?? sent.At,
  }),
)

/** A repository's packages and symbols, as far as its machine has mapped them. */
const importMap = record(
  {
    nodes: rows(mapNode),
    edges: rows(mapEdge),
    orphans: maybe(list(orphan)),
    progress: block({ mapped: or(number, 0), total: or(number, 0) }),
  },
  { keepRest: true },
)
export type ImportMap = Read<typeof importMap>

/** Packages that belong together. */
const mapGroup = record(
  {
    name: text,
    does: or(text, ''),
    /** Paths of package nodes. */
    packages: rows(text),
  },
  { keepRest: true },
)
export type MapGroup = Read<typeof mapGroup>

/** A client of the import maps that one machine's runner keeps. */
export function importMapSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  const map = (method: string, path: string, body?: Fields) =>
    runner.json(method, path, { body, read: importMap })
  const groups = (method: string, workspace: string) =>
    runner.json(method, encoded`/workspaces/${workspace}/map/groups`, {
      read: field('groups', rows(mapGroup)),
    })

  return {
    current: (workspace: string) => map('GET', encoded`/workspaces/${workspace}/map`),
    /** Has the machine survey the repository. */
    importRepo: (workspace: string) => map('POST', encoded`/workspaces/${workspace}/import`),
    /** Maps the symbols of one package. */
    expand: (workspace: string, node: string) =>
      map('POST', encoded`/workspaces/${workspace}/map/expand`, { node }),
    decide: (workspace: string, decision: Fields) =>
      map('POST', encoded`/workspaces/${workspace}/map/decide`, decision),
    groups: (workspace: string) => groups('GET', workspace),
    /** Has the machine describe the groups anew. */
    describeGroups: (workspace: string) => groups('POST', workspace),
  }
}

export type ImportMapSource = ReturnType<typeof importMapSource>
