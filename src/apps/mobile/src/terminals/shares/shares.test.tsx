/*
 * Checks the sharing code from the time arithmetic up to the rendered cards, against a fake
 * service that answers, refuses, holds an answer back or goes offline. Most weight lies on what
 * the owner is told after a failure or a lost answer, and on which buttons stay usable while a
 * request is pending. Some tests draw SharedSection with a fixed share; the last one goes through
 * the live query.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { queryClient } from '../../data/queryClient'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { CreateShareSheet } from './CreateShareSheet'
import { SharedSection } from './SharedSection'
import { shareFetch, shareRequests } from './shareClient'
import { useSessionShares } from './shareQueries'
import { sessionShare, timeLeft } from './shares'

const MINUTE = 60_000
/**
 * Takes the last match because a confirming sheet repeats the label of the card's button and comes
 * after it.
 */
const press = (name: string) => fireEvent.press(screen.getAllByRole('button', { name }).at(-1)!)

/**
 * Reads its shares through the query, so that a changed list answer reaches the cards.
 */
const Shared = () => <SharedSection shares={useSessionShares(true).data ?? []} />

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation()
  signInAs({ email: 'ada@corvane.example' })
})

// The edges of each unit: half a minute rounds down to 0 and is raised to 1, 2879 minutes are
// still 47 hours, and at 2880 the 48 hours turn into 2 days.
test.each([
  [0, null],
  [0.5, { n: 1, unit: 'min' }],
  [59.99, { n: 59, unit: 'min' }],
  [60, { n: 1, unit: 'h' }],
  [48 * 60 - 1, { n: 47, unit: 'h' }],
  [48 * 60, { n: 2, unit: 'd' }],
])('%p minutes before its end a link has %j left', (minutes, left) => {
  expect(timeLeft(minutes * MINUTE, 0)).toEqual(left)
})

// The code comes from the body's error field, or else is made from the status, as in http_502.
test.each([
  [{ status: 403, body: { error: 'no', message: 'Not yours.' } }, 'no', 'Not yours.'],
  [{ status: 502, body: '<html>' }, 'http_502', '<html>'],
  [{ status: 500 }, 'http_500', 'HTTP 500'],
])('the refusal %j', async (answer, code, message) => {
  fakeService.on('DELETE /api/session-shares/a%2Fb', answer)
  const failure = { name: 'ShareApiError', status: answer.status, code, message }
  await expect(shareFetch(shareRequests.revoke('a/b'))).rejects.toMatchObject(failure)
})

test('a link is made with what was chosen, and without an answer it may be there unseen', async () => {
  // One answer per press, in this order: a refusal, no answer at all, then the link.
  fakeService.on('POST /api/session-shares', { status: 500 }, 'offline', {
    body: { url: 'https://g.example/1' },
  })
  const sheet = (
    <CreateShareSheet node="n" workspace="w" shell={{ sid: 's', cmd: 'claude' }} onClose={jest.fn()} />
  )
  draw(sheet)
  // Looked up anew each time, since the sheet is unmounted and drawn again halfway through.
  const field = () => screen.getByPlaceholderText('Who is it for (optional)')
  fireEvent.changeText(field(), '  ')
  press('Create link')
  await screen.findByText('Could not create the link.')
  press('Create link')
  await screen.findByText(/^No answer came, but the link may have been made/)
  fireEvent.changeText(field(), ' Kim ')
  // After an unanswered attempt the typed text has to survive the closing of the sheet.
  screen.unmount()
  draw(sheet)
  expect(field()).toHaveDisplayValue(' Kim ')
  press('Can drive with my approval')
  press('7 days')
  press('Create link')
  await screen.findByText('https://g.example/1')
  // The first two bodies have no guestLabel because the field held only spaces; 7 days are sent as
  // 168 hours.
  const shell = { deviceId: 'n', workspaceId: 'w', sid: 's', cmd: 'claude' }
  expect(fakeService.sent('/api/session-shares').map(({ body }) => body)).toEqual([
    { ...shell, role: 'watch', ttlHours: 24 },
    { ...shell, role: 'watch', ttlHours: 24 },
    { ...shell, role: 'drive', ttlHours: 168, guestLabel: 'Kim' },
  ])
})

