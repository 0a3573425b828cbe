import type { Transport } from '../../bridge'
import { type Answer, type Peer, peer } from '../../peer'
import { Refusal } from '../../refusal'

/** One of the programs that a machine's companion runs. One that is off on the machine answers 503. */
export function programPeer(
  program: 'Pulse' | 'Runs' | 'Clones' | 'Night',
  base: string,
  token: string,
  transport?: Transport,
): Peer {
  const refused = (answer: Answer) =>
    new Refusal(answer.said || `${program} door returned ${answer.status}`, answer)
  return peer({ base, token, transport, credentials: 'include', lenient: true, refused, unreadable: refused })
}
