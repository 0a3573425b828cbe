import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import type { WebSocket } from 'ws'
import { HttpError } from '../http'
import { programFor } from './programs'
import { Shell } from './shell'
import type { Workspace } from './workspace'

const SHELLS_MAX = 32

interface TerminalOptions {
  now: () => number
  /** How long a shell waits for someone to come back. */
  lingerMs: number
}

/** The live shells of this machine. */
export class Terminals {
  private readonly shells = new Map<string, { shell: Shell; workspace: Workspace | null }>()

  constructor(private readonly options: TerminalOptions) {}

  all(): Shell[] {
    return [...this.shells.values()].map(({ shell }) => shell)
  }

  in(workspace: Workspace): Shell[] {
    return [...this.shells.values()].filter((one) => one.workspace === workspace).map(({ shell }) => shell)
  }

  /** Seats a socket at the shell that its address names, or at a new one. */
  admit(workspace: Workspace | null, query: URLSearchParams, socket: WebSocket): void {
    const shell = this.shellFor(workspace, query)
    if (shell) {
      shell.join(socket, {
        wantsHello: query.get('hello') === '1',
        wantsWheel: query.get('wheel') === '1',
        watches: query.get('take') === '0',
      })
      return
    }
    const reason = 'the shell has ended'
    socket.send(JSON.stringify({ type: 'gone', sid: query.get('sid'), cmd: query.get('cmd'), reason }))
    socket.close(1000, reason)
  }

  async close(): Promise<void> {
    await Promise.all(this.all().map((shell) => shell.end()))
  }

  /** Null when the shell that is asked for has ended. */
  private shellFor(workspace: Workspace | null, query: URLSearchParams): Shell | null {
    if (!workspace) return this.open(null, 'shell', query)
    const sid = query.get('sid')
    if (!sid) return this.open(workspace, query.get('cmd') || 'shell', query)
    return this.in(workspace).find((one) => one.sid === sid) ?? null
  }

  private open(workspace: Workspace | null, cmd: string, query: URLSearchParams): Shell {
    const folder = workspace?.folder ?? homedir()
    if (!existsSync(folder))
      throw new HttpError(404, 'folder_missing', 'The folder of this workspace is gone.')
    if (this.shells.size >= SHELLS_MAX)
      throw new HttpError(429, 'too_many_shells', 'Close another shell first.')
    const program = programFor(cmd, query.get('thread') ?? '', query.get('resume') ?? '')
    if (!program) throw new HttpError(409, 'not_installed', `This machine does not have "${cmd}".`)
    const sid = randomUUID()
    const shell = new Shell({
      sid,
      cmd,
      program,
      folder,
      now: this.options.now,
      // Nobody learns the id of a shell outside the workspaces, so nobody could come back to it.
      lingerMs: workspace ? this.options.lingerMs : 0,
      onEnd: () => this.shells.delete(sid),
    })
    this.shells.set(sid, { shell, workspace })
    return shell
  }
}
