/*
 * Turns hub records into the texts, tabs and offered actions of the devices screen, without
 * fetching or storing anything. A raw status is first reduced to one of four words, which then
 * drive the label, the sort order and the actions. Privacy and space are each turned into a reason
 * why a machine is not fully the person's, and having such a reason is what moves it to the
 * managed tab. The time helpers take the current time as an argument, so results can be
 * reproduced.
 */
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@corvane/core/durations'
import type { NodePresence, NodeRecord, NodeTask, PairOffer } from '@corvane/core/machines/nodes'
import { plural } from '@corvane/core/text/wording'
import { SessionRevokeError } from '../account/signedInSessions'
import { NodeRelayError } from '../service/failure'

// What the devices screen says and offers. It speaks English only.

type StatusWord = 'pending' | 'approved' | 'revoked' | 'unknown'

export type Zone = { kind: 'personal' } | { kind: 'work' } | { kind: 'client'; name: string }

export type DeviceTab = 'machines' | 'sessions' | 'managed'

interface InstallTarget {
  id: 'unix' | 'windows'
  label: string
  command: string
}

export const DEVICE_TABS: readonly { id: DeviceTab; label: string }[] = [
  { id: 'machines', label: 'Machines' },
  { id: 'sessions', label: 'Sessions' },
  { id: 'managed', label: 'Managed' },
]

export const TAB_EMPTY: Readonly<Record<DeviceTab, string>> = {
  machines:
    'No machine of your own is paired yet. Pair one: the code is minted here and the install line runs on that machine.',
  sessions:
    'Nothing else is signed in with this account. Every browser, phone or desktop shell shows up here the moment it signs in.',
  managed:
    'Nothing managed. A work or client machine, or a machine paired in another of your spaces, lands here instead of the Machines tab.',
}

/**
 * The position here is the sort rank: machines that wait for an answer lead and revoked ones end
 * the list. A status word left out would get rank -1 and jump to the top.
 */
const STATUS_ORDER: readonly StatusWord[] = ['pending', 'approved', 'unknown', 'revoked']

const UNREACHABLE = 'Could not reach Corvane.'

const statusText = ({ status }: Pick<NodeRecord, 'status'>) => status?.trim() ?? ''

/**
 * Narrows the hub's free text to the four known words. No status counts as approved, while an
 * unrecognised one stays apart as unknown, so that it gets neither approve nor revoke.
 */
export function machineStatus(machine: Pick<NodeRecord, 'status'>): StatusWord {
  const status = statusText(machine)
  switch (status) {
    case '':
      return 'approved'
    case 'pending':
    case 'approved':
    case 'revoked':
      return status
    default:
      return 'unknown'
  }
}

export function statusLabel(machine: Pick<NodeRecord, 'status'>): string {
  switch (machineStatus(machine)) {
    case 'pending':
      return 'waiting for your yes'
    case 'revoked':
      return 'access revoked'
    case 'approved':
      return 'approved'
    case 'unknown':
      // Quotes the trimmed text as it came, since the word "unknown" alone would hide what the hub
      // said.
      return `unknown status: ${statusText(machine)}`
  }
}

const CLIENT = 'client:'

/**
 * Matching is exact after trimming: "client: Harbour " gives a client zone named Harbour and
 * "client:" one with an empty name. Any other word, "client" without its colon included, is
 * personal.
 */
export function machineZone({ privacy }: Pick<NodeRecord, 'privacy'>): Zone {
  const word = privacy?.trim() ?? ''
  if (word.startsWith(CLIENT)) return { kind: 'client', name: word.slice(CLIENT.length).trim() }
  return { kind: word === 'work' ? 'work' : 'personal' }
}

export function zoneLabel(zone: Zone): string {
  switch (zone.kind) {
    case 'work':
      return 'work zone'
    case 'client':
      return zone.name ? `client zone: ${zone.name}` : 'client zone'
    case 'personal':
      return 'personal'
  }
}

type Placed = Pick<NodeRecord, 'privacy' | 'space'>

function zoneReason(zone: Zone): string | null {
  switch (zone.kind) {
    case 'work':
      return 'This machine is marked as a work machine. The person who administers it still sees what runs on it, and Corvane does not route your personal conversations through it.'
    case 'client': {
      const where = zone.name ? `the client zone "${zone.name}"` : 'a client zone'
      return `This machine sits in ${where}. It is not your machine, and nothing personal is collected from it.`
    }
    case 'personal':
      return null
  }
}

/** Whether a machine was paired in another space than `here`; null is the personal one. */
export const isElsewhere = ({ space }: Pick<NodeRecord, 'space'>, here: string | null): boolean =>
  Boolean(space) && (space?.id ?? null) !== here

/**
 * Speaks only of machines from another space; one with no space at all is never elsewhere.
 */
function spaceReason(machine: Placed, here: string | null): string | null {
  if (!isElsewhere(machine, here)) return null
  const name = machine.space?.name
  return name
    ? `Paired in the space "${name}", not the one you are looking from. Everyone in that space sees it too.`
    : 'Paired in another of your spaces, not the one you are looking from.'
}

/** Why a machine is not fully the person's, seen from the space `here`; null when it is. */
export function managedReason(machine: Placed, here: string | null): string | null {
  // The filter drops the nulls, so the length tells whether any reason is left; the zone's reason
  // comes before the space's.
  const reasons = [zoneReason(machineZone(machine)), spaceReason(machine, here)].filter(Boolean)
  return reasons.length ? reasons.join(' ') : null
}

/**
 * Derived from the reason itself, so a machine is under managed exactly when there is a sentence
 * to explain it.
 */
export const tabOfMachine = (machine: Placed, here: string | null): DeviceTab =>
  managedReason(machine, here) ? 'managed' : 'machines'

