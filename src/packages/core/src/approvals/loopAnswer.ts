import { encoded } from '../http'
import type { Fields } from '../json'
import { EFFECTS_LANE } from './gates'
import { type LoopItem, type LoopOption, present } from './loopItem'

/** The id of an answer that is the person's own words. */
export const LOOP_REPLY = 'reply'

/** The request that carries an answer: to the service ("ask") or to the machine's runner ("gate"). */
export interface LoopAnswer {
  door: 'ask' | 'gate'
  path: string
  body: Fields
}

export const isGatewayApprovalRow = ({ source, kind }: LoopItem): boolean =>
  source === 'ask' && kind === 'approval'

export const approvesGatewayAction = (item: LoopItem, answerId: string): boolean =>
  isGatewayApprovalRow(item) && answerId !== 'no'

function gateAnswer({ id, lane }: LoopItem['ref'], answerId: string, words: string): LoopAnswer | null {
  if (!lane) return null
  if (answerId === 'renew') return { door: 'gate', path: '/approvals/renew', body: { lane, id } }
  const verdict =
    lane === EFFECTS_LANE && ['session', 'always'].includes(answerId)
      ? { answer: answerId }
      : { approved: answerId === 'allow', ...present({ changes: answerId === 'deny' ? words : '' }) }
  return { door: 'gate', path: '/approvals/answer', body: { lane, id, ...verdict } }
}

function askVerdict({ id, label }: LoopOption): Fields | null {
  if (id === 'no' || id === 'approve') return { approved: id === 'approve' }
  if (id === 'done' || id === 'delegated') return { approved: true, resolution: id }
  return id.startsWith('choice:') ? { approved: true, choice: label } : null
}

/** Null for an answer that the item does not take. `wholeAction`: the person has seen all of a gateway action. */
export function answerOf(
  item: LoopItem,
  answerId: string,
  words = '',
  { wholeAction }: { wholeAction?: boolean } = {},
): LoopAnswer | null {
  const answer = words.trim()
  const toAsk = (body: Fields): LoopAnswer => ({
    door: 'ask',
    path: encoded`/api/ask/${item.ref.id}/answer`,
    body,
  })
  if (answerId === LOOP_REPLY)
    return item.reply === 'answer' && answer ? toAsk({ approved: true, answer }) : null
  const chosen = item.answers.find(({ id }) => id === answerId)
  if (!chosen) return null
  if (item.source === 'gate') return gateAnswer(item.ref, answerId, answer)
  if (item.source !== 'ask' || (approvesGatewayAction(item, answerId) && wholeAction !== true)) return null
  const verdict = askVerdict(chosen)
  const expectedDigest = wholeAction === true ? item.humanLoop?.payloadDigest : ''
  return verdict && toAsk({ ...verdict, ...present({ answer, expectedDigest }) })
}
