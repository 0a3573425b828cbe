/*
 * Draws the profile over a chosen session, a list of machines and a faked service, then checks its
 * rows and what pressing them does. Tests replace single session functions to hold back, refuse or
 * repeat an answer. The last group skips the screen and calls loadMyPage directly.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { queryClient } from '../data/queryClient'
import * as island from '../notify/island'
import { copyText } from '../platform/clipboard'
import { type SessionState, useSessionStore } from '../session/sessionStore'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { fakeService } from '../testing/fakeService'
import { loadMyPage } from './myPage'
import { ProfileScreen } from './ProfileScreen'

const STUDIO = { id: 'studio', name: 'Studio' }
const GARDEN = { id: 'garden', name: 'Garden' }
const session = {
  status: 'signedIn',
  mode: 'cookie',
  email: 'anna@example.com',
  orgId: STUDIO.id,
  loadOrganizations: async () => true,
} as const

/** The person's handle at either half of the service, and whether their page is shown. */
let pages: { profile?: { handle?: string }; network?: { handle?: string; published?: boolean } }
/**
 * An absent half stands for a service that fails, while an empty object is a good answer with
 * nothing in it. The cases below depend on this difference.
 */
const orFailure = (body?: object) => (body ? { body } : { status: 500 })

/**
 * Waits until no query is running, so that a check for a missing row is not passed merely because
 * the answer had yet to come.
 */
const draw = async (state: Partial<SessionState>, machines = list()) => {
  useSessionStore.setState({ ...session, ...state })
  drawOver(machines, <ProfileScreen />)
  await waitFor(() => expect(queryClient.isFetching()).toBe(0))
}

/**
 * Gives null when there is no such button, so it serves the checks for absence as well as the
 * presses.
 */
const row = (name: string) => screen.queryByRole('button', { name })

// The answers are functions that read pages when a request arrives. A test may therefore fill
// pages after this has run, as long as it does so before drawing.
beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation(() => undefined)
  pages = {}
  fakeService.on('', () => ({ body: { profile: pages.profile } }))
  fakeService.on(/\/network\//, () => orFailure(pages.network))
})

test('a token without an address still says how the phone is signed in', async () => {
  await draw({ mode: 'token', email: null, organizations: [] })
  for (const text of ['#', 'signed in', 'API token']) expect(screen.getByText(text)).toBeTruthy()
})

test.each([
  ['none', [], 'none yet · the only one'],
  ['one', [STUDIO], 'Studio · the only one'],
])('with %s there is no workspace to switch to', async (_, organizations, words) => {
  await draw({ organizations })
  expect(screen.getByText(words)).toBeTruthy()
  expect(row('Workspace')).toBeNull()
})

// The first load reports false and the next one true, so pressing the message must lead to a
// second load.
test('workspaces that could not be read are not said to be none, and are asked for again', async () => {
  const loadOrganizations = jest.fn(async () => true).mockResolvedValueOnce(false)
  await draw({ organizations: [], loadOrganizations })
  fireEvent.press(await screen.findByText(/^could not load/))
  expect(await screen.findByText('none yet · the only one')).toBeTruthy()
})

// In the first case the online machine stands second, so simply taking the first of the list would
// fail.
test.each([
  ['the one that is online', [machine('a'), machine('b', { online: true })], 'b'],
  ['the first of those that sleep', [machine('a', { name: 'atelier' }), machine('b')], 'atelier'],
])('the computer is %s', async (_, machines, name) => {
  await draw({ organizations: [] }, list(...machines))
  expect(await screen.findByText(name)).toBeTruthy()
})

test.each([
  ['is not offered', { supported: false, on: false, trouble: null }, null],
  ['is on', { supported: true, on: true, trouble: null }, 'your Mac agents on the island and lock screen'],
  ['has trouble', { supported: false, on: false, trouble: 'Not allowed' }, 'Not allowed'],
])('the row of an island that %s', async (_, state, words) => {
  const spy = jest.spyOn(island, 'useIsland').mockReturnValue(state)
  await draw({ organizations: [] })
  // Restored before the checks, so that a failed expectation does not leave the false island to
  // later tests.
  spy.mockRestore()
  if (words) expect(screen.getByText(words)).toBeTruthy()
  else expect(screen.queryByText('BOKO in the Dynamic Island')).toBeNull()
})

test('one switch at a time; after a refusal the list is read again and stays open', async () => {
  // Keeps the reject function of the pending switch, so the test decides when the refusal comes
  // and can look at the screen before it.
  let refuse = (_: Error) => {}
  const switchOrganization = jest.fn(() => new Promise<void>((_, reject) => (refuse = reject)))
  const loadOrganizations = jest.fn(async () => true)
  await draw({ organizations: [STUDIO, GARDEN], switchOrganization, loadOrganizations })
  fireEvent.press(row('Workspace')!)
  // The current workspace is not among the buttons of the open list.
  expect(row('Studio')).toBeNull()
  fireEvent.press(row('Garden')!)
  // The second press comes while the first switch is still pending, and must not start another.
  fireEvent.press(row('Garden')!)
  expect(screen.getByText('switching…')).toBeTruthy()
  expect(switchOrganization.mock.calls).toEqual([['garden']])

  await act(async () => refuse(new Error('refused')))
  // One load for the first reading and one after the refusal.
  expect(loadOrganizations).toHaveBeenCalledTimes(2)
  expect(screen.getByText('Studio · tap to switch')).toBeTruthy()
  expect(row('Garden')).toBeTruthy()
})

test('a sign-out that fails leaves the person here, to try again', async () => {
  const signOut = jest.fn(() => Promise.reject(new Error('locked')))
  await draw({ organizations: [], signOut })
  fireEvent.press(row('Sign out')!)
  // The label changes before the refusal arrives, and the next line waits for it to change back.
  expect(row('Signing out…')).toBeTruthy()
  await waitFor(() => expect(row('Sign out')).toBeTruthy())
})

test.each([
  ['shown', { profile: {}, network: { handle: 'anna', published: true } }, 'corvane.example/@anna'],
  ['a draft', { profile: { handle: 'anna' }, network: {} }, /^The address answers only after/],
])('the link of a page that is %s can be copied', async (_, service, words) => {
  pages = service
  await draw({ organizations: [] })
  expect(await screen.findByText('@anna')).toBeTruthy()
  expect(screen.getByText(words)).toBeTruthy()
  // The first copy fails and the second succeeds. That the button is found again under "Copy link"
  // shows that a failure does not claim a copy.
  jest.mocked(copyText).mockRejectedValueOnce(new Error('no')).mockResolvedValueOnce()
  await act(async () => fireEvent.press(row('Copy link')!))
  await act(async () => fireEvent.press(row('Copy link')!))
  expect(row('Link copied')).toBeTruthy()
  expect(copyText).toHaveBeenLastCalledWith('https://corvane.example/@anna')
})

// Three ways to have no page: both halves answer without a handle, the network half fails, or the
// profile is absent although the network knows a handle. Each gives null and not a rejection.
test.each([
  ['without a handle', { profile: {}, network: {} }],
  ['half of which cannot be read', { profile: { handle: 'anna' } }],
  ['without a profile', { network: { handle: 'anna' } }],
])('a page %s is none', async (_, service) => {
  pages = service
  await expect(loadMyPage('https://hub.example', '')).resolves.toBeNull()
})
