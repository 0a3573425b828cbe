/*
 * Builds a validated, frozen catalogue of AI providers and judges whether one of their connection
 * methods can be used in a given state. The catalogue is made when the module loads, so an invalid
 * entry makes the import fail. A caller looks up a provider, then hands it over with a method id
 * and the state it knows. The checks collect blocker codes in a fixed order, and the first code
 * selects the sentence for the person.
 */
import { text } from '../read'
import {
  type AiConnectionMethod,
  type AiProviderConnection,
  type AiSurface,
  knownProviders,
} from './connectionCatalogue'

/**
 * The keys also form the blocker type, so a new blocker needs its sentence here before the checks
 * can report it.
 */
export const CONNECTION_BLOCKER_WORDS = {
  'unsupported-method': 'Choose a supported connection method.',
  'unverified-method': 'This connection method has not been verified.',
  'unsupported-surface': 'Use this connection in its supported app or workflow.',
  'host-missing': 'Choose the computer that holds this connection.',
  'host-offline': 'The computer that holds this connection is offline.',
  'sign-in-required': 'Connect this account to continue.',
  'auth-unknown': 'Check this account connection.',
  unavailable: 'This connection is unavailable. Check it again.',
  'availability-unknown': 'Check whether this connection can answer.',
  'quota-exhausted': 'The measured limit is used up. Choose another source or wait for its reset.',
} as const

export type AiConnectionBlocker = keyof typeof CONNECTION_BLOCKER_WORDS

/** What the caller knows of one connection. */
export interface AiConnectionState {
  /** The computer that holds it. */
  host?: { id?: string; online?: boolean } | null
  /** "ready" or "required"; anything else is unsettled. */
  auth?: string
  /** "ready" or "unavailable"; anything else is unsettled. */
  availability?: string
  /** "exhausted" or "unknown"; anything else is a limit that is not used up. */
  quota: string
}

export interface AiConnectionCheck {
  usable: boolean
  blockers: AiConnectionBlocker[]
  /**
   * Passed on from the state unchanged, also when it blocks.
   */
  quota: string
  /** One sentence for the person. */
  words: string
}

/**
 * Blank covers a value for which `text` yields nothing as well as a string of whitespace alone.
 */
const isBlank = (value: unknown) => !text(value)?.trim()

/** Whether the entry's id is well formed and no earlier entry has it. */
const hasOwnId = (id: string, index: number, all: readonly { id: string }[]) =>
  /^[a-z][a-z0-9-]*$/.test(text(id) ?? '') && all.findIndex((other) => other.id === id) === index

function checkedMethod(method: AiConnectionMethod, index: number, all: readonly AiConnectionMethod[]) {
  const { id, label, action, adapter, surfaces } = method
  // Ids are compared within the list of one provider, so two providers may each have a method with
  // the same id.
  if (!hasOwnId(id, index, all) || [label, action, adapter].some(isBlank) || !surfaces?.length) {
    throw new Error('Invalid or duplicate AI connection method')
  }
  // `Object.freeze` is shallow, so the surfaces are frozen separately, as a copy that leaves the
  // caller's array open to change.
  return Object.freeze({ ...method, surfaces: Object.freeze([...surfaces]) })
}

/** A frozen copy of the list; fails at its first invalid entry. */
export function createAiProviderConnections(
  providers: readonly AiProviderConnection[],
): readonly AiProviderConnection[] {
  const checked = providers.map((provider, index) => {
    // Of two entries with one id, the later is refused: `findIndex` returns the position of the
    // earlier one, which differs from its own index.
    if (!hasOwnId(provider.id, index, providers) || isBlank(provider.label) || !provider.methods?.length) {
      throw new Error('Invalid or duplicate AI provider connection')
    }
    return Object.freeze({ ...provider, methods: Object.freeze(provider.methods.map(checkedMethod)) })
  })
  return Object.freeze(checked)
}

export const AI_PROVIDER_CONNECTIONS = createAiProviderConnections(knownProviders())

export const getAiProviderConnection = (
  id: string,
  providers = AI_PROVIDER_CONNECTIONS,
): AiProviderConnection | null => providers.find((provider) => provider.id === id) ?? null

/**
 * The order of the checks decides which sentence the person sees, so moving one changes the words.
 * With an offline host and a required sign-in, the offline sentence wins.
 */
function blockersOf(method: AiConnectionMethod, state: AiConnectionState, surface?: AiSurface) {
  const { host, auth, availability, quota } = state
  const blockers: AiConnectionBlocker[] = []
  if (method.support !== 'verified') blockers.push('unverified-method')
  if (surface && !method.surfaces.includes(surface)) blockers.push('unsupported-surface')
  if (method.execution === 'host') {
    // At most one host blocker is added, and an `online` that is not given counts as offline.
    if (isBlank(host?.id)) blockers.push('host-missing')
    else if (!host?.online) blockers.push('host-offline')
  }
  // A method without a credential ignores `auth` altogether. For the others, an undefined `auth`
  // gives "auth-unknown".
  if (method.credential !== 'none' && auth !== 'ready') {
    blockers.push(auth === 'required' ? 'sign-in-required' : 'auth-unknown')
  }
  if (availability !== 'ready')
    blockers.push(availability === 'unavailable' ? 'unavailable' : 'availability-unknown')
  // An unknown quota does not block; it only changes the sentence for a usable connection.
  if (quota === 'exhausted') blockers.push('quota-exhausted')
  return blockers
}

/** Whether a connection can be used now, and the first reason why not. */
export function inspectAiConnection(
  provider: AiProviderConnection,
  methodId: string,
  state: AiConnectionState,
  surface?: AiSurface,
): AiConnectionCheck {
  // The other checks need a method, so an unknown id is reported as the sole blocker.
  const method = provider.methods.find(({ id }) => id === methodId)
  const blockers: AiConnectionBlocker[] = method ? blockersOf(method, state, surface) : ['unsupported-method']
  const [first] = blockers
  const ready = state.quota === 'unknown' ? 'Ready. The provider has not reported a limit.' : 'Ready to use.'
  return {
    usable: !first,
    blockers,
    quota: state.quota,
    words: first ? CONNECTION_BLOCKER_WORDS[first] : ready,
  }
}
