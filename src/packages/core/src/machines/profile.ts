import type { Transport } from '../bridge'
import { block, field, filled, isTrue, maybe, oneOf, type Read, record } from '../read'
import { localRules, runnerDoors } from './doors'

export const privacyWord = oneOf('personal', 'work')
export type Privacy = Read<typeof privacyWord>

/** How the Claude Code command-line tool of a machine is signed in. */
const claudeAuth = record({
  mode: oneOf('account', 'keychain-login', 'api-key', 'none'),
  account: maybe(filled),
  bought: maybe(filled),
  /** What the machine's managed settings prescribe. */
  managed: block({ present: isTrue, forceLoginMethod: maybe(filled), forceLoginOrgUUID: maybe(filled) }),
})
export type ClaudeAuth = Read<typeof claudeAuth>

const profile = field('privacy', privacyWord)

export const readMachineProfile = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, localRules).ask('GET', '/machine/profile', { read: profile })

/** Changes a machine's privacy and gives the one in force afterwards. */
export const writeMachineProfile = (base: string, token: string, privacy: Privacy, transport?: Transport) =>
  runnerDoors(base, token, transport, localRules).ask('PUT', '/machine/profile', {
    body: { privacy },
    read: profile,
  })

export const readClaudeAuth = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, localRules).ask('GET', '/machine/claude-auth', { read: claudeAuth })
