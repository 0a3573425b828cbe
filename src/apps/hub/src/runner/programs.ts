import { accessSync, constants, existsSync } from 'node:fs'
import { basename, delimiter, join } from 'node:path'

export interface Program {
  file: string
  args: string[]
  /** The agent's conversation, when it is known from the start. */
  thread?: string
}

const AGENT_TOOLS = ['claude', 'codex', 'gemini', 'grok']
/** Starts a shell without the person's settings, which may name a file for its history. */
const PLAIN_START: Record<string, string[]> = { bash: ['--norc'], zsh: ['-f'], fish: ['--private'] }
/** What the hub's start and npm add to the environment; version managers refuse to work beside some of it. */
const ADDED = /^(HUB_|npm_|(PORT|INIT_CWD|NODE|COLOR)$)/
const ADDED_FOLDER = /\/(node_modules\/\.bin|node-gyp-bin)$/
const CONVERSATION = /^[A-Za-z0-9][\w.-]{0,127}$/

/** Which agent tools this computer has. Whether one is signed in is known to the tool alone. */
export function agentTools(): Record<string, { installed: boolean }> {
  return Object.fromEntries(AGENT_TOOLS.map((name) => [name, { installed: findTool(name) !== null }]))
}

/** Stands in for an agent tool that this computer lacks, whose name it gets as $0. It runs nothing that is typed. */
const PLAYED_TOOL = `echo "This computer has no $0, so the local hub plays it."
while printf '> ' && read -r _; do echo "A real $0 would set to work now. Tasks shows a played agent at work."; done`

/** What a terminal runs for a command word; null for one that is neither the shell nor an agent tool. */
export function programFor(cmd: string, thread: string, resume: string): Program | null {
  if (cmd === 'shell') {
    const shells = [process.env.SHELL, '/bin/bash', '/bin/sh']
    const file = shells.find((one) => one && existsSync(one)) ?? 'sh'
    const isForTests = Boolean(process.env.HUB_CONTROL_KEY)
    return { file, args: (isForTests && PLAIN_START[programName(file)]) || [] }
  }
  if (!AGENT_TOOLS.includes(cmd)) return null
  const file = findTool(cmd)
  if (!file) return { file: '/bin/sh', args: ['-c', PLAYED_TOOL, cmd] }
  const isNamed = CONVERSATION.test(resume)
  const isLast = resume === 'last'
  if (cmd === 'claude') {
    if (isLast) return { file, args: ['--continue'] }
    if (isNamed) return { file, args: ['--resume', resume], thread: resume }
    if (CONVERSATION.test(thread)) return { file, args: ['--session-id', thread], thread }
  }
  if (cmd === 'codex') {
    if (isLast) return { file, args: ['resume', '--last'] }
    if (isNamed) return { file, args: ['resume', resume], thread: resume }
  }
  return { file, args: [] }
}

/** The person's own environment, without the settings and secrets of the hub. */
export function shellEnvironment(own: NodeJS.ProcessEnv): Record<string, string> {
  const kept = Object.entries(own).filter(
    (entry): entry is [string, string] => entry[1] !== undefined && !ADDED.test(entry[0]),
  )
  // A pager waits for keys that a phone's keyboard makes hard to find; the terminal scrolls by itself.
  const environment: Record<string, string> = {
    ...Object.fromEntries(kept),
    TERM: 'xterm-256color',
    PAGER: 'cat',
  }
  const folders = (own.PATH ?? '').split(delimiter).filter((folder) => !ADDED_FOLDER.test(folder))
  if (own.PATH) environment.PATH = folders.join(delimiter)
  // What tests type stays out of the person's history.
  if (own.HUB_CONTROL_KEY) environment.HISTFILE = ''
  if (own.LC_ALL || own.LC_CTYPE || own.LANG) return environment
  // Without a locale a shell takes everything but English letters apart.
  return { ...environment, LANG: process.platform === 'darwin' ? 'en_US.UTF-8' : 'C.UTF-8' }
}

/** A program's name as process lists show it: a login shell has a dash in front. */
export function programName(file: string): string {
  return basename(file).replace(/^-/, '')
}

function findTool(name: string): string | null {
  const files = (process.env.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .map((folder) => join(folder, name))
  return files.find(isExecutable) ?? null
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
