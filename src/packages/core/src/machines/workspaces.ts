import type { Transport } from '../bridge'
import { encoded, encodePath } from '../http'
import { isFields } from '../json'
import {
  asSent,
  block,
  field,
  filled,
  flag,
  list,
  maybe,
  number,
  or,
  type Read,
  type Reader,
  record,
  rows,
  text,
} from '../read'
import { workspacePeer } from './runnerPeers'

/** A repository that is open on a machine; the runner may send more fields. */
const workspaceEntry = record(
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
  | { type?: 'file'; path: string }

// By hand, and without a copy of each file: a tree can hold tens of thousands.
const treeNode: Reader<TreeNode> = (value) => {
  if (!isFields(value)) return undefined
  if (value.type === 'folder') return treeFolder(value)
  return filled(value.path) ? asSent<TreeNode>(value) : undefined
}

export const treeNodes = rows(treeNode)

const treeFolder = record(
  { type: asSent<'folder'>, name: text, open: maybe(flag), truncated: maybe(flag), children: treeNodes },
  { keepRest: true },
)

const gitChange = record({ path: filled, status: or(text, '') }, { keepRest: true })

export const workspaceProject = record(
  { tree: treeNodes, git: maybe(record({ changes: maybe(list(gitChange)) }, { keepRest: true })) },
  { keepRest: true },
)
export type WorkspaceProject = Read<typeof workspaceProject>

export const gitStatus = block(
  { changes: rows(record({ add: or(number, 0), del: or(number, 0) }, { keepRest: true })) },
  { keepRest: true },
)

const branchList = block({ current: maybe(text), branches: rows(text), remotes: rows(text) })

/** The path of a workspace's door. */
export const doorOf = (id: string, door: string): string => encoded`/workspaces/${id}` + door

export const fileDoor = (id: string, path: string): string => doorOf(id, `/files/${encodePath(path)}`)

/**
 * What the phone reads of the workspaces on one machine. It stands apart from `workspaceSource`, which has these
 * operations and all the others, so that the app need not load the others.
 */
export function workspaceReader(base: string, token = '', transport?: Transport) {
  const runner = workspacePeer(base, token, transport)
  return {
    listWorkspaces: () => runner.json('GET', '/workspaces', { read: rows(workspaceEntry) }),
    /** The files and changes of a workspace, folders opened to `depth` when it is given. */
    openProject: (id: string, depth?: number) =>
      runner.json('GET', doorOf(id, '/project'), { query: { depth }, read: workspaceProject }),
    readFile: async (id: string, path: string) => (await runner.send('GET', fileDoor(id, path))).text(),
    gitStatus: (id: string) => runner.json('GET', doorOf(id, '/git/status'), { read: gitStatus }),
    /** A unified diff: of the whole working tree unless a path or a range is given. */
    gitDiff: (
      id: string,
      path?: string,
      range?: { from: string; to?: string },
      options?: { staged?: boolean },
    ) =>
      runner.json('GET', doorOf(id, '/git/diff'), {
        query: { path, staged: options?.staged, from: range?.from, to: range?.to },
        read: field('diff', or(text, '')),
      }),
    branches: (id: string) => runner.json('GET', doorOf(id, '/git/branches'), { read: branchList }),
  }
}
