import { posix } from 'node:path'
import type { ImportMap, ImportMapNode } from '@corvane/core/canvas/importMap'
import { judge, type Survey, type Unit } from './importMap'

type Verdicts = ReturnType<typeof judge>

/** A folder that has subfolders shows its own files as one more package, so that their symbols hide none of those. */
const OWN_FILES = '(files)'

/**
 * For each file, the packages that lead to it from the top level. They begin at its outermost project, so that the
 * top shows the projects of a repository and not the folders that merely hold them.
 */
function trailsOf({ name, files, projects }: Survey): Map<string, string[]> {
  const trails = new Map<string, string[]>()
  for (const file of files.keys()) {
    const steps = posix.dirname(file).split('/')
    const folders = steps.map((_, at) => steps.slice(0, at + 1).join('/'))
    const project = folders.findIndex((folder) => projects.has(folder))
    // The root's card is titled by its id, and no folder's path begins with a slash.
    trails.set(file, folders[0] === '.' ? [`/${name}`] : folders.slice(Math.max(project, 0)))
  }
  const holders = new Set([...trails.values()].flatMap((trail) => trail.slice(0, -1)))
  for (const trail of trails.values()) {
    if (holders.has(trail.at(-1)!)) trail.push(`${trail.at(-1)}/${OWN_FILES}`)
  }
  return trails
}

function packageNode(id: string, inside: Unit[], verdicts: Verdicts): ImportMapNode {
  const reaching = inside.filter((unit) => verdicts.get(unit.id)!.status === 'effect').length
  const isUnproven = inside.some((unit) => verdicts.get(unit.id)!.status === 'unmapped')
  return {
    id,
    level: 'pkg',
    path: id.startsWith('/') ? '.' : id,
    status: reaching ? 'effect' : isUnproven ? 'unmapped' : 'pure',
    why: reaching
      ? `${reaching} of ${inside.length} functions reach outside the program`
      : isUnproven
        ? 'Some of it uses code that was not read'
        : 'Nothing in it reaches outside the program',
    doors: [...new Set(inside.flatMap((unit) => unit.doors))],
  }
}

/** The map as far as it was opened: every folder of code inside its parent, and the units of the expanded ones. */
export function drawMap({ survey, expanded }: { survey: Survey; expanded: ReadonlySet<string> }): ImportMap {
  const { units, files } = survey
  const verdicts = judge(units)
  const trails = trailsOf(survey)
  const homeOf = (file: string) => trails.get(file)!.at(-1)!
  const edges = new Map<string, ImportMap['edges'][number]>()
  const connect = (from: string, to: string, kind: 'contains' | 'uses') =>
    edges.set(`${from}>${to}`, { from, to, kind })

  for (const [file, trail] of trails) {
    for (let at = 1; at < trail.length; at += 1) connect(trail[at - 1]!, trail[at]!, 'contains')
    // Only uses within one level are drawn, so an import counts between the two folders where the trails part.
    for (const used of files.get(file)!.imports) {
      const other = trails.get(used)!
      const at = trail.findIndex((step, depth) => step !== other[depth])
      if (at >= 0) connect(trail[at]!, other[at]!, 'uses')
    }
  }

  const homes = new Set([...files.keys()].map(homeOf))
  const nodes = [...new Set([...trails.values()].flat())].sort().map((id): ImportMapNode => {
    const inside = [...units.values()].filter(({ file }) => trails.get(file)!.includes(id))
    // A package that holds only packages has no symbols to map.
    const isExpanded = expanded.has(id) || !homes.has(id)
    return { ...packageNode(id, inside, verdicts), ...(isExpanded && { expanded: true }) }
  })

  for (const { id, file, name, doors, isChancy, uses } of units.values()) {
    if (!expanded.has(homeOf(file))) continue
    const { lang } = files.get(file)!
    const verdict = verdicts.get(id)!
    nodes.push({
      id,
      level: 'sym',
      path: file,
      name,
      ...verdict,
      doors,
      lang,
      ...(isChancy && { nonDet: true }),
    })
    connect(homeOf(file), id, 'contains')
    for (const used of uses) if (expanded.has(homeOf(units.get(used)!.file))) connect(id, used, 'uses')
  }
  const mapped = [...homes].filter((home) => expanded.has(home)).length
  return { nodes, edges: [...edges.values()], progress: { mapped, total: homes.size } }
}