export function machinesOfTab(
  machines: readonly NodeRecord[],
  tab: DeviceTab,
  here: string | null,
): NodeRecord[] {
  const place = (machine: NodeRecord) => STATUS_ORDER.indexOf(machineStatus(machine))
  // The filter has already made a new array, so sorting in place leaves the caller's list alone.
  // Equal ranks keep the order they came in.
  return machines.filter((machine) => tabOfMachine(machine, here) === tab).sort((a, b) => place(a) - place(b))
}

/** What can be done with a machine now. */
export function machineActions(machine: NodeRecord) {
  // Approving covers both a first yes and letting a revoked machine back in. Waking depends on
  // presence alone and not on status, whereas live needs both approval and presence.
  const status = machineStatus(machine)
  return {
    approve: status === 'pending' || status === 'revoked',
    revoke: status === 'approved',
    forget: true,
    wake: !machine.online && Boolean(machine.canWake),
    live: status === 'approved' && machine.online,
  }
}

export function confirmText(
  kind: 'revoke' | 'forget',
  { name, id }: Pick<NodeRecord, 'name' | 'id'>,
): string {
  const machine = name || id
  return kind === 'revoke'
    ? `Revoke ${machine}? Open terminals on it close immediately. The pairing stays, so one tap on Approve lets it back in.`
    : `Forget ${machine}? The pairing is gone for good. To use this machine again you have to run the install line on it once more.`
}

/**
 * Only tasks that are still queued can be cancelled; any other status is left out.
 */
export const cancellableTasks = (tasks: readonly NodeTask[]): NodeTask[] =>
  tasks.filter(({ status }) => status === 'queued')

/**
 * A note of nothing but spaces counts as none, and the request stands in for it, such as "POST
 * /runs".
 */
export const taskLine = ({ note, method, path }: Pick<NodeTask, 'note' | 'method' | 'path'>): string =>
  note.trim() || `${method} ${path}`

/** How long ago a time was. */
export function whenText(time: number | null | undefined, at = Date.now()): string {
  // Zero is treated like null, so a time that was never set does not read as 1970.
  if (!time) return 'unknown'
  const past = at - time
  // This also takes in negative ages from clocks that disagree. As it reaches up to two minutes,
  // "1 minute ago" never appears.
  if (past < 2 * MINUTE_MS) return 'just now'
  if (past < HOUR_MS) return `${plural(Math.floor(past / MINUTE_MS), 'minute')} ago`
  if (past < DAY_MS) return `${plural(Math.floor(past / HOUR_MS), 'hour')} ago`
  // Comes before the day count so that old times become dates. The locale and time zone are those
  // of the device.
  if (past >= 30 * DAY_MS) {
    return new Date(time).toLocaleDateString(undefined, { day: 'numeric', month: 'short', year: 'numeric' })
  }
  // Days are spans of 24 hours and not calendar days: 25 hours and 47 hours both read as
  // yesterday, while 20 hours ago stays in hours even across midnight.
  const days = Math.floor(past / DAY_MS)
  return days === 1 ? 'yesterday' : `${plural(days, 'day')} ago`
}

/**
 * Tells a length in its largest whole unit and drops the rest, so 90 minutes read as 1 hour.
 * Nothing, zero and negative lengths all read as not at all.
 */
export function durationText(ms: number | null | undefined): string {
  if (!ms || ms < 0) return 'not at all'
  if (ms < MINUTE_MS) return 'less than a minute'
  if (ms < HOUR_MS) return plural(Math.floor(ms / MINUTE_MS), 'minute')
  if (ms < DAY_MS) return plural(Math.floor(ms / HOUR_MS), 'hour')
  return plural(Math.floor(ms / DAY_MS), 'day')
}

/**
 * The same time means the start of the current stay when online and the last contact when not.
 */
export function presenceLine({ online, since }: Pick<NodePresence, 'online' | 'since'>, at = Date.now()) {
  if (online) return since ? `On the air since ${whenText(since, at)}` : 'On the air'
  return since
    ? `Last on the air ${whenText(since, at)}`
    : 'The hub has no record of when this machine was last on the air'
}

export function presenceHistoryLine({ recording, onlineDayMs, onlineWeekMs }: NodePresence): string {
  // Without recording the totals are not quoted, since a zero would then look like a measured
  // absence.
  if (!recording) return 'Presence history is off for this space, so only the last contact is known.'
  return `On the air ${durationText(onlineDayMs)} in the last day, ${durationText(onlineWeekMs)} in the last week.`
}

/** The install lines of a pairing offer, one for each kind of computer. */
export function installTargets(offer: PairOffer): InstallTarget[] {
  const targets: InstallTarget[] = [
    { id: 'unix', label: 'macOS or Linux', command: offer.installCommand },
    { id: 'windows', label: 'Windows', command: offer.installCommandWindows ?? '' },
  ]
  // Drops a target whose command is empty, so the result may hold two, one or none.
  return targets.filter(({ command }) => command)
}

/**
 * Rounds to the nearest minute and never goes below 0: 90 seconds give 2, 89 give 1, and less than
 * 30 give 0 shortly before the end.
 */
export const minutesLeft = (expiresAt: number, now: number): number =>
  Math.max(0, Math.round((expiresAt - now) / MINUTE_MS))

/** The peer's own sentence where it has one for the person; every other failure reads as out of reach. */
export function errorText(error: unknown): string {
  // Only these two error classes carry text meant for the person. A new one must be added here, or
  // its message is replaced.
  const isSaid = error instanceof NodeRelayError || error instanceof SessionRevokeError
  // An empty message is falsy and falls through to the general sentence as well.
  return (isSaid && error.message) || UNREACHABLE
}
