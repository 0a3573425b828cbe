import type { Transport } from '../bridge'
import { type Peer, peer } from '../peer'
import { number } from '../read'
import { Refusal } from '../refusal'

/** A refusal of the account's doors, in the service's own words where it gave any. */
export class AccountError extends Refusal {
  override name = 'AccountError'
  /** When the same request may be made again, for one that came too soon. */
  readonly retryAt = number(this.body.retryAt)
}

/** The service as it is asked about the person, whatever workspace is active. */
export function accountPeer(
  service: 'profile' | 'network',
  origin: string,
  token: string,
  transport?: Transport,
): Peer {
  return peer({
    base: origin,
    token,
    transport,
    credentials: 'include',
    lenient: true,
    refused: (answer) =>
      new AccountError(answer.said || `${service} service returned ${answer.status}`, answer),
  })
}
