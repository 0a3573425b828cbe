/*
 * Builds the client for a workspace's kit on a runner: what its agents have, the skills, the
 * integrations and the install of the MCP door. Calls go through the peer of their door, and where
 * a reader is given it replaces unreadable parts with defaults or drops them. A skill or plan that
 * was asked for has no sensible default, so its absence fails the call even after a success.
 */
import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import { type Answer, peer } from '../../peer'
import {
  asSent,
  block,
  field,
  filled,
  flag,
  isTrue,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  text,
  where,
} from '../../read'
import { Refusal } from '../../refusal'
import { isDoorMissing, RunnerDoorMissingError } from '../runnerErrors'
import { runnerStatus } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { mapSkill, mapSkills } from './skills'

/** The context window of one agent session. */
const kitWindow = mapped(
  record({
    tokens: where(number, (tokens) => tokens > 0),
    model: maybe(filled),
    priced: isTrue,
    nextTurnUsd: or(number, 0),
    advice: or(oneOf('ok', 'heavy', 'fold'), 'ok'),
  }),
  (sent) => (sent.priced ? sent : { ...sent, nextTurnUsd: 0 }),
)
/**
 * Without a readable count of tokens above 0 there is no window. `nextTurnUsd` is 0 unless the
 * window is marked as priced, so 0 may also mean that the price is not known.
 */
export type KitWindow = Read<typeof kitWindow>

const mcpState = or(oneOf('installed', 'missing'), 'missing')

export const mapKit = block({
  mcp: block({ local: mcpState, owner: mcpState, personal: mcpState }),
  live: or(oneOf('missing', 'installed', 'live', 'unknown'), 'unknown'),
  window: maybe(kitWindow),
  skills: mapSkills,
  actions: rows(asSent),
  agents: rows(asSent),
  runs: rows(asSent),
})
export type WorkspaceKit = Read<typeof mapKit>

const skillFile = block({ skill: mapSkill, content: or(text, ''), truncated: isTrue })

/**
 * The door's name is bound first, so that a missing door can be told by name. Other refusals use
 * the runner's own words, or its status when it gave none: a bare 403 becomes `runner 403
 * Forbidden`.
 */
const refusedAt = (door: string) => (answer: Answer) =>
  isDoorMissing(answer)
    ? new RunnerDoorMissingError(door, answer)
    : new Refusal(answer.said || runnerStatus(answer), answer)

/** What the agents of a workspace have to work with: its MCP door, skills and integrations. */
export function kitSource(base: string, token = '', transport?: Transport) {
  const door = (name: string) =>
    peer({ base, token, transport, credentials: 'include', refused: refusedAt(name) }).json
  const kit = door('workspace kit')
  const skills = door('workspace skills')
  const integrations = door('workspace integrations')
  const mcp = door('mcp install')

  // Serves both planning and writing. `planSkill` puts `dryRun: true` after the caller's fields,
  // so a `dryRun: false` among them cannot turn a plan into a write; `writeSkill` sends the body
  // as it is. A `null` plan fails like a missing one.
  async function planOf(id: string, body: object): Promise<unknown> {
    const plan = await skills('POST', doorOf(id, '/skills'), {
      body,
      read: field('plan', maybe(asSent<unknown>)),
    })
    if (!plan) throw new Error('the runner answered without a plan')
    return plan
  }

  return {
    workspaceKit: (id: string, sid?: string) =>
      kit('GET', doorOf(id, sid ? encoded`/kit?sid=${sid}` : '/kit'), { read: mapKit }),
    workspaceSkills: (id: string) =>
      skills('GET', doorOf(id, '/skills'), { read: block({ skills: mapSkills, home: or(flag, true) }) }),
    async readSkill(id: string, skillId: string) {
      // An unreadable skill reads as `null`, which the check below rules out, so callers can rely
      // on `skill`.
      const { skill, ...file } = await skills('GET', doorOf(id, encoded`/skills?id=${skillId}`), {
        read: skillFile,
      })
      if (!skill) throw new Error('the runner answered without a skill')
      return { skill, ...file }
    },
    /** What `writeSkill` would do, without doing it. */
    planSkill: (id: string, skill: object) => planOf(id, { ...skill, dryRun: true }),
    writeSkill: planOf,
    integrations: (id: string) =>
      integrations('GET', doorOf(id, '/integrations'), { read: field('servers', rows(asSent)) }),
    integrationTools: (id: string, server: string) =>
      integrations('GET', doorOf(id, encoded`/integrations?server=${server}`), {
        read: field('tools', rows(asSent)),
      }),
    // Arguments that are left out or `null` go out as an empty object, so the field is there
    // either way.
    callIntegration: (id: string, server: string, tool: string, args?: object | null) =>
      integrations('POST', doorOf(id, '/integrations/call'), {
        body: { server, tool, arguments: args ?? {} },
        read: field('text', or(text, '')),
      }),
    installMcpDoor: (id: string) => mcp('POST', doorOf(id, '/mcp/install'), { body: { door: 'local' } }),
  }
}
