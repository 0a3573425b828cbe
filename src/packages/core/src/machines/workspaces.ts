import type { Transport } from '../bridge'
import { encoded, encodePath } from '../http'
import {
  block,
  either,
  field,
  filled,
  flag,
  list,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
  rows,
  text,
} from '../read'
import { workspacePeer } from './runnerPeers'

/** A repository that is open on a machine; the runner may send more fields. */
export const workspaceEntry = record(
  {
    id: filled,
    name: maybe(text),
    /** The folder on the machine. */
    path: maybe(text),
    branch: maybe(text),
    /** The clone address. */
    upstream: maybe(text),
    dirty: maybe(flag),
  },
  { keepRest: true },
)
export type WorkspaceEntry = Read<typeof workspaceEntry>

export type TreeNode =
  /** A folder is `truncated` when the runner cut its listing short. */
  | { type: 'folder'; name: string; open?: boolean; truncated?: boolean; children: TreeNode[] }
  | { type?: 'file'; name?: string; path: string }

const treeNode: Reader<TreeNode> = either(
  record(
    {
      type: oneOf('folder'),
      name: text,
      open: maybe(flag),
      truncated: maybe(flag),
      children: rows((child) => treeNode(child)),
    },
    { keepRest: true },
  ),
  record({ type: maybe(oneOf('file')), name: maybe(text), path: filled }, { keepRest: true }),
)

const gitChange = record({ path: filled, status: or(text, '') }, { keepRest: true })

const workspaceProject = record(
  { tree: rows(treeNode), git: maybe(record({ changes: maybe(list(gitChange)) }, { keepRest: true })) },
  { keepRest: true },
)
export type WorkspaceProject = Read<typeof workspaceProject>

const gitStatus = block(
  { changes: rows(record({ add: or(number, 0), del: or(number, 0) }, { keepRest: true })) },
  { keepRest: true },
)

const branchList = block({ current: maybe(text), branches: rows(text), remotes: rows(text) })

/** A client of the workspaces on one machine's runner. */
export function workspaceSource(base: string, token = '', transport?: Transport) {
  const runner = workspacePeer(base, token, transport)
  return {
    kind: 'workspace' as const,
    listWorkspaces: () => runner.json('GET', '/workspaces', { read: rows(workspaceEntry) }),
    /** The files and changes of a workspace, folders opened to `depth` when it is given. */
    openProject: (id: string, depth?: number) =>
      runner.json('GET', encoded`/workspaces/${id}/project`, { query: { depth }, read: workspaceProject }),
    gitStatus: (id: string) => runner.json('GET', encoded`/workspaces/${id}/git/status`, { read: gitStatus }),
    /** The unified diff of the working tree. */
    gitDiff: (id: string) =>
      runner.json('GET', encoded`/workspaces/${id}/git/diff`, { read: field('diff', or(text, '')) }),
    branches: (id: string) =>
      runner.json('GET', encoded`/workspaces/${id}/git/branches`, { read: branchList }),
    readFile: async (id: string, path: string) =>
      (await runner.send('GET', encoded`/workspaces/${id}/files/` + encodePath(path))).text(),
  }
}

export type WorkspaceSource = ReturnType<typeof workspaceSource>
