// Names folders of the app that import each other, directly or by way of others. The linter sees one file at a
// time, and only circles of single files.
import { dirname, join, relative } from 'node:path'
import { sourcesOf } from './sources.mjs'

const APP = 'src/apps/mobile/src'
const folderOf = (path) => relative(APP, path).split('/')[0]

/** For each folder, the folders that it imports, each with one file that does. */
const imports = new Map()
for (const { path, text } of sourcesOf(APP)) {
  const from = folderOf(path)
  if (!imports.has(from)) imports.set(from, new Map())
  for (const [, source] of text.matchAll(/(?:from |import |import\()'(\.[^']+)'/g)) {
    const to = folderOf(join(dirname(path), source))
    if (to !== from) imports.get(from).set(to, relative(APP, path))
  }
}

/** The shortest way from a folder back to itself, as its steps; null without one. */
function circleFrom(start) {
  const ways = new Map([[start, []]])
  for (const [folder, way] of ways) {
    for (const [to, file] of imports.get(folder) ?? []) {
      const further = [...way, `${file} imports ${to}/`]
      if (to === start) return further
      if (!ways.has(to)) ways.set(to, further)
    }
  }
  return null
}

const circles = [...imports.keys()].map(circleFrom).filter(Boolean)
for (const steps of new Set(circles.map((circle) => circle.sort().join('\n  ')))) {
  console.log(`A circle of folders:\n  ${steps}`)
}
process.exitCode = circles.length ? 1 : 0
