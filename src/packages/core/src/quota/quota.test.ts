/*
 * Follows quota readings from the raw snapshot through grouping and state to the words and the bar
 * that a person sees. One fixed moment serves as the present, and readings are placed before or
 * after it, so freshness and reset times can be tested right at their limits. The helpers supply
 * valid defaults, and a case states only the fields that matter to it.
 */
import { quotaGroups, selectQuotaGroup } from './groups'
import { quotaConditionScenario, quotaFresh } from './pools'
import { quotaInfoLabel, quotaPlanWord, quotaProviderName } from './providers'
import { capacityPlanning, type ProviderSnap, type QuotaPool } from './snapshot'
import { quotaGroupState, quotaWhy } from './state'
import { quotaBarWords, quotaByProvider } from './summaries'
import { quotaLastLeft, quotaLeft, quotaPace, quotaPoolName, quotaReset } from './words'

/**
 * `Date.UTC` makes this the same moment in every time zone.
 */
const NOW = Date.UTC(2026, 0, 10, 12)
const inSeconds = (seconds: number) => new Date(NOW + seconds * 1000).toISOString()
const inMinutes = (mins: number) => inSeconds(mins * 60)
/**
 * Unless a case changes it, the pool was read just now and has 40 of 100 available, hence the 40%
 * in several results. It has no reset time, which counts as an open window.
 */
const pool = (fields: Partial<QuotaPool> = {}): QuotaPool => ({
  id: 'main',
  kind: 'rolling',
  unit: 'percent',
  limit: 100,
  available: 40,
  fresh: true,
  observedAt: inSeconds(0),
  ...fields,
})
const signedIn = (connectionId: string, fields: Partial<ProviderSnap> = {}) => ({
  connectionId,
  authenticated: true,
  ...fields,
})
/**
 * The plain objects pass through `capacityPlanning` first, so the groups are built from what the
 * snapshot reader makes of them.
 */
const groupsOf = (balances: object, providers: object[] = []) =>
  quotaGroups(capacityPlanning({ balances, providers }), NOW)

// The limits are 60 seconds ahead and 120 seconds back, and a reading exactly 120 seconds old
// still counts. A reset time equal to now has passed. Times that do not parse become NaN, which
// fails each comparison, so an unreadable reset makes a reading stale while a missing one does
// not.
test.each([
  ['59 s ahead', { observedAt: inSeconds(59) }, true],
  ['61 s ahead', { observedAt: inSeconds(61) }, false],
  ['120 s old', { observedAt: inSeconds(-120) }, true],
  ['121 s old', { observedAt: inSeconds(-121) }, false],
  ['without a time', { observedAt: '' }, false],
  ['that resets now', { resetsAt: inSeconds(0) }, false],
  ['with an unreadable reset', { resetsAt: 'soon' }, false],
  ['that the companion calls old', { fresh: false }, false],
])('a reading %s', (_, fields, fresh) => expect(quotaFresh(pool(fields), NOW)).toBe(fresh))

test('the two shared windows of Claude are one group, known only while both are fresh', () => {
  // The week is handed in first but expected second, because the shorter window of 300 minutes
  // leads. The group shows 29, the lower of 29 and 70.9.
  const week = pool({ bucketId: 'seven_day', windowDurationMins: 10_080, available: 29 })
  const hours = pool({ bucketId: 'five_hour', windowDurationMins: 300, available: 70.9 })
  expect(groupsOf({ 'claude-cli': [week, hours] })).toMatchObject([
    {
      key: '["claude-cli","included"]',
      label: 'Claude · shared',
      shortLabel: 'Claude',
      pools: [hours, week],
      availablePercent: 29,
    },
  ])
  // One stale window is enough to make the percentage unknown, although the week still reads 29.
  expect(groupsOf({ 'claude-cli': [week, { ...hours, fresh: false }] })[0]?.availablePercent).toBeNull()
})

