import type { Transport } from '../../bridge'
import { type Answer, type Peer, peer } from '../../peer'
import { Refusal } from '../../refusal'
import { runnerStatus } from '../runnerPeers'

/** What an answer says in words: its status when it is not JSON, and nothing when its JSON is silent. */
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
