import { gatewayFields } from './asks'
import {
  type AccessRequest,
  type AccessVerdict,
  type AnswerKind,
  applyAnswer,
  decide,
  type Grant,
} from './ladder'

export const GATE_ONCE = 'Allow once'
export const GATE_SESSION = 'This session'
export const GATE_ALWAYS = 'Always here'
export const GATE_OPTIONS = [GATE_ONCE, GATE_SESSION, GATE_ALWAYS] as const

/** The choice of an answer that was given from memory. It grants nothing, or a grant would renew itself. */
export const GATE_REMEMBERED = 'Remembered answer'

/** An earlier answer to an ask of the gateway. */
export interface GateAnswer {
  body?: string
  choice?: string | null
  approved?: boolean | null
  answeredAt: number
}

/** What a gateway action asks for. Letting a machine in weighs as much as paying. */
export function gateRequest(body: string): AccessRequest {
  const kind = gatewayFields(body)?.kind
  return {
    who: { kind: 'agent', id: 'mcp' },
    what: { action: 'command', target: body },
    where: {},
    risk: kind === 'approve_node' || kind === 'node_approve' ? 'pay' : 'send',
  }
}

function lastingKind({ approved, choice }: GateAnswer): AnswerKind | null {
  if (choice === GATE_REMEMBERED || typeof approved !== 'boolean') return null
  if (!approved) return 'deny'
  if (choice === GATE_SESSION) return 'session'
  return choice === GATE_ALWAYS ? 'always' : null
}

/** The grants that the earlier answers to exactly this body leave behind. */
export function gateGrants(body: string, answers: readonly GateAnswer[]): Grant[] {
  const request = gateRequest(body)
  return answers.flatMap((answer) => {
    const kind = answer.body === body ? lastingKind(answer) : null
    return (kind && applyAnswer(request, kind, answer.answeredAt).grant) ?? []
  })
}

/** The verdict that the person has already given on this action; null when they must be asked. */
export function rememberedGate(
  body: string,
  answers: readonly GateAnswer[],
  now: number,
): AccessVerdict | null {
  const verdict = decide(gateRequest(body), { mode: 'approve', now }, gateGrants(body, answers))
  return verdict.rule.startsWith('grant.') ? verdict : null
}
