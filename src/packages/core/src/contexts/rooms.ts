/*
 * Reads a room's state, feed and proposals, and sends decisions and releases of claims in the name
 * of `human`. Each call is one request through `ask`, with a reader that fills gaps in the answer.
 */
import { encoded } from '../http'
import { fieldsOf } from '../json'
import { block, field, fields, number, or, rows } from '../read'
import { type ContextsOptions, contextsDoors } from './contextsPeer'

const ask = contextsDoors('room')
const count = or(number, 0)

/**
 * An answer with none of these fields still gives a whole state, with empty lists and zeros.
 */
const state = block({
  participants: rows(fields),
  claims: rows(fields),
  limits: block({ maxParticipants: count, tokenBudget: count }, { keepRest: true }),
  spent: count,
  last: count,
})

export const roomState = (options: ContextsOptions, roomId: string) =>
  ask(options, 'GET', encoded`/api/rooms/${roomId}/state`, state)

export function roomFeed(options: ContextsOptions, roomId: string, since = 0) {
  // Built anew for each call because `since` is the fallback: without a cursor in the answer, a
  // reader at 4 stays at 4.
  const page = block({ posts: rows(fields), cursor: or(number, since), last: or(number, since) })
  return ask(options, 'GET', encoded`/api/rooms/${roomId}/feed?since=${since}`, page)
}

export const roomProposals = (options: ContextsOptions, roomId: string) =>
  ask(options, 'GET', encoded`/api/rooms/${roomId}/proposals`, field('proposals', rows(fields)))

export function decideProposal(
  options: ContextsOptions,
  roomId: string,
  proposalId: string,
  verdict: string,
  why = '',
) {
  const body = { proposalId, by: 'human', verdict, why }
  return ask(
    options,
    'POST',
    encoded`/api/rooms/${roomId}/decisions`,
    field('proposal', or(fields, null)),
    body,
  )
}

export async function releaseClaim(options: ContextsOptions, roomId: string, claimId: string): Promise<void> {
  // The answer is awaited so that a refusal rejects, but its content is dropped.
  await ask(options, 'DELETE', encoded`/api/rooms/${roomId}/claim/${claimId}?by=human`, fieldsOf)
}
