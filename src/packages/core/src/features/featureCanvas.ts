import type { CanvasBlock } from '../canvas/geometry'
import { type CanvasLayout, cycleColor, lastSegment } from '../canvas/mapLayout'
import type { Feature, FeatureTree } from './featureTree'

const FRAME_MIN_CARDS = 2
/** An area with more cards is split by its subfolders. */
const FRAME_MAX_CARDS = 14
const FIRST_DEPTH = 2
const LAST_DEPTH = 4

/** A feature too small for a group of its own. */
interface SmallItem {
  ids: string[]
  files: string[]
}

const unitsOf = (feature: Feature) => (feature.children?.length ? feature.children : [feature])

function cardsOf({ id, name, does, members, outward }: Feature): CanvasBlock[] {
  const type = outward?.length ? 'integration' : 'deterministic'
  return [
    { id, title: name, type, x: 0, y: 0, weight: members.length, ...(does && { doc: does }) },
    ...members.map(
      (file): CanvasBlock => ({
        id: `${id}/${file}`,
        title: lastSegment(file),
        type: 'file',
        file,
        parent: id,
        x: 0,
        y: 0,
      }),
    ),
  ]
}

/** The folder, at most this deep, that holds most of the files. */
function areaOf(files: string[], depth: number): string {
  const counts = new Map<string, number>()
  for (const file of files) {
    const segments = file.split('/').filter(Boolean)
    const folder = segments.slice(0, Math.min(depth, Math.max(1, segments.length - 1))).join('/')
    if (folder) counts.set(folder, (counts.get(folder) ?? 0) + 1)
  }
  const most = Math.max(...counts.values())
  return [...counts.keys()].sort().find((folder) => counts.get(folder) === most) ?? 'elsewhere'
}

/** The card ids of each area. */
function framesOf(items: SmallItem[], depth: number): Map<string, string[]> {
  const frames = new Map<string, string[]>()
  const add = (area: string, ids: string[]) => frames.set(area, [...(frames.get(area) ?? []), ...ids])
  const areas = items.map(({ files }) => areaOf(files, depth))
  for (const area of [...new Set(areas)].sort()) {
    const inArea = items.filter((_, index) => areas[index] === area)
    const ids = inArea.flatMap((item) => item.ids)
    const deeper = ids.length > FRAME_MAX_CARDS && depth < LAST_DEPTH ? [...framesOf(inArea, depth + 1)] : []
    const isFrame = ([, held]: [string, string[]]) => held.length >= FRAME_MIN_CARDS
    if (deeper.filter(isFrame).length > 1) {
      for (const frame of deeper) add(isFrame(frame) ? frame[0] : area, frame[1])
    } else add(area, ids)
  }
  return frames
}

/**
 * The cards, links and groups of a feature tree, all at the origin for the canvas to place. Unless `foldSmall` is
 * false, features of one card share frames by the folders that they lie in.
 */
export function featureTreeToCanvas(
  tree: FeatureTree,
  { foldSmall = true }: { foldSmall?: boolean } = {},
): CanvasLayout {
  const small: SmallItem[] = []
  const large: { id: string; title: string; members: string[] }[] = []
  for (const feature of tree.features) {
    const units = unitsOf(feature)
    const ids = units.map(({ id }) => id)
    if (foldSmall && units.length < FRAME_MIN_CARDS && feature.source !== 'declared') {
      small.push({ ids, files: feature.members.length > 0 ? feature.members : (units[0]?.members ?? []) })
    } else large.push({ id: feature.id, title: feature.name, members: ids })
  }
  const frames = [...framesOf(small, FIRST_DEPTH)]
    .map(([area, members]) => ({ id: `area:${area}`, title: area, members }))
    .filter(({ members }) => members.length >= FRAME_MIN_CARDS)
    .sort((one, other) => other.members.length - one.members.length || one.title.localeCompare(other.title))

  const blocks = tree.features.flatMap(unitsOf).flatMap(cardsOf)
  const groups = [...large, ...frames].map((group, index) => ({ ...group, color: cycleColor(index) }))
  const drawn = new Set([...blocks, ...groups].map(({ id }) => id))
  const edges = (tree.links ?? [])
    .filter(({ from, to }) => drawn.has(from) && drawn.has(to))
    .map(({ from, to, kind }) => ({ from, to, kind }))
  return { blocks, edges, groups }
}
