import type { Transport } from '../bridge'
import { failureText } from '../failureText'
import { type Answer, type Peer, peer } from '../peer'
import { Refusal, type RefusalFacts } from '../refusal'

export interface ContextsOptions {
  /** The service's origin; the page's own when absent. */
  base?: string
  token?: string
  fetchImpl?: Transport
  signal?: AbortSignal
}

export class ContextsUnavailable extends Refusal {
  override name = 'ContextsUnavailable'
  constructor(
    readonly reason: 'unreachable' | 'unconfigured' | 'unauthorized',
    detail?: string,
    answer?: RefusalFacts,
  ) {
    super(detail || reason, answer)
  }
}

/** The error of a refusal. Where the service gave no message, it is the subject and the status. */
export function contextsRefusal(subject: string, answer: Answer): Refusal {
  if (answer.status === 503) return new ContextsUnavailable('unconfigured', '', answer)
  if (answer.status === 401) return new ContextsUnavailable('unauthorized', '', answer)
  return new Refusal(answer.said || `${subject}: ${answer.status}`, answer)
}

export function contextsPeer(subject: string, { base = '', token, fetchImpl }: ContextsOptions): Peer {
  return peer({
    base,
    token,
    transport: fetchImpl,
    credentials: 'include',
    unreachable: (cause) => new ContextsUnavailable('unreachable', failureText(cause)),
    refused: (answer) => contextsRefusal(subject, answer),
  })
}

/** Asks a door of rooms or contexts under the options' signal. */
export const contextsDoors =
  (subject: string) =>
  <T>(
    options: ContextsOptions,
    method: string,
    path: string,
    read: (value: unknown) => T | undefined,
    body?: object,
  ) =>
    contextsPeer(subject, options).json<T>(method, path, { body, read, signal: options.signal })
