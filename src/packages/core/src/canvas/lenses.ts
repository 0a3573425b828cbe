/*
 * Lists the ways to group the packages of an import map, computes the groupings that need nothing
 * but the map, and applies manual moves on top. `lensGroups` works from package paths and
 * statuses; other lenses yield no groups here. `applyGroupEdits` takes groups from any source, as
 * it relies on names and paths alone.
 */
import { groupedBy } from '../groupedBy'
import type { ImportMap, ImportMapNode, MapGroup } from './importMap'

/** A way of grouping the packages of an import map. */
export interface MapLens {
  id: string
  name: string
  hint: string
  /** Its groups cost a model call. */
  costs: boolean
}

const lens = (id: string, name: string, hint: string, costs = false): MapLens => ({ id, name, hint, costs })

export const LENSES: readonly MapLens[] = [
  lens('feature', 'What it does', 'the jobs this repo does — files that change together'),
  lens('domains', 'The big picture', 'a handful of buckets — what each part is for'),
  lens('package', 'How it is laid out', 'the folders this repo is split into on disk'),
  lens('blade', 'What leaves the machine', 'pure · effect · not proven yet'),
  lens('described', 'Named by a model', 'described, not proven — costs a model call', true),
]

export const DEFAULT_LENS = 'feature'

/**
 * An unknown id falls back to the first lens, so the entry of `DEFAULT_LENS` should stay first for
 * both to agree.
 */
export const lensById = (id: string): MapLens => LENSES.find((one) => one.id === id) ?? LENSES[0]!

/**
 * The order here is the order of the groups shown.
 */
const VERDICTS = [
  { status: 'pure', name: 'Pure', does: 'deterministic, free, no capabilities' },
  { status: 'effect', name: 'Effect', does: 'leaves the process — priced, gated' },
  { status: 'unmapped', name: 'Unproven', does: 'the importer could not prove a side yet' },
]

const pathsOf = (nodes: readonly ImportMapNode[]) => nodes.map(({ path }) => path)

/**
 * Groups by the first path segment and drops folders with a single package: `a/b`, `a/c` and `d`
 * give one group, `a`, with two packages. A path with an empty first segment stands for itself.
 */
const byFolder = (packages: ImportMapNode[]): MapGroup[] =>
  [...groupedBy(pathsOf(packages), (path) => path.split('/')[0] || path)]
    .filter(([, paths]) => paths.length >= 2)
    .map(([name, paths]) => ({ name, does: `${paths.length} packages under ${name}/`, packages: paths }))

const byVerdict = (packages: ImportMapNode[]): MapGroup[] =>
  VERDICTS.map(({ status, name, does }) => ({
    name,
    does,
    packages: pathsOf(packages.filter((node) => node.status === status)),
  })).filter((group) => group.packages.length > 0)

/** The groups of the two lenses that a map can answer by itself; none for any other. */
export function lensGroups(map: Pick<ImportMap, 'nodes'>, lensId: string): MapGroup[] {
  const packages = map.nodes.filter(({ level }) => level === 'pkg')
  if (lensId === 'package') return byFolder(packages)
  return lensId === 'blade' ? byVerdict(packages) : []
}

/** Moves packages, by path, into the named group, or for null into none. Groups left empty go. */
export function applyGroupEdits(
  groups: MapGroup[],
  edits: Readonly<Record<string, string | null>>,
): MapGroup[] {
  // Sorting makes the result independent of the order in which the edits were recorded.
  const paths = Object.keys(edits).sort()
  if (paths.length === 0) return groups
  // Edited paths leave all groups first, so none ends up in two. The filter also makes new arrays,
  // which keeps the later `push` away from the caller's groups.
  const edited = groups.map((group) => ({
    ...group,
    packages: group.packages.filter((path) => !Object.hasOwn(edits, path)),
  }))
  for (const path of paths) {
    const name = edits[path]
    // Null means no group, and the path has already been taken out above.
    if (name == null) continue
    const group = edited.find((one) => one.name === name)
    if (group) group.packages.push(path)
    else edited.push({ name, does: 'placed by hand', packages: [path] })
  }
  // Empty groups go last, so one that was emptied and then refilled keeps its place and its
  // description.
  return edited.filter((group) => group.packages.length > 0)
}
