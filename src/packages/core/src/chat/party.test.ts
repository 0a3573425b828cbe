/*
 * Tests the party functions on one small party: how a typed turn is routed, which code each
 * refusal carries, how the lead is passed on, and how ids are made from names.
 */
import {
  addParticipant,
  newParty,
  type PartyParticipant,
  removeParticipant,
  routeTurn,
  setLead,
  slugId,
  validateParty,
} from './party'

/**
 * Frozen, like the party itself, so that a function that wrote to its input would throw in strict
 * mode.
 */
const boko: PartyParticipant = Object.freeze({ id: 'b', name: 'Boko', kind: 'boko', lead: true })
const agent: PartyParticipant = Object.freeze({ id: 'a', name: 'Код', kind: 'agent' })
const ann: PartyParticipant = Object.freeze({ id: 'h', name: 'Ann', kind: 'human' })
const party = Object.freeze([boko, agent, ann])

test.each<[string, object]>([
  [' hi @ann ', { to: [boko], body: 'hi @ann', broadcast: false }],
  ['@код: @ВСЕ, go', { to: [agent, boko], body: 'go', broadcast: true }],
  ['@ann @Код @код go', { to: [agent] }],
  ['@ann hi', { ok: true, to: [] }],
  ['@ hi', { to: [boko], body: '@ hi' }],
  ['@all, ', { code: 'empty_body' }],
  [' ', { code: 'empty_body' }],
  ['@Bob hi', { message: 'no such participant in this chat: @Bob' }],
])('the turn %j', (text, routed) => {
  expect(routeTurn(party, text)).toMatchObject(routed)
})

// Two leads also give "no_lead", and "?!" fails because no id can be made from it.
test.each([
  ['empty_party', routeTurn([], 'hi')],
  ['no_lead', validateParty([boko, { ...agent, lead: true }])],
  ['bad_participant', addParticipant(party, { id: '', name: '?!', kind: 'agent' })],
  ['reserved_name', addParticipant(party, { id: 'x', name: ' All ', kind: 'agent' })],
  ['duplicate', addParticipant(party, { id: 'x', name: 'ANN', kind: 'agent' })],
  ['human_lead', newParty(ann, boko)],
  ['human_lead', setLead(party, 'h')],
  ['not_in_party', setLead(party, 'x')],
  ['not_in_party', removeParticipant(party, 'x')],
  ['lead_locked', removeParticipant([boko], 'b')],
])('refusal %#: %s', (code, refusal) => {
  expect(refusal).toMatchObject({ ok: false, code })
})

test('a lead can leave after passing the lead on', () => {
  // `newParty` clears the agent's own lead flag, since only its first argument leads.
  const passed = setLead(
    newParty(boko, { ...agent, lead: true }) as PartyParticipant[],
    'a',
  ) as PartyParticipant[]
  expect(removeParticipant(passed, 'b')).toEqual([{ ...agent, lead: true }])
})

test('an id keeps the letters of any script', () => {
  expect(slugId(' _Мой  Agent_2! ')).toBe('мой--agent-2')
})
