/*
 * Sends a job to a computer and turns the answer into a run result. The first run says hello
 * through the direct door or the relay, tries the local addresses that the hello offers, and
 * remembers the road it settles on, so later runs skip all that. `call` sorts the bad answers into
 * `Refused`, which becomes a result and leaves the road alone, and `ComputerGone`, which forgets
 * the road and is thrown. The road and the latest hello are shared by all runs of one executor.
 */
import type { Transport } from '@corvane/core/bridge'
import { failureText } from '@corvane/core/failureText'
import { type Fields, isFields } from '@corvane/core/json'
import { peer } from '@corvane/core/peer'
import type { PocketExecutor } from '@corvane/core/pocket/job'
import { notRun, type PocketRunResult, readRunResult } from '@corvane/core/pocket/result'
import { block, filled, maybe, number, type Read, record, rows } from '@corvane/core/read'
import { Refusal, refusalCode } from '@corvane/core/refusal'
import { http } from '../../platform/http'
import { keystoreDevice, type PocketDevice } from './device'
import type { DirectDoor } from './directDoor'

/** The computer cannot be reached, or did not answer. */
export class ComputerGone extends Refusal {
  override name = 'ComputerGone'
}

/** The computer answered, and said no. */
export class Refused extends Refusal {
  override name = 'Refused'
}

export interface ComputerExecutor extends PocketExecutor {
  /** The name from the latest hello. */
  machine(): string | null
}

interface ComputerOptions {
  relayBase(nodeId: string): string
  token(): string
  direct?: DirectDoor | null
  fetch?: Transport
  device?(): Promise<PocketDevice>
  runTimeoutMs?: number
}

interface PocketRoute {
  base: string
  token: string
}

/** Long, because a first run waits for a yes on the computer's screen. */
const RUN_LIMIT_MS = 110_000
/**
 * Short, because the addresses are probed one after another: three silent ones already cost 4.5 s.
 */
const PROBE_LIMIT_MS = 1500
/**
 * These codes mean that the computer is gone even when the status is below 500, as in a 404 with
 * `node_offline`.
 */
const GONE_CODES = ['node_offline', 'node_timeout', 'node_unreachable', 'node_not_connected', 'pocket_failed']

const readHello = block({
  machine: maybe(filled),
  lan: maybe(record({ addrs: rows(filled), port: number, token: filled })),
})
type PocketHello = Read<typeof readHello>

/**
 * A refusal takes the shape of a job that did not run, so `runInOrder` returns it and does not
 * pass the job to the next executor.
 */
const refusalResult = ({ message }: Refused, machine: string): PocketRunResult => ({
  ...notRun({ kind: 'unsupported', message }),
  placement: 'computer',
  parity: 'real-runtime',
  machine,
})

/** Runs jobs on a computer, over the shortest road to it, which it remembers. One job at a time. */
export function computerExecutor(
  target: { nodeId: string; name: string },
  options: ComputerOptions,
): ComputerExecutor {
  const { direct, fetch = http, device = keystoreDevice, runTimeoutMs = RUN_LIMIT_MS } = options
  let remembered: PocketRoute | null = null
  let hello: PocketHello = {}

  /** The JSON object of a success; null when its body is anything else. */
  async function call(
    route: PocketRoute,
    path: string,
    body: object,
    limitMs: number,
  ): Promise<Fields | null> {
    const door = peer({
      ...route,
      headers: { accept: 'application/json' },
      credentials: 'include',
      transport: fetch,
      unreachable(cause) {
        const reason = failureText(cause)
        const silence = `no answer in ${Math.round(limitMs / 1000)} s`
        return new ComputerGone(reason === 'connection_timeout' ? silence : reason, { code: 'network' })
      },
    })
    const answer = await door.answer('POST', path, { body, limitMs })
    // A null is no failure yet: a hello reads it as one that offers nothing, while `run` throws
    // for want of a result.
    if (answer.ok) return isFields(answer.json) ? answer.json : null
    const { status } = answer
    const code = refusalCode(answer)
    const Failure = status >= 500 || GONE_CODES.includes(code) ? ComputerGone : Refused
    throw new Failure(answer.message || code, { status, code })
  }

  async function chooseRoute(who: object): Promise<PocketRoute> {
    const route = direct
      ? { base: direct.base, token: direct.pass }
      : { base: options.relayBase(target.nodeId), token: options.token() }
    hello = readHello(await call(route, '/pocket/hello', who, runTimeoutMs))
    const { lan, machine } = hello
    // On another network the same private address is somebody else's device: only the name tells them apart.
    if (direct || !lan || !machine) return route
    for (const address of lan.addrs) {
      const near = { base: `http://${address}:${lan.port}`, token: lan.token }
      // A probe that fails in whatever way, even by a refusal, becomes null, so the loop moves on
      // to the next address.
      const answer = await call(near, '/pocket/hello', who, PROBE_LIMIT_MS).catch(() => null)
      if (readHello(answer).machine === machine) return near
    }
    return route
  }

  return {
    placement: 'computer',
    // Null until a hello has named the computer; the name outlives a dropped road, up to the next
    // hello.
    machine: () => hello.machine ?? null,
    async run(job) {
      const { id, name } = await device()
      const who = { device: id, name }
      try {
        // A hello that throws assigns nothing, so the next run chooses a road afresh.
        remembered ??= await chooseRoute(who)
        const result = await call(remembered, '/pocket/run', { ...who, job }, runTimeoutMs)
        if (!result) throw new ComputerGone('the answer holds no result', { code: 'pocket_failed' })
        return readRunResult(result)
      } catch (failure) {
        // With a road, the refusal bears the name from the hello. Without one the hello itself was
        // refused, and a name left from an earlier hello must not be used.
        if (failure instanceof Refused)
          return refusalResult(failure, (remembered && hello.machine) || target.name)
        // The road must go before the failure is passed on, or the next run would try the same
        // dead address again.
        remembered = null
        throw failure
      }
    },
  }
}
