import type { Transport } from '../../bridge'
import { type Answer, type Peer, peer } from '../../peer'
import { Refusal } from '../../refusal'
import { runnerStatus } from '../runnerPeers'

/** The message of an answer: its status when it is not JSON, and empty when its JSON has no message. */
export const detailOf = (answer: Answer): string =>
  answer.json === undefined ? runnerStatus(answer) : answer.said

/** A runner as it is asked about its containers and task worlds. */
export const resourcePeer = (base: string, token: string, transport?: Transport): Peer =>
  peer({
    base,
    token,
    transport,
    refused: (answer) => new Refusal(detailOf(answer) || `runner ${answer.status}`, answer),
  })

/** The request that does what a preview has described, once the person agrees. */
export const CONFIRMED = { body: { confirm: true } }
