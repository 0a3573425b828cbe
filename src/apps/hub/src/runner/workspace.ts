/*
 * Looks up an opened folder by its id and turns it into the short entry or the full project with
 * its file tree, reading git afresh on each call.
 */
import type { WorkspaceEntry, WorkspaceProject } from '@corvane/core/machines/workspaces'
import { HttpError } from '../http'
import { readTree } from './files'
import { readGit } from './git'

/** A folder of this computer that the person has opened to their devices. */
export interface Workspace {
  id: string
  name: string
  folder: string
}

export function findWorkspace(workspaces: Workspace[], id = ''): Workspace {
  const found = workspaces.find((one) => one.id === id)
  if (!found) throw new HttpError(404, 'not_found', `This machine has no workspace "${id}".`)
  return found
}

export async function describeWorkspace({ id, name, folder }: Workspace): Promise<WorkspaceEntry> {
  const git = await readGit(folder)
  // When `readGit` yields nothing, `branch` and `dirty` are left out altogether, so a missing
  // `dirty` is not the same as false.
  return { id, name, path: folder, ...(git && { branch: git.branch, dirty: git.changes.length > 0 }) }
}

export async function readProject(
  { id, name, folder }: Workspace,
  depth?: number,
): Promise<WorkspaceEntry & WorkspaceProject> {
  const [tree, git] = await Promise.all([readTree(folder, depth), readGit(folder)])
  // `git` is present here even without a result, then with an empty list of changes.
  return { id, name, path: folder, tree, git: git ?? { changes: [] } }
}
