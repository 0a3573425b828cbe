/*
 * Checks which blockers and words a connection gets for a given state, and that the catalogue
 * builder validates its entries and freezes a copy. The table spreads each row's changes over one
 * ready state, so a row names only what differs from it. Providers come from the real catalogue,
 * so the expected results also rest on the methods declared there.
 */
import { knownProviders } from './connectionCatalogue'
import {
  AI_PROVIDER_CONNECTIONS,
  type AiConnectionState,
  createAiProviderConnections,
  getAiProviderConnection,
  inspectAiConnection,
} from './connections'

const READY = { host: { id: 'm', online: true }, auth: 'ready', availability: 'ready', quota: 'fine' }

// The words belong to the first blocker alone: the last row has four blockers but expects the
// offline sentence. A `host` in a row replaces the ready one whole, so `{ id: 'm' }` has no
// `online` and counts as offline.
test.each<[string, string, Partial<AiConnectionState>, string[], string]>([
  ['claude', 'plan', { quota: 'exhausted' }, ['unsupported-method'], 'Choose a supported'],
  ['grok', 'subscription', {}, ['unverified-method'], 'not been verified'],
  ['local', 'runtime', { auth: 'required', quota: 'unknown' }, [], 'has not reported a limit'],
  ['claude', 'api', { host: null }, [], 'Ready to use.'],
  [
    'claude',
    'subscription',
    { host: { id: ' ' }, auth: undefined, availability: 'odd' },
    ['host-missing', 'auth-unknown', 'availability-unknown'],
    'Choose the computer',
  ],
  [
    'codex',
    'subscription',
    { host: { id: 'm' }, auth: 'required', availability: 'unavailable', quota: 'exhausted' },
    ['host-offline', 'sign-in-required', 'unavailable', 'quota-exhausted'],
    'is offline',
  ],
])('%s by %s with %j', (id, method, state, blockers, words) => {
  expect(inspectAiConnection(getAiProviderConnection(id)!, method, { ...READY, ...state })).toMatchObject({
    usable: blockers.length === 0,
    blockers,
    words: expect.stringContaining(words),
  })
})

test('a surface blocks only where it is asked for', () => {
  // Without a surface, that check is skipped and the same method has no blockers.
  const blockers = (surface?: 'cli') =>
    inspectAiConnection(getAiProviderConnection('corvane')!, 'plan', READY, surface).blockers
  expect([blockers('cli'), blockers()]).toEqual([['unsupported-surface'], []])
})

test('a catalogue is a frozen copy, and is refused at its first invalid entry', () => {
  const claude = knownProviders()[0]!
  const method = claude.methods[0]!
  expect(Object.isFrozen(AI_PROVIDER_CONNECTIONS[0]?.methods[0]?.surfaces)).toBe(true)
  // Each change is made to a second entry after a valid first one, so reusing the first id fails
  // as a duplicate.
  for (const change of [{ id: 'claude' }, { id: 'Big' }, { label: ' ' }, { methods: [] }]) {
    expect(() => createAiProviderConnections([claude, { ...claude, id: 'x', ...change }])).toThrow(
      'AI provider connection',
    )
  }
  for (const change of [{ id: method.id }, { adapter: ' ' }, { surfaces: [] }]) {
    const methods = [method, { ...method, id: 'x', ...change }]
    expect(() => createAiProviderConnections([{ ...claude, methods }])).toThrow('AI connection method')
  }
  // The given array must stay unfrozen, because the builder freezes its own copy.
  expect(Object.isFrozen(method.surfaces)).toBe(false)
})
