// Decides whether something may act for the person without asking, and what an answer allows from then on.

export { expiryWords } from './expiry'

/** The risks, lowest first. */
export const LADDER = ['read', 'write', 'send', 'pay', 'public'] as const
/**
 * checkRequest tests against these lists at run time but spells the names out by hand in its
 * messages, so a new name has to be added in both places.
 */
export const ASKER_KINDS = ['boko', 'agent', 'automation', 'game', 'plugin'] as const
export const EFFECT_ACTIONS = ['command', 'file', 'network', 'screen', 'purchase', 'share'] as const
export const ANSWER_KINDS = ['once', 'session', 'always', 'deny', 'ask_owner'] as const
export const ACCESS_MODES = ['full', 'check', 'approve', 'off'] as const

export type Risk = (typeof LADDER)[number]
export type AnswerKind = (typeof ANSWER_KINDS)[number]
export type AccessMode = (typeof ACCESS_MODES)[number]

export const ASK_WINDOW_MS = 10 * 60_000
/**
 * Also how long a no lasts, and an "always" that was capped.
 */
export const SESSION_MS = 12 * 3_600_000
export const ALWAYS_MS = 30 * 24 * 3_600_000

export interface AccessRequest {
  who: { kind: (typeof ASKER_KINDS)[number]; id?: string; session?: string }
  /** `target` says exactly what is done. */
  what: { action: (typeof EFFECT_ACTIONS)[number]; target: string }
  where?: { machine?: string; project?: string }
  risk: Risk
}

export interface AccessPolicy {
  /** "check" when missing or empty. */
  mode?: AccessMode | ''
  /**
   * Stops reading in each mode, even "full", and before grants are looked at. It has no bearing on
   * the other risks.
   */
  readingOff?: boolean
  /**
   * Turns a question about "send" or higher into a denial. What a grant or the mode allows still
   * runs.
   */
  offline?: boolean
  now: number
}

export interface AccessVerdict {
  outcome: 'allow' | 'deny' | 'ask'
  /** The stable id of the rule that decided. */
  rule: string
  reason: string
}

/** An answer that lasts. */
export interface Grant {
  /**
   * The text from scopeOf, compared as a whole: a grant for src/x says nothing about src/y.
   */
  scope: string
  /**
   * The highest risk that a yes covers. A no holds whatever the risk.
   */
  risk: Risk
  answer: 'session' | 'always' | 'deny'
  at: number
  /**
   * The first moment at which the grant no longer holds.
   */
  expiresAt: number
  /**
   * Missing on an "always" grant, which is not tied to a session, and when the request named none.
   */
  session?: string
}

const verdictOf =
  (outcome: AccessVerdict['outcome']) =>
  (rule: string, reason: string): AccessVerdict => ({ outcome, rule, reason })
const allow = verdictOf('allow')
const deny = verdictOf('deny')
const ask = verdictOf('ask')

const isOneOf = (known: readonly string[], word: string) => known.includes(word)
const unknown = (what: string, value: unknown, known: string) =>
  `unknown ${what} ${JSON.stringify(value)}: ${known}`

/** The position on the ladder; -1 for what is not on it. */
export const riskRank = (risk: string): number => (LADDER as readonly string[]).indexOf(risk)

/**
 * Levels 1 and 2 fall together, so the way back through levelOfRisk gives 2 for both.
 */
export function riskOfLevel(level: number): Risk {
  if (level === 0) return 'read'
  if (level === 1 || level === 2) return 'write'
  return level === 4 ? 'pay' : 'send'
}

/**
 * The places are those of the ladder: read 0, write 2, send 3. "pay" and "public" lie beyond the
 * array and an unknown risk has rank -1, so they get the highest level, 4.
 */
export const levelOfRisk = (risk: string): number => [0, 2, 3][riskRank(risk)] ?? 4

export const askExpiresAt = (askedAt: number): number => askedAt + ASK_WINDOW_MS

export const expiredVerdict = (): AccessVerdict =>
  deny('ask.expired', 'nobody answered in time: the question expired, ask again')

/**
 * Risk and session are left out on purpose of the comparison: grantLive checks the session and
 * decide the risk. A missing part stays as an empty place, so agent x7 changing src/x on machine m
 * gives "agent|x7|file|src/x|m|".
 */
export const scopeOf = ({ who, what, where }: AccessRequest): string =>
  [who.kind, who.id, what.action, what.target, where?.machine, where?.project].join('|')

/** Why a request is malformed; empty when it is not. */
export function checkRequest(
  { risk, who, what }: AccessRequest,
  { mode }: Pick<AccessPolicy, 'mode'> = {},
): string {
  // These values may come from outside the type system, hence the optional chaining on who and
  // what. Once the action is known to be valid, what exists and its target can be read.
  if (riskRank(risk) < 0) return unknown('risk', risk, 'the ladder is read, write, send, pay, public')
  if (!isOneOf(ASKER_KINDS, who?.kind))
    return unknown('asker', who?.kind, 'boko, agent, automation, game or plugin asks')
  if (!isOneOf(EFFECT_ACTIONS, what?.action)) {
    return unknown('action', what?.action, 'command, file, network, screen, purchase or share')
  }
  if (!what.target?.trim()) return 'the request must say exactly what it does: target is empty'
  if (!isOneOf(ACCESS_MODES, mode || 'check'))
    return unknown('access mode', mode, 'full, check, approve or off')
  return ''
}