test('a revoke or a take-back that failed says so on the card, and control can be taken back meanwhile', async () => {
  // One connection that drives outweighs one that watches, the empty name gives way to the email,
  // and the missing cmd is read as 'shell'.
  const share = sessionShare({
    id: 'a',
    workspaceId: 'w',
    role: 'drive',
    state: 'active',
    guest: { name: '', email: 'kim@corvane.example' },
    connections: [{ access: 'watch' }, { access: 'drive' }],
    expiresAt: Date.now() + 90 * MINUTE,
  })!
  // Keeps the revoke pending, so that the card is busy while control is taken back.
  const answerRevoke = fakeService.hold('DELETE /api/session-shares/a')
  fakeService.on('/a/drive', { status: 500 })
  draw(<SharedSection shares={[share]} />)
  expect(screen.getByText('kim@corvane.example')).toBeTruthy()
  expect(screen.getByText('drive · w · shell · driving now · 1 h left')).toBeTruthy()

  // The first press opens the sheet and the second confirms in it.
  press('Revoke')
  press('Revoke')
  expect(screen.queryByText(/^Revoke this link\?/)).toBeNull()
  await waitFor(() => expect(screen.getByRole('button', { name: 'Renew 24h' })).toBeDisabled())
  press('Take control back')
  await screen.findByText(/^Could not take control back/)
  answerRevoke({ status: 500 })
  await screen.findByText(/^Could not revoke the link/)
  // What is still so stays, whatever else is done with the link.
  fakeService.on('/a/renew', { body: {} })
  // A renewal clears only notes with its own text, so the two earlier ones must remain.
  press('Renew 24h')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Renew 24h' })).toBeEnabled())
  screen.getByText(/^Could not revoke the link/)
  screen.getByText(/^Could not take control back/)
})

test('what was done without an answer is not said to have failed, and control can be taken back at once', async () => {
  const expiresAt = Date.now() + 90 * MINUTE
  // Has no connections, so driveState alone decides whether the guest drives.
  const asked = { id: 'a', role: 'drive', state: 'active', driveState: 'requested', expiresAt }
  const driven = { ...asked, driveState: 'active' }
  fakeService.on('GET /api/session-shares', { body: { shares: [asked] } })
  draw(<Shared />)
  await screen.findByText('wants to drive')
  const answer = fakeService.hold('/a/drive')
  // The list already shows the guest driving while the approval itself is still unanswered.
  fakeService.on('GET /api/session-shares', { body: { shares: [driven] } })
  press('Approve')
  await act(() => queryClient.invalidateQueries())
  expect(await screen.findByRole('button', { name: 'Take control back' })).toBeEnabled()
  // With the answer lost, the list is consulted; it shows the guest driving, so the approval
  // counts as done.
  answer('offline')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Renew 24h' })).toBeEnabled())

  fakeService.on('/a/renew', 'offline')
  // The end moves from 90 minutes to 24.5 hours ahead, which proves the renewal and reads as "24 h
  // left".
  fakeService.on('GET /api/session-shares', {
    body: { shares: [{ ...driven, expiresAt: expiresAt + 23 * 60 * MINUTE }] },
  })
  press('Renew 24h')
  await screen.findByText(/24 h left/)
  expect(screen.queryByText(/did not go through/)).toBeNull()

  // Here the guest drives on.
  fakeService.on('/a/drive', 'offline')
  // The list still says 'active', so this unanswered take-back is not confirmed and must be
  // reported.
  press('Take control back')
  await screen.findByText(/^Could not take control back/)
})
