import type { Transport } from '../bridge'
import { baseOf } from '../http'
import type { Fields } from '../json'
import { block, fields, filled, isTrue, list, maybe, or, type Read, record, text } from '../read'
import { type DoorAnswer, doors, ownerRules } from './doors'
import { nodeProxyURL } from './nodes'
import { privacyWord } from './profile'

/** How a machine is set up to serve its person. */
const machineSetup = record({
  name: or(text, ''),
  profile: or(privacyWord, 'personal'),
  stayAwake: isTrue,
  builds: isTrue,
  ci: block({ on: isTrue, installed: isTrue, how: maybe(filled) }),
  lights: block({ on: isTrue, known: isTrue, how: maybe(filled) }),
  service: block({ on: isTrue, how: maybe(filled) }),
  os: text,
  /** Which of the settings this machine has. */
  supported: block({
    name: isTrue,
    profile: isTrue,
    stayAwake: isTrue,
    builds: isTrue,
    ci: isTrue,
    lights: isTrue,
    service: isTrue,
  }),
  notes: maybe(fields),
  problems: maybe(list(text)),
})
export type MachineSetup = Read<typeof machineSetup>

const setupPath = (nodeId: string) => `${nodeId && nodeProxyURL('', nodeId)}/setup`

// Here a base of slashes alone is the page's own origin.
const setupDoors = (base: string, token: string, transport?: Transport) =>
  doors({ base, token, transport, credentials: 'include' }, ownerRules)

/** The setup door of a runner, or of a machine behind the service when its id is given. */
export const setupURL = (base: string, nodeId = ''): string => baseOf(base) + setupPath(nodeId)

export const readMachineSetup = (base: string, token: string, nodeId = '', transport?: Transport) =>
  setupDoors(base, token, transport).ask('GET', setupPath(nodeId), { read: machineSetup })

/** Changes some of a machine's settings and gives the setup afterwards. */
export const writeMachineSetup = (
  base: string,
  token: string,
  changes: Fields,
  nodeId = '',
  transport?: Transport,
) => setupDoors(base, token, transport).ask('PATCH', setupPath(nodeId), { body: changes, read: machineSetup })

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