export function grantLive(grant: Grant, request: AccessRequest, now: number): boolean {
  if (grant.scope !== scopeOf(request) || now >= grant.expiresAt) return false
  // A session grant or a no holds where the sessions are equal, and two missing sessions count as
  // equal. The gateway's requests name no session, so their grants match by this.
  return grant.answer === 'always' || (grant.session ?? '') === (request.who.session ?? '')
}

/** The highest risk that runs without a question. */
const UNASKED_UP_TO = { full: 'send', check: 'write', approve: 'read' } as const
const FOR_SESSION = 'allowed for this session'
const FOR_SCOPE = 'allowed always for this scope'

export function decide(
  request: AccessRequest,
  policy: AccessPolicy,
  grants: readonly Grant[] = [],
): AccessVerdict {
  // The order from here on is the policy: a malformed request, the reading switch and off mode
  // decide before any grant, so an earlier "always" does not open what the person has switched
  // off.
  const fault = checkRequest(request, policy)
  if (fault) return deny('unlawful', fault)
  const { risk } = request
  const mode = policy.mode || 'check'
  if (risk === 'read' && policy.readingOff) {
    return deny(
      'reading.off',
      'Reading is off: BOKO does not look until the person turns Reading on in Settings → BOKO',
    )
  }
  if (mode === 'off') {
    return risk === 'read'
      ? allow('mode.off.read', 'off mode still lets BOKO read')
      : deny('mode.off', 'BOKO access is Off: nothing runs until the person turns it on in Settings → BOKO')
  }
  const live = grants.filter((grant) => grantLive(grant, request, policy.now))
  // Must come before the search for a yes, or an older "always" for the same scope would outvote a
  // later no. It also stops what the mode would let run unasked.
  if (live.some(({ answer }) => answer === 'deny'))
    return deny('grant.deny', 'the person said no to this in this session')
  const rank = riskRank(risk)
  // A grant for "send" (2) covers "write" (1), but one for "write" does not cover "send". No
  // refusal is left among the live grants here, so what is found is a yes.
  const covering = live.find((grant) => riskRank(grant.risk) >= rank)
  if (covering)
    return covering.answer === 'session'
      ? allow('grant.session', FOR_SESSION)
      : allow('grant.always', FOR_SCOPE)
  // Off mode has returned above, so the table has an entry for the mode. In "check" mode "write"
  // runs (1 <= 1) and "send" asks (2 > 1).
  if (rank <= riskRank(UNASKED_UP_TO[mode]))
    return allow(`mode.${mode}`, `${mode} mode lets ${risk} run without asking`)
  // A "write" in approve mode is still asked while offline, since it ranks below "send".
  if (policy.offline && rank >= riskRank('send')) {
    return deny('offline', `offline: ${risk} needs the person, so it is denied until they can answer`)
  }
  return ask('ask', `${mode} mode asks the person before ${risk}`)
}

/** The verdict that the person's answer gives, and the grant that it leaves behind. */
export function applyAnswer(
  request: AccessRequest,
  answer: AnswerKind,
  at: number,
): { verdict: AccessVerdict; grant: Grant | null } {
  const once = (verdict: AccessVerdict) => ({ verdict, grant: null })
  const fault = checkRequest(request)
  if (fault) return once(deny('unlawful', fault))
  const { risk, who } = request
  // The session is noted for a session grant or a no, which are bound to it; on an "always" grant
  // it is left out.
  const lasting = (kind: Grant['answer'], verdict: AccessVerdict) => ({
    verdict,
    grant: {
      scope: scopeOf(request),
      risk,
      answer: kind,
      at,
      expiresAt: at + (kind === 'always' ? ALWAYS_MS : SESSION_MS),
      ...(kind !== 'always' && who.session ? { session: who.session } : {}),
    },
  })
  switch (answer) {
    case 'once':
      return once(allow('answer.once', 'allowed once'))
    case 'session':
      return lasting('session', allow('answer.session', FOR_SESSION))
    case 'always':
      // From "pay" upwards the answer becomes a session grant of twelve hours, and the reason
      // tells the person so.
      return riskRank(risk) >= riskRank('pay')
        ? lasting('session', allow('answer.always.capped', `${FOR_SESSION}: ${risk} is never allowed always`))
        : lasting('always', allow('answer.always', FOR_SCOPE))
    case 'deny':
      return lasting('deny', deny('answer.deny', 'the person said no'))
    case 'ask_owner':
      return once(ask('answer.ask_owner', 'passed to the owner, waiting for their answer'))
    // Reached by a word outside the type, for example from parsed JSON. It denies and leaves no
    // grant.
    default:
      return once(deny('unlawful', unknown('answer', answer, 'once, session, always, deny or ask_owner')))
  }
}

const VERBS = new Map([
  ['command', 'run a command'],
  ['file', 'change a file'],
  ['network', 'reach the network'],
  ['screen', 'act on the screen'],
  ['purchase', 'make a purchase'],
  ['share', 'share'],
])

export function questionOf({ who, what, where: { machine = '', project = '' } = {} }: AccessRequest): string {
  const asker = who.kind === 'boko' ? 'BOKO' : [who.kind, who.id].filter(Boolean).join(' ')
  const question = `${asker} wants to ${VERBS.get(what.action) ?? what.action}: ${what.target}`
  if (!machine && !project) return question
  // With one of the two missing, the separator is left hanging at an end and is trimmed: machine
  // "m" alone gives "m / " and then "m".
  return `${question} (on ${`${machine} / ${project}`.replace(/^[ /]+|[ /]+$/g, '')})`
}
