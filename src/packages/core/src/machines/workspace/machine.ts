/*
 * Brings workspaces onto a machine by cloning, creating or opening them, and asks the machine
 * about its folders, groups, tools and tasks. The calls that create or open share one small helper
 * for posting a body. The check for an existing workspace is the careful one: it answers yes or no
 * only when the runner was clear.
 */
import { field, fields, or } from '../../read'
import { freshDoor, type RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given } from './shapes'

export interface CloneOptions {
  token?: string
  /** Whose token it is; means nothing without one. */
  login?: string
  intoProjects?: boolean
}

/** How workspaces come onto a machine, and what the machine has for them. */
export function machineDoors({ call, tell, plain, health }: RunnerRequests) {
  const post = (path: string, body?: object) => call('POST', path, { body })
  return {
    /** Null when it cannot be told. */
    async hasWorkspace(id: string): Promise<boolean | null> {
      // Asks for the top level of the tree as a cheap probe; a request that fails becomes null and
      // so ends as "cannot be told".
      const answer = await plain.answer('GET', doorOf(id, '/tree?depth=1')).catch(() => null)
      if (answer?.ok) return true
      // A 404 alone is not enough: without the code 'not_found' the result is null, not false.
      return answer?.status === 404 && answer.code === 'not_found' ? false : null
    },
    // `login` is sent only beside a non-empty token; without one, both keys are left out.
    ensureWorkspace: (
      id: string,
      gitUrl: string,
      ref?: string,
      { token, login, intoProjects }: CloneOptions = {},
    ) =>
      post('/workspaces', {
        id,
        gitUrl,
        ref: given(ref),
        ...(token && { token, login: given(login) }),
        intoProjects: given(intoProjects),
      }),
    // Uses the same door as ensureWorkspace; the empty address and `create` mark the difference.
    createEmptyWorkspace: (id: string) => post('/workspaces', { id, gitUrl: '', create: true }),
    createLocalRepo: (parent: string, name: string, files?: object) =>
      post('/workspaces/create-local', { parent, name, files: given(files) }),
    openLocalWorkspace: (path: string, initGit?: boolean) =>
      post('/workspaces/open-local', { path, initGit: given(initGit) }),
    // Commits the files unless the caller passes false.
    materializeWorkspace: (id: string, files: object, commit = true) =>
      post(doorOf(id, '/materialize'), { files, commit }),
    /** The group of each workspace that has one. */
    listGroups: () => call('GET', '/groups', { read: field('assignments', or(fields, {})) }),
    assignGroup: (id: string, group: string) => tell('POST', '/groups', { body: { id, group } }),
    browseFolders: (path?: string, hidden?: boolean) =>
      call('GET', '/fs/browse', { query: { path, hidden } }),
    machineCheck: () => call('GET', '/machine/check'),
    installCommandLineTools: () => post('/machine/check/install-command-line-tools'),
    tasks: (id: string) => freshDoor(call('GET', doorOf(id, '/tasks'))),
    health,
  }
}
