import { type Answer, type Peer, peer } from '../peer'
import { Refusal } from '../refusal'
import { serviceOf } from '../serviceOptions'

/** The service, asked with the page's session. Failures begin with the subject, unless `special` words them. */
export function cookiePeer(subject: string, base: string, special?: (answer: Answer) => string | null): Peer {
  return peer({
    ...serviceOf({ base }),
    unreachable: () => new Error(`${subject} unreachable — check the API base in Settings`),
    refused: (answer) =>
      new Refusal(
        special?.(answer) || answer.said || `${subject} ${answer.status} ${answer.statusText}`,
        answer,
      ),
  })
}
