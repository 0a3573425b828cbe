/*
 * Holds the approval requests of agents in one list in memory, where the person can see, answer or
 * renew them. `raiseGate` adds to the list and an answer takes away from it. Expiry is worked out
 * from `expiresAt` and the injected clock when it matters, so an expired request stays listed and
 * can still be renewed, but not answered before that.
 */
import { EFFECTS_LANE } from '@corvane/core/approvals/gates'
import type { Fields } from '@corvane/core/json'
import { bodyOf, HttpError } from '../../http'
import type { Computer, RunnerArea } from '../area'

/** A request of an agent that goes no further without the person's yes. */
export interface GateRequest {
  /**
   * Looked up together with `lane`, so the same id may stand in two lanes.
   */
  id: string
  lane: string
  subject: string
  who: string
  class: string
  at: string
  expiresAt: string
  /**
   * Set by the list route on the copy that it sends, not on the kept request.
   */
  state?: 'expired'
  block?: string
  orphaned?: boolean
}

const WINDOW_MS = 30 * 60_000

/** The requests that wait on this machine; they are kept until they are answered or the runner ends. */
export function gates({ workspaces, isMadeUp, now }: Computer) {
  const project = workspaces[0]?.name ?? 'this computer'
  // Both times count from the asking. Asked 45 minutes ago with a window of 30, `push-branch`
  // expired 15 minutes before the start, while `install-packages`, asked 2 minutes ago, has 28
  // left.
  const asked = (agoMs: number) => ({
    at: new Date(now() - agoMs).toISOString(),
    expiresAt: new Date(now() - agoMs + WINDOW_MS).toISOString(),
  })
  const examples: GateRequest[] = [
    {
      id: 'install-packages',
      lane: EFFECTS_LANE,
      subject: `Install the packages of ${project} from the registry`,
      who: 'claude',
      class: 'network',
      ...asked(2 * 60_000),
    },
    {
      id: 'push-branch',
      lane: 'publish',
      subject: `Push the branch "evening-prices" of ${project}`,
      who: 'codex',
      class: 'repository',
      ...asked(45 * 60_000),
    },
  ]
  const open = isMadeUp ? [] : examples

  const isExpired = ({ expiresAt }: GateRequest) => Date.parse(expiresAt) <= now()
  const find = ({ lane, id }: Fields) => {
    const request = open.find((one) => one.lane === lane && one.id === id)
    if (!request) throw new HttpError(404, 'unknown_approval', 'This request was answered already.')
    return request
  }

  return {
    routes: {
      'GET /approvals': () =>
        Response.json(open.map((one) => (isExpired(one) ? { ...one, state: 'expired' } : one))),

      'POST /approvals/answer': async (call) => {
        const fields = await bodyOf(call)
        const isVerdict = typeof fields.approved === 'boolean'
        // A boolean settles a request in any lane, but `session` is taken only in the effects
        // lane. This comes before the lookup, so a malformed answer gets a 400 even if the request
        // is gone.
        if (!isVerdict && !(fields.answer === 'session' && fields.lane === EFFECTS_LANE)) {
          throw new HttpError(400, 'bad_answer', 'This request takes a yes or a no.')
        }
        const request = find(fields)
        if (isExpired(request)) {
          throw new HttpError(409, 'approval_expired', 'The time to answer has passed. Have it asked again.')
        }
        // Yes and no end alike: the request leaves the list, and a second answer gets the 404 of
        // `find`.
        open.splice(open.indexOf(request), 1)
        return Response.json({ ok: true })
      },

      'POST /approvals/renew': async (call) => {
        // `find` returns the kept object, so the list shows the new expiry at once; `at` still
        // tells when it was first asked.
        find(await bodyOf(call)).expiresAt = asked(0).expiresAt
        return Response.json({ ok: true })
      },
    },
    commands: {
      /** Lets an agent on this machine ask for a yes. */
      raiseGate: (fields: Partial<GateRequest> & Pick<GateRequest, 'id' | 'subject'>): GateRequest => {
        // `fields` come last and so override every default, the two times included.
        const request = { lane: EFFECTS_LANE, who: 'claude', class: 'network', ...asked(0), ...fields }
        open.push(request)
        return request
      },
    },
  } satisfies RunnerArea
}
