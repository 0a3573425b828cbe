/*
 * Checks which rule, if any, rememberedGate draws from earlier answers to the same action body.
 * The clock stands at 0 throughout, and a null result means that no remembered answer applies.
 */
import { GATEWAY_PREFIX } from './asks'
import {
  GATE_ALWAYS,
  GATE_ONCE,
  GATE_REMEMBERED,
  GATE_SESSION,
  type GateAnswer,
  rememberedGate,
} from './gateGrants'

const RUN = `${GATEWAY_PREFIX}{"kind":"machine_run"}`
const PAIR = `${GATEWAY_PREFIX}{"kind":"node_approve"}`
/**
 * With the clock at 0, past answers get negative times: 11 hours ago is -39,600,000 ms.
 */
const answer = (
  body: string,
  choice: string,
  hoursAgo: number,
  approved: boolean | null = true,
): GateAnswer => ({
  body,
  choice,
  approved,
  answeredAt: -hoursAgo * 3_600_000,
})

// Session answers of 11 and 13 hours lie on either side of the limit. Bodies must match exactly,
// so one added space makes another action.
test.each<[string, string, GateAnswer[], string | null]>([
  ['a denial wins', RUN, [answer(RUN, GATE_ALWAYS, 2), answer(RUN, GATE_ONCE, 1, false)], 'grant.deny'],
  ['always lasts', RUN, [answer(RUN, GATE_ALWAYS, 13)], 'grant.always'],
  ['a session answer holds', RUN, [answer(RUN, GATE_SESSION, 11)], 'grant.session'],
  ['a session answer runs out', RUN, [answer(RUN, GATE_SESSION, 13)], null],
  ['a machine is never let in always', PAIR, [answer(PAIR, GATE_ALWAYS, 13)], null],
  ['once is forgotten', RUN, [answer(RUN, GATE_ONCE, 0)], null],
  ['memory does not renew itself', RUN, [answer(RUN, GATE_REMEMBERED, 0, false)], null],
  ['an open ask is no denial', RUN, [answer(RUN, GATE_ALWAYS, 0, null)], null],
  ['another body is another action', RUN, [answer(`${RUN} `, GATE_ALWAYS, 0)], null],
  ['an empty body is none', '', [answer('', GATE_ALWAYS, 0)], null],
])('%s', (_, body, answers, rule) => {
  expect(rememberedGate(body, answers, 0)?.rule ?? null).toBe(rule)
})
