import type { Transport } from '../bridge'
import { field, filled, flag, isTrue, list, maybe, or, type Read, record, text } from '../read'
import { runnerDoors, runnerRules } from './doors'

/** The mode that a runner installs for the machine's Claude Code command-line tool. */
const modeState = record({
  claudeVersion: maybe(filled),
  /** The installed Claude Code is older than the mode needs. */
  isOldClaude: isTrue,
  isInstalled: flag,
  isEnabled: isTrue,
  modVersion: maybe(filled),
  /** The version that the runner carries. */
  sourceVersion: maybe(filled),
  minVersion: maybe(filled),
  where: or(text, ''),
  next: or(text, ''),
  reason: maybe(filled),
})
export type ClaudeModeState = Read<typeof modeState>

const saidLines = field('said', list(text))

export const readClaudeMode = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, runnerRules).ask('GET', '/claude/mode', { read: modeState })

/** Installs the mode and gives the lines that the installation said. */
export const installClaudeMode = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, runnerRules).ask('POST', '/claude/mode', { read: saidLines })

export const removeClaudeMode = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, runnerRules).ask('DELETE', '/claude/mode', { read: saidLines })
