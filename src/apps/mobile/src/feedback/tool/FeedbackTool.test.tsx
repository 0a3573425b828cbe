/*
 * Tests the floating tool from the press of Send to the requests and the note that remain. Each
 * test begins with a written note, two files and the open panel, then scripts the upload and note
 * answers. The cases cover sends that are repeated or lose their answer, accounts that change
 * midway, files that vanish, the attachment limit and the staff check.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { type PickedMedia, pickMedia } from '../../platform/media/pickers'
import { draw } from '../../testing/draw'
import { fakeFiles } from '../../testing/fakeFiles'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { untilCalm } from '../../testing/untilCalm'
import { changeNote, toolNote, useFeedbackTool } from '../feedbackTool'
import { FeedbackTool } from './FeedbackTool'
import { isStaffAddress } from './ToolPanel'

jest.mock('../../platform/settings', () => {
  // The rest of the settings stay real; only the staff domain is fixed, so the address cases at
  // the end have something to match.
  const real = jest.requireActual('../../platform/settings')
  return { ...real, settings: { ...real.settings, staffMailDomain: 'staff.example' } }
})

const UPLOAD = 'POST /api/admin/notes/media'
const NOTE = 'POST /api/admin/notes'
const media = (id: string) => ({ body: { media: { id } } })
/**
 * The size is 1.5 × 1048576 = 1572864 bytes, which the panel shows as 1.5 MB.
 */
const file = (name: string) => ({ uri: `file:///${name}`, name, mime: 'image/png', size: 1.5 * 1048576 })

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

beforeEach(() => {
  signInAs()
  const files = [file('a b.png'), file('c.png')]
  // The files must exist before the panel is drawn, because it drops missing ones from the note
  // when it mounts.
  for (const { uri } of files) fakeFiles.set(uri, new Uint8Array(1))
  changeNote({ text: 'It jumps', files })
  useFeedbackTool.getState().show('/tasks')
  draw(<FeedbackTool />)
})

test('a second Send uploads only what the first did not', async () => {
  // The first Send uploads 'a b.png' as m1 and fails on c.png. The second asks only for c.png and
  // gets m2, so three uploads go out for two files.
  fakeService.on(UPLOAD, media('m1'), { status: 503, body: { message: 'trace' } }, media('m2'))
  fakeService.on(NOTE, { body: { note: { id: 'n1' } } })
  expect(screen.getByText('c.png · 1.5 MB')).toBeTruthy()
  press('Send')
  await screen.findByText('That did not work. Try again.')
  press('Send')
  await screen.findByText(/^Sent · /)
  expect(fakeService.sent(UPLOAD).map(({ url }) => url.search)).toEqual([
    '?name=a%20b.png',
    '?name=c.png',
    '?name=c.png',
  ])
  expect(fakeService.sent(NOTE)).toMatchObject([
    { body: { request: '[bug] It jumps', attachments: ['m1', 'm2'], page: { path: '/tasks' } } },
  ])
  expect(toolNote.get()).toMatchObject({ text: '', files: [] })
})

test('a note whose answer was lost is known by its words and its files, and not sent twice', async () => {
  fakeService.on(UPLOAD, media('m1'), media('m2'))
  fakeService.on(NOTE, 'offline')
  const listed = (id: string) => ({
    id: 'n',
    request: '[bug] It jumps',
    status: 'open',
    attachments: [{ id: 'm1' }, { id }],
  })
  // The listing with m0 has the same words but not the same files, so it is no proof of arrival.
  // The one with m1 and m2 matches what was uploaded.
  fakeService.on(
    'GET /api/admin/notes',
    'offline',
    { body: { notes: [listed('m0')] } },
    { body: { notes: [listed('m2')] } },
  )
  press('Send')
  await screen.findByText('That did not work. Try again.')
  press('Send')
  await screen.findByText(/^Sent · /)
  expect(fakeService.sent(NOTE)).toHaveLength(2)
})

test('a note without files that did not arrive is not taken for an older one in the same words', async () => {
  act(() => changeNote({ files: [] }))
  fakeService.on(NOTE, 'offline')
  // Without files only the words could match, and an older note may have the same ones, so the
  // send counts as failed and the text stays.
  fakeService.on('GET /api/admin/notes', { body: { notes: [{ id: 'n', request: '[bug] It jumps' }] } })
  press('Send')
  await screen.findByText('That did not work. Try again.')
  expect(toolNote.get().text).toBe('It jumps')
})

test.each([UPLOAD, NOTE])('a change of account during %s leaves the next person alone', async (request) => {
  fakeService.on(UPLOAD, media('m1'))
  // Holds either the upload or the note, so that the account changes while that request is under
  // way.
  const answer = fakeService.hold(request)
  press('Send')
  await waitFor(() => expect(fakeService.sent(request)).toHaveLength(1))
  // Counted before the change: the late answer must not lead to a further request in the next
  // person's name.
  const before = fakeService.sent().length
  act(() => signInAs({ email: 'boris@example.com' }))
  expect(useFeedbackTool.getState().open).toBe(false)
  expect(toolNote.get()).toMatchObject({ text: '', files: [] })
  act(() => changeNote({ text: 'Mine' }))
  // One body with both parts fits whichever request was held.
  answer({ body: { media: { id: 'm1' }, note: { id: 'n1' } } })
  await untilCalm()
  expect(fakeService.sent()).toHaveLength(before)
  expect([toolNote.get().text, useFeedbackTool.getState().sent]).toEqual(['Mine', false])
})

test('the note waits until its writer is back, without a file that has gone meanwhile', async () => {
  act(signOutNow)
  // The file goes while its writer is away, so only the reopened panel can notice.
  fakeFiles.delete(file('c.png').uri)
  act(signInAs)
  expect(useFeedbackTool.getState().open).toBe(false)
  act(() => useFeedbackTool.getState().show('/tasks'))
  await waitFor(() => expect(screen.queryByText(/^c\.png/) === null).toBe(true))
  expect(toolNote.get()).toMatchObject({ text: 'It jumps', files: [file('a b.png')] })
})

test('a session without an e-mail has the tool too, and the next such session begins with an empty one', () => {
  // These sessions differ in nothing but the token.
  const asToken = (token: string) => act(() => signInAs({ mode: 'token', token, email: null }))
  asToken('crvapi_1')
  act(() => useFeedbackTool.getState().show('/tasks'))
  expect(screen.getByRole('button', { name: 'Send' })).toBeTruthy()
  act(() => changeNote({ text: 'Mine' }))
  asToken('crvapi_2')
  expect([useFeedbackTool.getState().open, toolNote.get().text]).toEqual([false, ''])
})

test('a pick that would make more than four adds nothing', async () => {
  // Two files are attached already and three are picked, which makes five. The whole pick is
  // refused rather than cut to the two that would fit.
  jest
    .mocked(pickMedia)
    .mockResolvedValueOnce(Array(3).fill({ uri: 'file:///x', fileSize: 1 } as PickedMedia))
  press('📎 From gallery')
  await screen.findByText('Up to 4 attachments.')
  expect(toolNote.get().files).toHaveLength(2)
})

// Outer spaces and letter case do not matter, but a subdomain or a second @ makes the address
// foreign.
test.each([
  [' Anna@STAFF.example ', true],
  ['anna@sub.staff.example', false],
  ['anna@x@staff.example', false],
])('%j is of the staff: %s', (email, is) => expect(isStaffAddress(email)).toBe(is))