test('accounts are named only where they share a tool, and a tool that is only installed has no group', () => {
  // Codex has a single connection, so "Solo" stays out of its label. The second Claude entry is
  // not signed in but has an account id, which earns it a group; being installed does not.
  const groups = groupsOf({ 'codex-cli': [pool({ bucketId: 'codex' })] }, [
    signedIn('codex-cli', { account: 'Solo' }),
    signedIn('claude-cli', { account: 'Home' }),
    { connectionId: 'claude-cli:w', account: 'Work', accountId: 'w' },
    { connectionId: 'gemini-cli', installed: true },
  ])
  expect(groups.map(({ label, shortLabel }) => [label, shortLabel])).toEqual([
    ['Codex', 'Codex'],
    ['Claude · Home', 'Claude Home'],
    ['Claude · Work', 'Claude Work'],
  ])
})

test('the mascot follows the pin, else Spark; a pin that matches nothing selects nothing', () => {
  // Neither pool has a bucket, so their ids "main" and "fast" keep them in separate groups. The
  // second is Spark by its label, and so is chosen over the first when there is no pin.
  const groups = groupsOf({ 'codex-cli': [pool(), pool({ id: 'fast', label: 'Codex spark' })] })
  expect(['', groups[0]!.key, 'gone'].map((key) => selectQuotaGroup(groups, key))).toEqual([
    groups[1],
    groups[0],
    null,
  ])
})

// A fresh reading of 0 is shown as it is, even for an account that is not signed in. The reason
// "http-401" asks for a sign-in on its own but not during a cooldown. Plain objects inherit a
// property named "constructor", so that row checks that such a reason is not mistaken for a known
// one.
test.each([
  [[pool({ available: 0 })], { authenticated: false }, { percent: 0, word: null, attention: false }],
  [[], { health: 'needs_login' }, { word: 'sign in', attention: true, needs: 'sign-in' }],
  [[], { health: 'unavailable', quotaWhy: 'tap-missing' }, { word: 'off', attention: true, needs: 'tab' }],
  [[], { health: 'cooldown', quotaWhy: 'http-401' }, { word: 'cooldown', attention: false, needs: null }],
  [[], { quotaWhy: 'constructor' }, { word: 'no window', attention: false, needs: null }],
  [[], { quotaWhy: 'http-401' }, { word: 'no window', attention: true, needs: 'sign-in' }],
  [[pool({ resetsAt: inSeconds(0) })], {}, { word: 'expired', attention: true }],
  [[pool({ fresh: false })], { quotaWhy: 'network' }, { word: 'stale', attention: false, reason: 'network' }],
])('state %#', (pools, fields, state) => {
  const snaps = [signedIn('x', fields)]
  // Rows without pools still have a first group, because the signed-in provider gets an empty one.
  expect(quotaGroupState(groupsOf({ x: pools }, snaps)[0]!, snaps, NOW)).toMatchObject(state)
})

test('a wait until just after midnight is not told as hour 24', () => {
  const state = { percent: null, word: 'stale', attention: false, needs: null, reason: 'http-429' } as const
  // The date is built from local parts because the expected text tells local time, so the test
  // holds in any time zone.
  expect(quotaWhy({ ...state, retryAt: new Date(2026, 0, 11, 0, 5).toISOString() })).toContain('until 00:05;')
  expect(quotaWhy(state)).toContain('it retries by itself')
})

