/*
 * Follows AI accounts from raw machine records and vault labels to the words and the route shown
 * for each. One shared list is built at the top, and the route tests pick from it by index, so a
 * change to the records or labels shifts what they test. The last test covers the separate list of
 * places where the person is signed in.
 */
import { nodeRecord } from '../machines/nodes'
import { rows } from '../read'
import { accountReach, personAiAccounts, planAccountRoute } from './aiAccounts'
import { everywhereWords, signedInPlaces } from './signedInPlaces'

const READY = { installed: true, authenticated: true }
/**
 * Several entries are there to be left out: grok is not installed, the account with the numeric id
 * is dropped, machine c is still pending, and "OpenAI" in capitals does not fit the label pattern.
 * Machine b has no status, which counts as approved.
 */
const accounts = personAiAccounts(
  rows(nodeRecord)([
    {
      id: 'a',
      name: 'Studio',
      online: true,
      status: 'approved',
      providers: {
        grok: { authenticated: true },
        codex: READY,
        claude: {
          ...READY,
          accounts: [
            { id: 'w', label: 'Work', authenticated: true },
            { id: 7, label: 'Odd' },
            { id: 'h', label: 'Home' },
          ],
        },
      },
    },
    { id: 'b', name: 'Attic', providers: { gemini: READY } },
    { id: 'c', status: 'pending', providers: { codex: READY } },
  ]),
  ['wifi', ' AI key (openai) · work ', null, 'AI key (mistral)', 'AI key (OpenAI)'],
)

// The number in a key's id is its position among all labels, skipped ones included, hence 1 and 3.
test('keys come first, then the tools of approved machines, each with the way to reach it', () => {
  expect(accounts.map((one) => [one.key, one.title, one.label, accountReach(one).words])).toEqual([
    ['k:openai:1', 'OpenAI key', 'work', 'your own key, works on every device'],
    ['k:mistral:3', 'mistral key', '', 'your own key, works on every device'],
    ['m:a:claude:w', 'Claude', 'Studio', 'lives on Studio, used through it'],
    ['m:a:claude:h', 'Claude', 'Studio', 'installed on Studio, sign in to Claude there'],
    ['m:a:codex', 'Codex', 'Studio', 'lives on Studio, used through it'],
    ['m:b:gemini', 'Gemini', 'Attic', 'lives on Attic, which is offline now'],
  ])
})

// A blank account id is refused, not sent on to the tool's default account. Being offline matters
// only for a relay: Gemini on b is refused from a, but local on b itself.
test.each([
  [2, {}, undefined, { kind: 'relay', machineId: 'a', accountId: 'w' }],
  [2, { accountId: ' ' }, undefined, { reason: 'account-id-missing' }],
  [3, {}, 'a', { reason: 'sign-in-required' }],
  [5, {}, 'a', { reason: 'host-offline' }],
  [5, {}, 'b', { kind: 'local' }],
])('route %#', (index, change, here, route) => {
  expect(planAccountRoute({ ...accounts[index]!, ...change }, here)).toMatchObject(route)
})

test('signing out elsewhere counts neither this place nor a revoked token', () => {
  const places = signedInPlaces(
    [
      { id: '1', createdAt: 1, updatedAt: 9 },
      { id: '2', createdAt: 2, current: true },
    ],
    [
      { id: '3', name: 'Phones', createdAt: 3 },
      { id: '4', name: ' ', createdAt: 4 },
      { id: '5', name: 'Phone', createdAt: 5, revokedAt: 6 },
    ],
  )
  // The current session leads although the other was used later, and the tokens follow with the
  // newest first.
  expect(places.map(({ key }) => key)).toEqual(['s:2', 's:1', 't:4', 't:3'])
  expect(everywhereWords(places)).toMatch(/^Signs out 1 browser, 2 crv on computers\. /)
  expect(everywhereWords(places.slice(0, 1))).toBe('You are signed in only here.')
})
