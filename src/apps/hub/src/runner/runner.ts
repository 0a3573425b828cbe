import { readFile } from 'node:fs/promises'
import type { WebSocket } from 'ws'
import { findRoute, Refusal, type Routes } from '../http'
import { answerFile } from './files'
import { judgeFlow } from './flows'
import { Gates } from './gates'
import { drawMap, type ImportMap, type Survey, surveyCode } from './importMap'
import { agentTools } from './programs'
import type { Shell } from './shell'
import { Terminals } from './terminals'
import { describeWorkspace, findWorkspace, readProject, type Workspace } from './workspace'

/** The programs of a machine, as the hub reaches them. */
export interface Runner {
  /** Answers one relayed request; `path` is what follows "/proxy", with the query. */
  handle(request: {
    method: string
    path: string
    headers: Headers
    body: Uint8Array
    signal: AbortSignal
  }): Promise<Response>
  /** Takes over an upgraded socket of a relayed terminal. */
  openSocket(path: string, socket: WebSocket): void
  close(): Promise<void>
}

export interface RunnerOptions {
  workspaces: Workspace[]
  now?: () => number
  /** How long a shell waits for someone to come back. */
  lingerMs?: number
}

interface Call {
  params: Record<string, string>
  query: URLSearchParams
  /** The fields of the JSON body. */
  fields: () => Record<string, unknown>
  signal: AbortSignal
}

type Door = (call: Call) => Response | Promise<Response>

const LINGER_MS = 60 * 60_000
const EMPTY_MAP: ImportMap = { nodes: [], edges: [], progress: { mapped: 0, total: 0 } }

export function startRunner({ workspaces, now = Date.now, lingerMs = LINGER_MS }: RunnerOptions): Runner {
  const terminals = new Terminals({ workspaces, now, lingerMs })
  const gates = new Gates(workspaces[0]?.name ?? 'this computer', now)
  const surveys = new Map<Workspace, { survey: Survey; expanded: Set<string> }>()

  const workspaceOf = ({ params }: Call) => findWorkspace(workspaces, params.ws)
  const answerSessions = ({ query }: Call, some: Workspace[]) => {
    const sessions = some
      .flatMap((workspace) => terminals.in(workspace).map((shell) => sessionOf(workspace, shell)))
      .sort((a, b) => b.lastActivity.localeCompare(a.lastActivity))
    return Response.json({ sessions: sessions.slice(0, Number(query.get('limit')) || undefined) })
  }
  const survey = async (workspace: Workspace) => {
    const made = { survey: await surveyCode(workspace.folder), expanded: new Set<string>() }
    surveys.set(workspace, made)
    return made
  }

  const doors: Routes<Door> = {
    'GET /healthz': () => {
      const shells = terminals.all()
      const busy = shells.filter((shell) => shell.isBusy).length
      const has = { ok: true, workspaces: true, companion: true }
      return Response.json({ ...has, agents: agentTools(), busy, liveShells: shells.length })
    },
    'GET /companion/status': () => Response.json({ localAgent: false, agents: agentTools() }),
    'GET /lanes': () => answerLanes(process.env.LANES_FILE),

    'GET /workspaces': async () => Response.json(await Promise.all(workspaces.map(describeWorkspace))),
    'GET /workspaces/:ws/project': async (call) =>
      Response.json(await readProject(workspaceOf(call), Number(call.query.get('depth')) || undefined)),
    'GET /workspaces/:ws/files/*': (call) =>
      answerFile(workspaceOf(call).folder, decodePath(call.params.rest), call.signal),

    'GET /workspaces/:ws/map': (call) => {
      const known = surveys.get(workspaceOf(call))
      return Response.json(known ? drawMap(known) : EMPTY_MAP)
    },
    'POST /workspaces/:ws/import': async (call) => Response.json(drawMap(await survey(workspaceOf(call)))),
    'POST /workspaces/:ws/map/expand': async (call) => {
      const workspace = workspaceOf(call)
      const known = surveys.get(workspace) ?? (await survey(workspace))
      known.expanded.add(String(call.fields().node))
      return Response.json(drawMap(known))
    },

    'GET /workspaces/:ws/terms': (call) =>
      Response.json({ sessions: terminals.in(workspaceOf(call)).map(liveShellOf) }),
    'DELETE /workspaces/:ws/terms/:sid': async (call) => {
      const shell = terminals.in(workspaceOf(call)).find((one) => one.sid === call.params.sid)
      if (!shell) throw new Refusal(404, 'not_found', 'This shell has ended already.')
      await shell.end()
      return new Response(null, { status: 204 })
    },
    'GET /workspaces/:ws/sessions': (call) => answerSessions(call, [workspaceOf(call)]),
    'GET /sessions': (call) => answerSessions(call, workspaces),
    'GET /journal/sessions': (call) => answerSessions(call, workspaces),
    'GET /runs': () => Response.json([]),
    'POST /flows/validate': ({ fields }) => Response.json(judgeFlow(fields())),

    'GET /approvals': () => Response.json(gates.list()),
    'POST /approvals/answer': ({ fields }) => {
      gates.answer(fields())
      return Response.json({ ok: true })
    },
    'POST /approvals/renew': ({ fields }) => {
      gates.renew(fields())
      return Response.json({ ok: true })
    },
  }

  return {
    async handle({ method, path, body, signal }) {
      const { pathname, searchParams: query } = new URL(`http://runner${path}`)
      const found = findRoute(doors, method, pathname)
      // A door that this runner lacks answers without an error of its own: so clients tell its age.
      if (!found) return new Response(null, { status: 404 })
      try {
        return await found.handler({ params: found.params, query, fields: () => fieldsOf(body), signal })
      } catch (error) {
        if (error instanceof Refusal) return error.toResponse()
        throw error
      }
    },

    openSocket(path, socket) {
      // What counts is the close that follows an error.
      socket.on('error', () => {})
      terminals.admit(path, socket)
    },

    close: () => terminals.close(),
  }
}

function liveShellOf(shell: Shell) {
  return {
    sid: shell.sid,
    cmd: shell.cmd,
    attached: shell.isAttached,
    busy: shell.isBusy,
    lastOutput: new Date(shell.lastOutput).toISOString(),
    preview: shell.preview,
  }
}

function sessionOf(workspace: Workspace, shell: Shell) {
  return {
    id: shell.sid,
    workspaceId: workspace.id,
    kind: 'shell',
    title: shell.title,
    agent: shell.cmd,
    project: workspace.folder,
    live: true,
    busy: shell.isBusy,
    lastActivity: new Date(shell.lastOutput).toISOString(),
    preview: shell.preview,
  }
}

/** A machine's lane table is a file that the person writes; most machines have none. */
async function answerLanes(file: string | undefined): Promise<Response> {
  if (!file) throw new Refusal(503, 'lanes_unconfigured', 'LANES_FILE names no lane table.')
  try {
    return Response.json(JSON.parse(await readFile(file, 'utf8')))
  } catch {
    throw new Refusal(503, 'lanes_unconfigured', `The lane table ${file} cannot be read.`)
  }
}

function decodePath(path = ''): string {
  try {
    return decodeURIComponent(path)
  } catch {
    throw new Refusal(400, 'bad_request', 'That path cannot be read.')
  }
}

function fieldsOf(body: Uint8Array): Record<string, unknown> {
  try {
    const fields: unknown = JSON.parse(new TextDecoder().decode(body))
    if (fields !== null && typeof fields === 'object') return { ...fields }
  } catch {
    // Refused below, as any other body without fields.
  }
  throw new Refusal(400, 'bad_request', 'The body is not a JSON object.')
}