// A reset one second away is rounded up to a minute. The even pace spreads what is left over the
// time to the reset: 30% over 90 minutes is 20% per hour, and 40 calls over two days are 20 per
// day. With only 30 minutes to go, the pace stays at the 30% that is left instead of doubling to
// 60%.
test.each([
  [quotaReset(inMinutes(90), NOW), 'Resets in 1h 30m'],
  [quotaReset(inMinutes(1440), NOW), 'Resets in 1d'],
  [quotaReset(inSeconds(1), NOW), 'Resets in 1m'],
  [quotaReset(inSeconds(0), NOW), 'Reset due · awaiting provider update'],
  [quotaReset('soon', NOW), 'Reset time not reported'],
  [quotaLeft(pool(), 0), 'used up'],
  [quotaLeft(pool({ unit: '' })), 'limit 100'],
  [quotaLeft(pool({ unit: 'credits', remaining: 7 })), '7 of 100 credits left'],
  [quotaLastLeft(pool({ remaining: 12, observedAt: inMinutes(-130) }), NOW), '12% left 2h ago'],
  [quotaLastLeft(pool({ remaining: 12, resetsAt: inSeconds(-1) }), NOW), null],
  [
    quotaPace(pool({ available: 30, resetsAt: inMinutes(90) }), NOW),
    'Even pace: about 20% per hour until reset',
  ],
  [
    quotaPace(pool({ available: 30, resetsAt: inMinutes(30) }), NOW),
    'Even pace: about 30% per hour until reset',
  ],
  [
    quotaPace(pool({ unit: 'calls', resetsAt: inMinutes(2880) }), NOW),
    'Even pace: about 20 calls per day until reset',
  ],
  [quotaPoolName(pool({ bucketId: 'seven_day_opus', windowDurationMins: 10_080 })), 'Opus · Weekly · 7d'],
  [quotaPoolName(pool({ id: 'plan / burst' })), 'burst'],
  [quotaProviderName('open_code-cli:a'), 'Open code'],
  [quotaPlanWord(signedIn('x', { quotaInfo: { planType: 'claude_max' } })), 'max'],
  [
    quotaInfoLabel({
      resetCreditsAvailable: 0,
      individualLimit: { remainingPercent: 140, used: 0, limit: 5 },
    }).join('; '),
    'reset credits 0 available; monthly control 100% left',
  ],
])('words %#', (said, expected) => expect(said).toBe(expected))

test('a boost counts from its start until just before its end', () => {
  const [boost] = capacityPlanning({
    conditions: [
      {
        startsAt: inSeconds(0),
        endsAt: inSeconds(1),
        limitMultiplier: 2,
        baseLimit: 5,
        discountPercent: 25,
        baseCost: 8,
      },
    ],
  }).conditions
  // The offsets are milliseconds: one before the start, the start itself, and the end. Only at the
  // start does the boost apply, with a limit of 5 * 2 = 10 and a cost of 8 * (1 - 25 / 100) = 6.
  expect([-1, 0, 1000].map((ms) => quotaConditionScenario(boost!, NOW + ms))).toEqual([
    { state: 'upcoming', limit: 5, cost: 8 },
    { state: 'active', limit: 10, cost: 6 },
    { state: 'expired', limit: 5, cost: 8 },
  ])
})

test('the bar tells an old reading only when it is lower than every fresh one, or pinned', () => {
  // Connection a was read five minutes ago, past the freshness limit, while b has a fresh 40%.
  const bar = (old: number, pin = '') =>
    quotaBarWords(
      groupsOf({ a: [pool({ available: old, observedAt: inMinutes(-5) })], b: [pool()] }),
      [],
      NOW,
      pin,
    )
  // At an equal 40% the fresh reading wins, so no age is told. An old 20% is lower and is shown
  // with its age, whereas an old 90% appears only through its pin.
  expect(bar(40)).toEqual({ value: '40%', need: 0, low: false, key: '["b","main"]' })
  expect(bar(20)).toMatchObject({ value: '20%', age: '5m', low: true })
  expect(bar(90, '["a","main"]')).toMatchObject({ value: '90%', age: '5m' })
  // With no groups at all, the bar asks for a sign-in.
  expect(quotaBarWords([], [], NOW).value).toBe('sign in')
})

test('an account shows its lowest percentage, and the state of a group that has none', () => {
  // The stale second pool leaves the group without a percentage of its own, yet the account still
  // shows 40 from the fresh one. No provider entry is given, so the label "work" comes from the
  // connection id.
  const groups = groupsOf({ 'codex-cli:work': [pool(), pool({ id: 'old', fresh: false })] })
  expect(quotaByProvider(groups, [], NOW)).toMatchObject([
    { name: 'Codex', accounts: [{ label: 'work', machine: false, percent: 40, state: { word: 'stale' } }] },
  ])
})
