import { baseOf } from '@corvane/core/http'
import { asPerson } from '../service/asPerson'
import { ownerScope } from '../session/ownerScope'

/** The service's event stream of one run on a machine. */
export function runEventsUrl(base: string, node: string, run: string): string {
  return `${baseOf(base)}/api/nodes/${encodeURIComponent(node)}/runs/${encodeURIComponent(run)}/events`
}

/** Whether the status says that the runner or the relay lacks this door. */
export function doorMissing(status: number): boolean {
  return status === 404 || status === 405
}

/** The request of a stream that the service relays. It ends with the person who opened it. */
export const streamRequest = (): RequestInit =>
  asPerson({ headers: { accept: 'text/event-stream' }, signal: ownerScope().signal })
