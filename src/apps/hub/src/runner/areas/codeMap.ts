/*
 * Keeps one survey of the code per workspace, with the folders opened so far, and draws the map
 * anew from both for each answer. Reading the map starts no survey: importing does, and so does
 * expanding if there is none yet.
 */
import type { ImportMap } from '@corvane/core/canvas/importMap'
import { bodyOf } from '../../http'
import type { Computer, RunnerArea } from '../area'
import { drawMap } from '../drawMap'
import { type Survey, surveyCode } from '../importMap'
import type { Workspace } from '../workspace'

const EMPTY_MAP: ImportMap = { nodes: [], edges: [], progress: { mapped: 0, total: 0 } }

/** The map of a workspace's code, opened folder by folder. */
export function codeMap({ workspaceOf }: Computer) {
  // Kept in memory under the workspace object itself, not its id, so a lookup needs the very same
  // object.
  const surveys = new Map<Workspace, { survey: Survey; expanded: Set<string> }>()
  const survey = async (workspace: Workspace) => {
    // A new import also starts with an empty set, so every folder that was opened is closed again.
    const made = { survey: await surveyCode(workspace.folder), expanded: new Set<string>() }
    surveys.set(workspace, made)
    return made
  }

  return {
    routes: {
      'GET /workspaces/:ws/map': (call) => {
        const known = surveys.get(workspaceOf(call))
        return Response.json(known ? drawMap(known) : EMPTY_MAP)
      },
      'POST /workspaces/:ws/import': async (call) => Response.json(drawMap(await survey(workspaceOf(call)))),
      'POST /workspaces/:ws/map/expand': async (call) => {
        const workspace = workspaceOf(call)
        const known = surveys.get(workspace) ?? (await survey(workspace))
        known.expanded.add(String((await bodyOf(call)).node))
        return Response.json(drawMap(known))
      },
    },
  } satisfies RunnerArea
}
