/*
 * Holds the questions that agents put to the person of an account, and takes one answer to each.
 * The list route and the answer route both start from asksFor, which gives teammates an empty
 * list, and both call approvalOf, which works out digest and state anew from the ask and the
 * clock. The client sends back the digest it was shown, and the answer route compares it with a
 * fresh one. The commands work on asksOf directly and so skip the checks of the routes.
 */
import { createHash, randomUUID } from 'node:crypto'
import { GATEWAY_HOST, GATEWAY_PREFIX } from '@corvane/core/approvals/asks'
import type { Area } from '../area'
import { bodyOf, HttpError, noContent, textOf } from '../http'
import type { Me } from '../hub'
import { perWorld, THIS_COMPUTER, type World } from '../world'

/** A question to the account's person. */
export interface Ask {
  id: string
  subject: string
  body?: string
  options: string[]
  step?: { href: string; gate: 'consent' | 'identity' | 'payment' | 'other'; delegable?: boolean }
  review?: { href: string; what?: string }
  origin?: { host?: string; session?: string; cwd?: string }
  status: 'open' | 'answered'
  createdAt: number
  approved?: boolean
  /** How long an action from the gateway may be approved. */
  lifeMs?: number
}

const APPROVAL_LIFE_MS = 10 * 60_000

/**
 * The given fields come last and replace the defaults, which is how a sample gets an earlier
 * createdAt.
 */
const make = (world: World, fields: Partial<Ask> & Pick<Ask, 'subject'>): Ask => ({
  id: `ask_${randomUUID()}`,
  options: [],
  status: 'open',
  createdAt: world.now(),
  ...fields,
})

const asksOf = perWorld((world) => [
  make(world, {
    subject: 'What should half a portion of jam cost?',
    body: 'The menu has a price for whole portions only, and half of it is not a round sum.',
    options: ['Exactly half', 'Half, rounded up'],
    origin: {
      host: world.machines.find((one) => one.computer === THIS_COMPUTER)?.name,
      session: 'claude',
      cwd: '~/example',
    },
    createdAt: world.now() - 3 * 60_000,
  }),
  make(world, {
    subject: 'Print the receipts of Saturday in the cloud?',
    body: `${GATEWAY_PREFIX}${JSON.stringify({
      kind: 'machine_run',
      deviceId: 'cloud',
      project: 'example',
      agent: 'codex',
      command: 'node main.js orders/saturday.json',
      timeout: 60,
    })}`,
    origin: { host: GATEWAY_HOST, session: 'codex' },
    // The example waits for whoever takes their time to look around.
    lifeMs: 24 * 60 * 60_000,
  }),
])

/** The account's teammates are asked nothing. */
export const asksFor = ({ world, person }: Pick<Me, 'world' | 'person'>) =>
  person === world.people[0] ? asksOf(world) : []

/** What agents and machines ask the person through the service. */
export function asks() {
  // Searches only the asks it is handed, so a teammate gets the same 404 for an existing id as for
  // an unknown one.
  const find = (some: Ask[], id: string | undefined): Ask => {
    const ask = some.find((one) => one.id === id)
    if (!ask) throw new HttpError(404, 'ask_not_found', 'Nobody asks that.')
    return ask
  }

  return {
    routes: {
      'GET /api/ask': (call, me) => {
        const status = call.url.searchParams.get('status') ?? 'open'
        const found = asksFor(me).filter((one) => one.status === status)
        // humanLoop is undefined for a plain question, and JSON then leaves the field out.
        return Response.json({ asks: found.map((one) => ({ ...one, humanLoop: approvalOf(me.world, one) })) })
      },

      'POST /api/ask/:id/answer': async (call, me) => {
        // Comes before the lookup, so an API token learns nothing about which ids exist.
        if (me.credential.kind === 'api') {
          throw new HttpError(403, 'person_only', 'Only the person who is asked can answer.')
        }
        const ask = find(asksFor(me), call.params.id)
        const { approved, choice, expectedDigest } = await bodyOf(call)
        // A choice may be left out, even if there are options. One that is given must be among
        // them, so an ask without options takes none.
        if (typeof approved !== 'boolean' || (choice && !ask.options.includes(textOf(choice)))) {
          throw new HttpError(400, 'bad_answer', 'That does not answer the question.')
        }
        if (ask.status !== 'open') {
          throw new HttpError(409, 'ask_answered', 'This was answered already.')
        }
        const approval = approvalOf(me.world, ask)
        // A refusal needs neither a digest nor time left; only an approval lets the action
        // through.
        if (approval && approved) {
          if (approval.state === 'expired') {
            throw new HttpError(409, 'ask_expired', 'The time to approve this has passed.')
          }
          if (expectedDigest !== approval.payloadDigest) {
            throw new HttpError(428, 'review_required', 'Read the whole action before you approve it.')
          }
        }
        // Changes the stored object itself, so the next list and the next answer see it closed.
        Object.assign(ask, { status: 'answered', approved })
        return noContent()
      },
    },
    commands: {
      /** Asks the account's person something; an action that comes from the gateway gets its digest. */
      ask: (world, fields: Partial<Ask> & Pick<Ask, 'subject'>) => {
        const ask = make(world, fields)
        asksOf(world).push(ask)
        return ask
      },

      /** The person answers somewhere else. */
      closeAsk: (world, id: string) => {
        // Closes the ask without looking at its status, digest or age, unlike the route.
        Object.assign(find(asksOf(world), id), { status: 'answered', approved: true })
      },
    },
  } satisfies Area
}

/** An agent's action can be approved for a while only, and only as it was shown, which the digest proves. */
function approvalOf(world: World, { id, origin, body, createdAt, status, approved, lifeMs }: Ask) {
  // Both marks are needed: an ask from the gateway's host with an ordinary body counts as a plain
  // question.
  if (origin?.host !== GATEWAY_HOST || !body?.startsWith(GATEWAY_PREFIX)) return undefined
  // With createdAt 0 and no lifeMs the end is 600000: at 599999 the action is pending, at 600000
  // it is expired.
  const expiresAt = createdAt + (lifeMs ?? APPROVAL_LIFE_MS)
  // The digest covers the owner, the ask, its end and the whole body, so a change to any of them
  // voids an earlier approval. Everything here must stay the same between listing and answering,
  // so the current time must not go in.
  const shown = JSON.stringify([1, world.people[0].id, id, expiresAt, body])
  const payloadDigest = `sha256:${createHash('sha256').update(shown).digest('hex')}`
  // Tested before the clock, so a refused action stays rejected after its time has run out.
  if (approved === false) return { payloadDigest, state: 'rejected' }
  if (world.now() >= expiresAt) return { payloadDigest, state: 'expired' }
  return { payloadDigest, state: status === 'answered' ? 'approved' : 'pending' }
}
