import type { Transport } from '../bridge'
import { baseOf } from '../http'
import { type Answer, type Peer, peer } from '../peer'
import { filled } from '../read'
import { Refusal } from '../refusal'
import { machineSetupError } from './runnerErrors'

/** A runner whose refusals carry its message or code alone. A failure of the transport is passed on as it is. */
export function runnerPeer(base: string, token: string, transport?: Transport): Peer {
  return peer({
    base,
    token,
    transport,
    refused: (answer) => new Refusal(answer.said || runnerStatus(answer), answer),
  })
}

/** A runner whose failures tell everything that it said, or what to check when it said nothing. */
export function workspacePeer(base: string, token: string, transport?: Transport): Peer {
  return peer({
    base,
    token,
    transport,
    unreachable: () =>
      new Error(`runner unreachable at ${baseOf(base)} — is crv-runner up? (Settings → API → Runner URL)`),
    refused: (answer) =>
      machineSetupError(answer) ?? new Refusal(allSaid(answer) || silentWords(answer), answer),
  })
}

/** The words for a runner's refusal that brings none. */
export function runnerStatus({ status, statusText }: Pick<Answer, 'status' | 'statusText'>): string {
  return `runner ${status} ${statusText}`
}

/** Everything that a refusal says: its code and message, each once, and its output below them. */
function allSaid({ code, message, body }: Answer): string {
  const said = [...new Set([code, message])].filter(Boolean).join(': ')
  return [said, filled(body.output)].filter(Boolean).join('\n')
}

function silentWords(answer: Answer): string {
  const isToken = answer.status === 401 || answer.status === 403
  return isToken ? 'runner rejected the token — check Runner token in Settings' : runnerStatus(answer)
}
