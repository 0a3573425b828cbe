/*
 * Assembles one flat client object from groups of operations, each built on the same runner
 * connection settings. The groups are spread in order, so a member of a later group replaces an
 * earlier one of the same name.
 */
import type { Transport } from '../../bridge'
import type { ProjectSource } from '../../repos/projectSource'
import { runnerRequests } from '../runnerPeers'
import { workspaceReader } from '../workspaces'
import { commandDoors } from './commands'
import { fileDoors } from './files'
import { gitEventDoors } from './gitEvents'
import { gitHistoryDoors } from './gitHistory'
import { gitStateDoors } from './gitState'
import { gitSyncDoors } from './gitSync'
import { machineDoors } from './machine'
import { pullDoors } from './pulls'
import { remoteDoors } from './remotes'
import { roomDoors } from './rooms'

/**
 * Gives back a rejected promise instead of throwing, so callers meet it where they handle other
 * failures.
 */
const unsupported = (member: string) => (): Promise<never> =>
  Promise.reject(new Error(`${member} is not supported on a workspace — the repo list lives on /api/repos`))

/** The whole client of the workspaces on one machine's runner. */
export function workspaceSource(base: string, token = '', transport?: Transport) {
  const runner = runnerRequests(base, token, transport)
  // `satisfies` checks the project operations against `ProjectSource` without narrowing the object
  // to it, so the additional members stay visible in `WorkspaceSource`.
  const projects = {
    kind: 'workspace',
    listRepos: unsupported('listRepos'),
    createRepo: unsupported('createRepo'),
    importRepo: unsupported('importRepo'),
    ...workspaceReader(base, token, transport),
    ...fileDoors(runner),
  } satisfies ProjectSource
  return {
    ...projects,
    ...machineDoors(runner),
    ...commandDoors(runner),
    ...gitStateDoors(runner),
    ...gitEventDoors(runner),
    ...gitSyncDoors(runner),
    ...gitHistoryDoors(runner),
    ...pullDoors(runner),
    ...remoteDoors(runner),
    ...roomDoors(runner),
  }
}

export type WorkspaceSource = ReturnType<typeof workspaceSource>
