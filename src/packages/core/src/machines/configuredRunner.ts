import type { Transport } from '../bridge'
import { failureText } from '../failureText'
import { type Peer, peer } from '../peer'
import { runnerConfig } from './runner'

export interface RunnerOptions {
  /** By default the runner that the page is set to. */
  runner?: { url: string; token?: string }
  fetchImpl?: Transport
  timeoutMs?: number
  signal?: AbortSignal
}

/** The runner for a client that reports each failure as `Unavailable`, also that no runner is configured. */
export function configuredRunner(
  { runner = runnerConfig(), fetchImpl }: RunnerOptions,
  Unavailable: new (absence: 'no_runner' | 'unreachable', detail?: string) => Error,
): Peer {
  if (!runner.url) throw new Unavailable('no_runner')
  return peer({
    base: runner.url,
    token: runner.token,
    transport: fetchImpl,
    unreachable: (cause) => new Unavailable('unreachable', failureText(cause)),
  })
}

/** As much of a body as an error quotes. */
export const excerpt = (body: string): string => body.slice(0, 200)
