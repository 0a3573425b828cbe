import { Refusal } from '../http'

/** A request of an agent that goes no further without the person's yes. */
export interface GateRequest {
  id: string
  lane: string
  subject: string
  who: string
  class: string
  at: string
  expiresAt: string
  state?: 'expired'
}

const WINDOW_MS = 30 * 60_000
/** The only lane on which a yes may hold for the rest of the session. */
const EFFECTS_LANE = 'effects'

/** The requests that wait on this machine; they are kept until they are answered or the runner ends. */
export class Gates {
  private readonly open: Omit<GateRequest, 'state'>[]

  constructor(
    project: string,
    private readonly now: () => number,
  ) {
    const at = (ago: number) => ({
      at: new Date(now() - ago).toISOString(),
      expiresAt: new Date(now() - ago + WINDOW_MS).toISOString(),
    })
    this.open = [
      {
        id: 'install-packages',
        lane: EFFECTS_LANE,
        subject: `Install the packages of ${project} from the registry`,
        who: 'claude',
        class: 'network',
        ...at(2 * 60_000),
      },
      {
        id: 'push-branch',
        lane: 'publish',
        subject: `Push the branch "evening-prices" of ${project}`,
        who: 'codex',
        class: 'repository',
        ...at(45 * 60_000),
      },
    ]
  }

  list(): GateRequest[] {
    return this.open.map((one) => (this.isExpired(one) ? { ...one, state: 'expired' } : one))
  }

  answer(fields: Record<string, unknown>): void {
    const request = this.find(fields)
    const isVerdict = typeof fields.approved === 'boolean'
    if (!isVerdict && !(fields.answer === 'session' && request.lane === EFFECTS_LANE)) {
      throw new Refusal(400, 'bad_answer', 'This request takes a yes or a no.')
    }
    if (this.isExpired(request)) {
      throw new Refusal(409, 'approval_expired', 'The time to answer has passed. Have it asked again.')
    }
    this.open.splice(this.open.indexOf(request), 1)
  }

  renew(fields: Record<string, unknown>): void {
    this.find(fields).expiresAt = new Date(this.now() + WINDOW_MS).toISOString()
  }

  private find({ lane, id }: Record<string, unknown>): Omit<GateRequest, 'state'> {
    const request = this.open.find((one) => one.lane === lane && one.id === id)
    if (!request) throw new Refusal(404, 'unknown_approval', 'This request was answered already.')
    return request
  }

  private isExpired({ expiresAt }: { expiresAt: string }): boolean {
    return Date.parse(expiresAt) <= this.now()
  }
}
