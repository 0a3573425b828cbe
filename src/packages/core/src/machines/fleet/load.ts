/*
 * Reads the load of the machines in a fleet and picks the one with the most room. `fanOut` lists
 * the machines and asks each that can answer for its computes; `loadOf` turns the raw gauges into
 * a ratio, a memory verdict and counts. A machine that fails stays in the result without a `load`,
 * so it cannot be picked.
 */
import { asSent, block, maybe, number, or, type Read, record, rows, text } from '../../read'
import { DEFAULT_BATCH, type FleetMachine, type FleetOptions, fanOut, fleetMachine } from './fanOut'

export const FLEET_FANOUT = DEFAULT_BATCH

const gauges = record({
  cpus: maybe(number),
  memTotalKb: maybe(number),
  /** The load of the last minute. */
  load1: maybe(number),
  power: maybe(text),
  batteryPct: maybe(number),
  tempC: maybe(number),
  thermalLimitPct: maybe(number),
  memFreePct: maybe(number),
  swapUsedKb: maybe(number),
  swapTotalKb: maybe(number),
  compressedKb: maybe(number),
})
type Gauges = Read<typeof gauges>

/**
 * Shells and runs are only counted, so their entries pass without a check of their shape.
 */
const computes = record({
  machine: gauges,
  total: block({ rssKb: or(number, 0), procs: or(number, 0) }),
  shells: rows(asSent<unknown>),
  runs: rows(asSent<unknown>),
})

export interface MachineLoad extends Gauges {
  /** The load for each processor. */
  busy: number
  /** Memory is short. */
  tight: boolean
  rssKb: number
  procs: number
  shells: number
  runs: number
}

export interface LoadMachine extends FleetMachine {
  arch?: string
  canWake: boolean
  load?: MachineLoad
}

export interface FleetLoad {
  machines: LoadMachine[]
  /** The personal machine with the most room for more work. */
  freest: LoadMachine | null
}

/** A free share of 0 means that the machine does not report one. */
export function memoryTight({ memFreePct = 0, swapUsedKb, memTotalKb }: Gauges): boolean {
  // At 10 the memory is tight; at 11 the swap still has a say.
  if (memFreePct > 0 && memFreePct <= 10) return true
  // One eighth of the memory in swap is the limit: with 8 GiB that is 1 GiB. If either number is
  // absent or 0, the swap proves nothing.
  return !!swapUsedKb && !!memTotalKb && swapUsedKb >= memTotalKb / 8
}

/**
 * A load of 4 on 8 processors gives 0.5, and 16 gives 2, so the ratio is not capped at 1. Without
 * a processor count it is 0.
 */
export const busyRatio = (load1 = 0, cpus = 0): number => (cpus > 0 && load1 >= 0 ? load1 / cpus : 0)

const loadOf = ({ machine, total, shells, runs }: Read<typeof computes>): MachineLoad => ({
  ...machine,
  ...total,
  busy: busyRatio(machine.load1, machine.cpus),
  tight: memoryTight(machine),
  shells: shells.length,
  runs: runs.length,
})

/**
 * A machine without a privacy value counts as personal.
 */
const isPersonal = ({ privacy = '' }: FleetMachine) => privacy !== 'work' && !privacy.startsWith('client:')

/**
 * Tight memory outweighs everything, so a busy machine with memory to spare beats an idle tight
 * one. Then the lower ratio wins, and on a tie the one with more processors.
 */
const byRoom = (a: MachineLoad, b: MachineLoad) =>
  Number(a.tight) - Number(b.tight) || a.busy - b.busy || (b.cpus ?? 0) - (a.cpus ?? 0)

/** How loaded each machine is. Those in `exclude` are asked too, but are never the freest. */
export async function readFleetLoad(
  origin: string,
  token = '',
  { transport, limit = FLEET_FANOUT, exclude = [] }: FleetOptions & { exclude?: readonly string[] } = {},
): Promise<FleetLoad> {
  const machines = await fanOut<LoadMachine>(origin, token, {
    transport,
    limit,
    describe: (node) => ({ ...fleetMachine(node), arch: node.arch, canWake: node.canWake === true }),
    ask: async (runner) => ({
      outcome: 'load',
      load: loadOf(await runner.json('GET', '/computes', { read: computes })),
    }),
  })
  // `flatMap` drops the machines without a load and pairs the rest with theirs, so the sort needs
  // no check. With no candidate left, `freest` is undefined and becomes null below.
  const [freest] = machines
    .filter((machine) => isPersonal(machine) && !exclude.includes(machine.id))
    .flatMap((machine) => (machine.load ? [{ machine, load: machine.load }] : []))
    .sort((a, b) => byRoom(a.load, b.load))
  return { machines, freest: freest?.machine ?? null }
}
