/*
 * Reads what agents and terminals do on each machine of a fleet, then sums it up and words it.
 * `readFleetWork` gets the machines through `fanOut` and adds up `machineTotals`;
 * `machineWorkLine` uses the same totals, so a line and the sums agree. `fleetAgentRows` flattens
 * a finished result into one sorted list and sends no request.
 */
import { asSent, block, flag, list, maybe, number, or, type Read, record, rows, text } from '../../read'
import { plural } from '../../text/wording'
import { DEFAULT_BATCH, type FleetMachine, type FleetOptions, fanOut, fleetMachine } from './fanOut'

export const WORK_FANOUT = DEFAULT_BATCH

/** In the order in which agents are listed. */
const STATUSES = ['asking', 'busy', 'idle'] as const

/**
 * A missing id becomes empty and does not reject the agent: it still counts in the totals, but
 * `rowsOf` leaves it out.
 */
const workAgent = record(
  {
    id: or(text, ''),
    /** The name of the agent tool. */
    agent: or(text, ''),
    title: maybe(text),
    last: maybe(text),
    /** "asking" while it waits for the person, "busy" or "idle". */
    status: maybe(text),
    activity: maybe(text),
  },
  { keepRest: true },
)
export type WorkAgent = Read<typeof workAgent>

const count = or(number, 0)

/**
 * `dirty` may be a flag or a number. The `??` keeps a flag of false, which `||` would pass on to
 * the number reader.
 */
const workspaceWork = record({
  id: or(text, ''),
  project: block({
    name: or(text, ''),
    path: or(text, ''),
    branch: maybe(text),
    commit: maybe(text),
    dirty: maybe((value) => flag(value) ?? number(value)),
  }),
  agents: rows(workAgent),
  terms: block(
    { live: count, busy: count, waiting: count, waitsOn: rows(asSent<unknown>) },
    { keepRest: true },
  ),
  claims: rows(asSent<unknown>),
  updatedAt: maybe(asSent<unknown>),
})
export type WorkspaceWork = Read<typeof workspaceWork>

const workAnswer = record({ workspaces: list(workspaceWork), updatedAt: maybe(asSent<unknown>) })

/**
 * The work fields are optional because a machine that was not asked, or did not answer, has none.
 */
export type WorkMachine = FleetMachine & Partial<Read<typeof workAnswer>>

export interface FleetWork {
  machines: WorkMachine[]
  agents: number
  /** Questions that wait for the person. */
  waiting: number
  busyMachines: number
}

export interface FleetAgentRow {
  machineId: string
  machineName: string
  workspaceId: string
  project: string
  id: string
  agent: string
  title: string
  last?: string
  status: (typeof STATUSES)[number]
  activity?: string
}

/**
 * A machine without workspaces, silent ones included, gives zeros, so callers need not sort those
 * out first.
 */
export function machineTotals({ workspaces = [] }: Pick<WorkMachine, 'workspaces'>) {
  const totals = { agents: 0, waiting: 0 }
  for (const { agents, terms } of workspaces) {
    totals.agents += agents.length
    // Asking agents and waiting terminals add up: one agent that asks and two terminals that wait
    // make 3.
    totals.waiting += agents.filter(({ status }) => status === 'asking').length + terms.waiting
  }
  return totals
}

/** Who works where on all machines. Those in `exclude` are not asked. */
export async function readFleetWork(
  origin: string,
  token = '',
  { transport, limit = WORK_FANOUT, exclude }: FleetOptions & { exclude?: readonly string[] } = {},
): Promise<FleetWork> {
  // The last argument keeps the excluded machines from being asked. They stay in the result as
  // silent if they are approved and online.
  const machines = await fanOut<WorkMachine>(
    origin,
    token,
    {
      transport,
      limit,
      describe: fleetMachine,
      ask: async (runner) => ({
        outcome: 'work',
        ...(await runner.json('GET', '/work', { read: workAnswer })),
      }),
    },
    exclude,
  )
  // Holds an entry for each machine, so the sums cover the silent ones with 0. In `busyMachines` a
  // machine counts once, even if it has both agents and waiting questions.
  const totals = machines.map(machineTotals)
  return {
    machines,
    agents: totals.reduce((sum, { agents }) => sum + agents, 0),
    waiting: totals.reduce((sum, { waiting }) => sum + waiting, 0),
    busyMachines: totals.filter(({ agents, waiting }) => agents > 0 || waiting > 0).length,
  }
}

export const agentCount = (agents: number): string => plural(agents, 'agent')

const projectOf = ({ id, project }: WorkspaceWork) => project.name || id

/** What goes on at a machine, in one English line. */
export function machineWorkLine(machine: WorkMachine): string {
  // The outcome is settled before the workspaces are looked at; otherwise a machine that never
  // answered would read as one where nothing runs.
  const { outcome, workspaces = [] } = machine
  if (outcome === 'asleep') return 'asleep'
  if (outcome === 'offline') return 'not answering'
  if (outcome === 'not_approved') return 'waiting for approval'
  // Catches "silent", the outcome of a machine that was asked in vain or was excluded.
  if (outcome !== 'work') return 'no work summary from this machine (older runner, or a closed zone)'
  if (!workspaces.length) return 'nothing running right now'
  const { agents, waiting } = machineTotals(machine)
  // Parts that do not apply are false and drop out. A machine with no agents but one waiting
  // terminal shows the workspace and "1 waiting for you", without the words about no agent.
  return [
    workspaces.slice(0, 3).map(projectOf).join(', '),
    agents > 0 && agentCount(agents),
    waiting > 0 && `${waiting} waiting for you`,
    !agents && !waiting && 'no agent is running',
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Agents without an id give no row, so there can be fewer rows than the totals count. A status
 * outside `STATUSES` becomes idle, which keeps the sort below from meeting an index of -1. An
 * empty `last` adds no key at all.
 */
const rowsOf = (machine: WorkMachine, workspace: WorkspaceWork): FleetAgentRow[] =>
  workspace.agents
    .filter(({ id }) => id)
    .map(({ id, agent, title = '', last, status, activity }) => ({
      machineId: machine.id,
      machineName: machine.name || machine.id,
      workspaceId: workspace.id,
      project: projectOf(workspace),
      id,
      agent,
      title,
      ...(last && { last }),
      status: STATUSES.find((known) => known === status) ?? 'idle',
      activity,
    }))

/** The agents of all machines: those that ask, then the busy ones, each with the latest first. */
export function fleetAgentRows(
  { machines }: Pick<FleetWork, 'machines'>,
  excluded: readonly string[] = [],
): FleetAgentRow[] {
  // On the phone `localeCompare` makes a collator for each pair.
  const { compare } = new Intl.Collator()
  // `filter` and `flatMap` build new arrays, so the sort leaves the given machines alone.
  // Workspaces without an id are skipped. `activity` is compared as text with the sides swapped,
  // so the greatest comes first and a missing one last; machine name and agent id settle the ties.
  return machines
    .filter(({ id, outcome }) => outcome === 'work' && !excluded.includes(id))
    .flatMap((machine) => (machine.workspaces ?? []).flatMap((one) => (one.id ? rowsOf(machine, one) : [])))
    .sort(
      (a, b) =>
        STATUSES.indexOf(a.status) - STATUSES.indexOf(b.status) ||
        compare(b.activity ?? '', a.activity ?? '') ||
        compare(a.machineName, b.machineName) ||
        compare(a.id, b.id),
    )
}
