import type { Transport } from '../../bridge'
import { isTrue, list, oneOf, or, type Read, record, text } from '../../read'
import { localRules, runnerDoors } from '../doors'

export const LADDER_STEPS = ['corporate', 'personal', 'local'] as const
export type LadderStep = (typeof LADDER_STEPS)[number]

const stepName = oneOf(...LADDER_STEPS)

/** The order in which a machine reaches for a model. */
const modelLadder = record({
  /** The step in use. */
  step: or(oneOf(...LADDER_STEPS, ''), ''),
  reason: or(text, ''),
  steps: list(record({ name: stepName }, { keepRest: true })),
  order: list(stepName),
  work: isTrue,
})
export type ModelLadder = Read<typeof modelLadder>

export const readModelLadder = (base: string, token: string, transport?: Transport) =>
  runnerDoors(base, token, transport, localRules).ask('GET', '/machine/model-ladder', { read: modelLadder })

export const writeModelLadder = (
  base: string,
  token: string,
  order: readonly LadderStep[],
  off: unknown,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, localRules).ask('PUT', '/machine/model-ladder', {
    body: { order, off },
    read: modelLadder,
  })

export function stepLabel(step: string): string {
  if (step === 'corporate') return 'Employer’s subscription'
  return step === 'personal' ? 'Your own subscription' : 'Model on this machine'
}

/** Swaps a step with the one `delta` places away. Gives the same list when there is no such place. */
export function moveStep(
  order: readonly LadderStep[],
  step: LadderStep,
  delta: number,
): readonly LadderStep[] {
  const from = order.indexOf(step)
  const other = order[from + delta]
  if (from < 0 || !other) return order
  const moved = [...order]
  moved[from] = other
  moved[from + delta] = step
  return moved
}
