import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, jsonRequest } from '../http'
import { type Fields, fieldsOf, isFields, textOf, withoutGaps } from '../json'
import { askDoor, type Door, type DoorAnswer } from './doors'
import { nodeProxyURL } from './nodes'
import type { Privacy } from './profile'

const SETTINGS = ['name', 'profile', 'stayAwake', 'builds', 'ci', 'lights', 'service'] as const

/** How a machine is set up to serve its person. */
export interface MachineSetup {
  name: string
  profile: Privacy
  stayAwake: boolean
  builds: boolean
  ci: { on: boolean; installed: boolean; how?: string }
  lights: { on: boolean; known: boolean; how?: string }
  service: { on: boolean; how?: string }
  os: string
  /** Which of the settings this machine has. */
  supported: Record<(typeof SETTINGS)[number], boolean>
  notes?: Fields
  problems?: string[]
}

export type MachineSetupAnswer = DoorAnswer<MachineSetup, 'too_old' | 'not_mine' | 'unreachable' | 'failed'>

const setupDoor: Door<MachineSetup, { kind: 'too_old' } | { kind: 'not_mine' }> = {
  refusal(status, error) {
    if (status === 404 || (status === 403 && error === 'proxy_path_not_allowed')) return { kind: 'too_old' }
    return status === 403 && error === 'not_your_machine' ? { kind: 'not_mine' } : null
  },
  fallback: 'the machine answered',
  credentials: 'include',
  read: readSetup,
}

function readSetup(body: unknown): MachineSetup | null {
  const setup = fieldsOf(body)
  if (typeof setup.os !== 'string') return null
  const ci = fieldsOf(setup.ci)
  const lights = fieldsOf(setup.lights)
  const service = fieldsOf(setup.service)
  const supported = fieldsOf(setup.supported)
  return withoutGaps({
    name: textOf(setup.name) ?? '',
    profile: setup.profile === 'work' ? 'work' : 'personal',
    stayAwake: setup.stayAwake === true,
    builds: setup.builds === true,
    ci: withoutGaps({ on: ci.on === true, installed: ci.installed === true, how: textOf(ci.how) }),
    lights: withoutGaps({ on: lights.on === true, known: lights.known === true, how: textOf(lights.how) }),
    service: withoutGaps({ on: service.on === true, how: textOf(service.how) }),
    os: setup.os,
    supported: Object.fromEntries(
      SETTINGS.map((name) => [name, supported[name] === true]),
    ) as MachineSetup['supported'],
    notes: isFields(setup.notes) ? setup.notes : undefined,
    problems: Array.isArray(setup.problems)
      ? setup.problems.filter((problem) => typeof problem === 'string')
      : undefined,
  })
}

/** The setup door of a runner, or of a machine behind the service when its id is given. */
export function setupURL(base: string, nodeId = ''): string {
  return nodeId ? `${nodeProxyURL(base, nodeId)}/setup` : `${baseOf(base)}/setup`
}

// A base of slashes alone is the page's own origin.
const setupAddress = (base: string, nodeId: string) => (base.trim() ? setupURL(base, nodeId) : '')

export function readMachineSetup(
  base: string,
  token: string,
  nodeId = '',
  transport: Transport = bridgedFetch,
): Promise<MachineSetupAnswer> {
  return askDoor(setupAddress(base, nodeId), token, {}, setupDoor, transport)
}

/** Changes some of a machine's settings and gives the setup afterwards. */
export function writeMachineSetup(
  base: string,
  token: string,
  changes: Fields,
  nodeId = '',
  transport: Transport = bridgedFetch,
): Promise<MachineSetupAnswer> {
  return askDoor(setupAddress(base, nodeId), token, jsonRequest('PATCH', changes), setupDoor, transport)
}

/** The sentence for a refusal of the setup door; empty when there is nothing to say. */
export function machineSetupText(
  answer: { kind: DoorAnswer<unknown>['kind']; message?: string },
  name = 'this machine',
): string {
  switch (answer.kind) {
    case 'too_old':
      return `${name} runs a build older than this screen. Update it from the card above, then try again.`
    case 'not_mine':
      return `${name} belongs to whoever paired it: only they can set it up or send it a subscription.`
    case 'unreachable':
      return `${name} is not answering right now.`
    case 'failed':
      return answer.message ?? `${name} refused.`
    default:
      return ''
  }
}
