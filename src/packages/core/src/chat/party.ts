// Who takes part in a chat, and who answers a typed turn. No function changes the party that it is given.

export interface PartyParticipant {
  /**
   * Unique within a party and compared exactly, with regard to case.
   */
  id: string
  /**
   * Unique within a party regardless of case, because turns address participants by it.
   */
  name: string
  /** "boko" is the mascot. */
  kind: 'boko' | 'agent' | 'human'
  /** The one participant that gets every turn that names nobody. */
  lead?: boolean
}

/**
 * The text for "unknown_addressee" ends in "@" because `refuse` appends the name that was typed.
 */
const REFUSALS = {
  empty_party: 'chat party is empty',
  bad_participant: 'participant needs id, name and a known kind',
  reserved_name: 'participant name is reserved',
  duplicate: 'participant id and name must be unique in a chat',
  no_lead: 'chat party has no lead participant',
  unknown_addressee: 'no such participant in this chat: @',
  empty_body: 'say something after the address',
  human_lead: 'a human cannot be the lead participant',
  not_in_party: 'no such participant in this chat',
  lead_locked: 'pass the lead to someone else first',
}

/**
 * Returned, not thrown: callers must tell it from a party, which is an array, or from a routed
 * turn by `ok`.
 */
export interface PartyRefusal {
  ok: false
  code: keyof typeof REFUSALS
  message: string
}

export interface RoutedTurn<P> {
  ok: true
  /** Empty when only people were addressed. */
  to: P[]
  /**
   * The trimmed text without its leading addresses; an address further in stays.
   */
  body: string
  broadcast: boolean
}

const KINDS = ['boko', 'agent', 'human']
const ADDRESS = /^@([\p{L}\p{N}_-]+)[,:]?\s*/u

const refuse = (code: PartyRefusal['code'], detail = ''): PartyRefusal => ({
  ok: false,
  code,
  message: REFUSALS[code] + detail,
})

/** The names that address everyone who answers. */
export const reservedName = (name: string): boolean => ['all', 'все'].includes(name.trim().toLowerCase())

export const findParticipant = <P extends PartyParticipant>(party: readonly P[], id: string): P | null =>
  party.find((one) => one.id === id) ?? null

export const leadOf = <P extends PartyParticipant>(party: readonly P[]): P | null =>
  party.find((one) => one.lead) ?? null

export const answerers = <P extends PartyParticipant>(party: readonly P[]): P[] =>
  party.filter((one) => one.kind !== 'human')

/**
 * `map` makes a new array, so sorting does not reorder the party.
 */
export const participantNames = (party: readonly PartyParticipant[]): string[] =>
  party.map((one) => one.name).sort()

/**
 * "Data_Team!" becomes "data-team". A name without letters or digits gives an empty id, which
 * `validateParty` refuses.
 */
export const slugId = (name: string): string =>
  name
    .trim()
    .toLowerCase()
    .replace(/[ _]/g, '-')
    .replace(/[^\p{L}\p{N}-]/gu, '')
    .replace(/^-+|-+$/g, '')

/** Null for a valid party. */
export function validateParty(party: readonly PartyParticipant[]): PartyRefusal | null {
  if (party.length === 0) return refuse('empty_party')
  const ids = new Set<string>()
  const names = new Set<string>()
  for (const { id, name, kind } of party) {
    if (!id || !name || !KINDS.includes(kind)) return refuse('bad_participant')
    if (reservedName(name)) return refuse('reserved_name')
    if (ids.has(id) || names.has(name.toLowerCase())) return refuse('duplicate')
    ids.add(id)
    names.add(name.toLowerCase())
  }
  // Exactly one lead is required, so two leads are refused with the same code as none.
  return party.filter((one) => one.lead).length === 1 ? null : refuse('no_lead')
}

/** Reads the addresses at the start of a turn, such as "@ann, @all". */
export function routeTurn<P extends PartyParticipant>(
  party: readonly P[],
  text: string,
): RoutedTurn<P> | PartyRefusal {
  // Later steps rely on this: names are unique, so a lookup has one possible match, and there is
  // one lead to fall back on.
  const refusal = validateParty(party)
  if (refusal) return refusal
  const addressed = new Set<P>()
  let broadcast = false
  let body = text.trim()
  // Each pass cuts one address off the front, so the loop ends at the first word that is not an
  // address.
  for (let found = ADDRESS.exec(body); found; found = ADDRESS.exec(body)) {
    const [whole, address = ''] = found
    if (reservedName(address)) {
      broadcast = true
      for (const one of answerers(party)) addressed.add(one)
    } else {
      const named = party.find((one) => one.name.toLowerCase() === address.toLowerCase())
      // One unknown name refuses the whole turn, even when others before it were found.
      if (!named) return refuse('unknown_addressee', address)
      addressed.add(named)
    }
    body = body.slice(whole.length)
  }
  if (!body) return refuse('empty_body')
  const to = broadcast || addressed.size > 0 ? answerers([...addressed]) : party.filter((one) => one.lead)
  return { ok: true, to: to.map((one) => ({ ...one })), body, broadcast }
}

/**
 * Gives the refusal, or else fresh copies, so that changing a result leaves the participants
 * passed in untouched.
 */
const checked = <P extends PartyParticipant>(party: P[]): P[] | PartyRefusal =>
  validateParty(party) ?? party.map((one) => ({ ...one }))

export function newParty<P extends PartyParticipant>(lead: P, ...others: P[]): P[] | PartyRefusal {
  if (lead.kind === 'human') return refuse('human_lead')
  // The position decides the lead and overwrites any flag the participants bring along.
  return checked([lead, ...others].map((one, index) => ({ ...one, lead: index === 0 })))
}

/** A participant without an id gets one from its name. */
export function addParticipant<P extends PartyParticipant>(
  party: readonly P[],
  added: P,
): P[] | PartyRefusal {
  // The newcomer never takes the lead. An id made from its name can clash with an existing one,
  // which `checked` refuses as a duplicate.
  return checked([...party, { ...added, id: added.id || slugId(added.name ?? ''), lead: false }])
}

export function removeParticipant<P extends PartyParticipant>(
  party: readonly P[],
  id: string,
): P[] | PartyRefusal {
  const leaving = findParticipant(party, id)
  if (!leaving) return refuse('not_in_party')
  // Refusing the lead here keeps the remaining party valid: it still has its one lead.
  return leaving.lead ? refuse('lead_locked') : checked(party.filter((one) => one.id !== id))
}

export function setLead<P extends PartyParticipant>(party: readonly P[], id: string): P[] | PartyRefusal {
  const next = findParticipant(party, id)
  if (!next) return refuse('not_in_party')
  if (next.kind === 'human') return refuse('human_lead')
  // Sets the flag on everyone in one step, so the former lead loses it as the new one gains it.
  return checked(party.map((one) => ({ ...one, lead: one.id === id })))
}
