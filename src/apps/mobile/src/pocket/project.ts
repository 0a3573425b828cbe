/*
 * Keeps a project as two maps from path to text, the files as they stand and the files as they
 * came. An edit replaces only the first map, so whether a file is edited follows from comparing
 * the two and needs no flag. A clone fills both maps from the sandbox's checkout, and the result
 * can be stored and checked again by the reader.
 */
import type { PocketProject } from '@corvane/core/pocket/job'
import { EMPTY_TREE } from '@corvane/core/pocket/project/patch'
import { textOf } from '@corvane/core/pocket/project/paths'
import type { CloneProgress, PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import { dictionary, maybe, record, text } from '@corvane/core/read'
import { settings } from '../platform/settings'
import { SAMPLE_ENTRY, SAMPLE_FILES } from './sample'

export const SAMPLE_PROJECT: PocketProject = {
  name: 'Sample worker',
  entry: SAMPLE_ENTRY,
  files: SAMPLE_FILES,
  original: SAMPLE_FILES,
  baseSha: EMPTY_TREE,
}

export const readProject = record({
  name: text,
  entry: text,
  files: dictionary(text),
  original: dictionary(text),
  baseSha: text,
  repo: maybe(text),
})

/**
 * A later entry wins in fromEntries, so a known path gets the new text and an unknown one is
 * added. Both the project and its map are new objects, and the original map stays as it was.
 */
export const withText = (project: PocketProject, path: string, text: string): PocketProject => ({
  ...project,
  files: Object.fromEntries([...Object.entries(project.files), [path, text]]),
})

export const isEdited = ({ files, original }: PocketProject, path: string): boolean =>
  textOf(files, path) !== textOf(original, path)

export interface CloneSource {
  url: string
  entry: string
}

/** An address as it is pasted from a browser may end in "/", or in the page's own words such as "?tab=readme". */
const repositoryAt = (pasted: string) => pasted.replace(/[?#].*$/, '').replace(/\/+$/, '')

/** Clones into the sandbox and reads what the entry needs. `note` tells how much of the repository that is. */
export async function cloneProject(
  host: PocketHost,
  { url: pasted, entry }: CloneSource,
  progress: CloneProgress,
) {
  // The query goes first and the slashes after it: "o/r/?tab=readme" becomes "o/r/" and then
  // "o/r". The other way round, the slash would stay.
  const url = repositoryAt(pasted)
  const repo = await host.clone(url, entry, progress)
  const texts: [string, string][] = []
  // Files are read one after another, and a single failed read rejects the whole clone, so no
  // half-filled project is returned.
  for (const path of repo.checkout) texts.push([path, (await host.open(path)).text])
  const files = Object.fromEntries(texts)
  const github = `https://${settings.pocket.githubHost}/`
  // Both maps start as the same object, so nothing counts as edited. That is sound only while
  // edits copy the map, as withText does.
  const project: PocketProject = {
    name: url.startsWith(github) ? url.slice(github.length) : url,
    entry: repo.entry || entry,
    files,
    original: files,
    baseSha: repo.oid,
    repo: url,
  }
  return { project, note: `${repo.checkout.length} of ${repo.stats.files} files on the phone` }
}
