import { bridgedFetch, type Transport } from '../bridge'
import { encodePath } from '../http'
import { runnerCalls } from './runnerCalls'

/** A repository that is open on a machine; the runner may send more fields. */
export interface WorkspaceEntry {
  id: string
  name?: string
  /** The folder on the machine. */
  path?: string
  branch?: string
  /** The clone address. */
  upstream?: string
  dirty?: boolean
}

export type TreeNode =
  | { type: 'folder'; name: string; open?: boolean; children: TreeNode[] }
  | { type?: 'file'; name?: string; path: string }

export interface WorkspaceProject {
  tree: TreeNode[]
  git?: { changes?: { path: string; status: string }[] }
}

/** A client of the workspaces on one machine's runner. */
export function workspaceSource(base: string, token = '', transport: Transport = bridgedFetch) {
  const { request, call } = runnerCalls(base, token, transport)
  const door = (id: string, path: string) => `/workspaces/${encodeURIComponent(id)}${path}`

  return {
    kind: 'workspace' as const,
    listWorkspaces: () => call<WorkspaceEntry[]>('/workspaces'),
    /** The files and changes of a workspace, folders opened to `depth` when it is given. */
    openProject: (id: string, depth?: number) =>
      call<WorkspaceProject>(door(id, depth === undefined ? '/project' : `/project?depth=${depth}`)),
    async readFile(id: string, path: string): Promise<string> {
      return (await request(door(id, `/files/${encodePath(path)}`))).text()
    },
  }
}

export type WorkspaceSource = ReturnType<typeof workspaceSource>
