/*
 * Runs the surface screens, the brick renderer and the device's copy against a fake service,
 * router and person. Much of it is about timing: answers that are held back, lost or late, a
 * sign-out in between, and a screen that is covered or drawn anew. The remaining cases feed odd
 * layouts and links to the renderer and check what is drawn or opened.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { openOutside } from '../platform/links'
import { useTalk } from '../talk/talkStore'
import { draw, drawHook } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { untilCalm } from '../testing/untilCalm'
import { AddSurfaceScreen } from './AddSurfaceScreen'
import { useOwnSurfaces } from './queries'
import { SurfaceScreen } from './SurfaceScreen'
import { SurfaceView } from './SurfaceView'
import { dropSurfaceCopyOnSignOut, surfaceCopy } from './surfaceCopy'

// The mock returns a promise because the renderer calls catch on the result.
jest.mock('../platform/links', () => ({ openOutside: jest.fn(async () => {}) }))

const shift = { id: 's1', code: 'qrst-7k9m', name: 'Shift', icon: 'form', layout: [], ord: 0 }
/**
 * The answer to a lookup carries a count of bricks, which the preview shows as "3 bricks".
 */
const found = { body: { surface: { ...shift, bricks: 3 } } }
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }))

beforeEach(() => {
  jest.mocked(openOutside).mockClear()
  signInAs({ token: 'secret', orgId: 'org' })
})

test('the copy stands in for a service out of reach', async () => {
  // Not awaited: the copy does one step after the other, so the screen's read waits for this
  // write.
  surfaceCopy.write(JSON.stringify([shift]))
  fakeService.on('/api/surfaces', 'offline')
  setRoute({ params: { id: 's1' } })
  draw(<SurfaceScreen />)
  await screen.findByText('This surface has no bricks yet.')
  // The person is signed in with a workspace, yet the request carries the token alone.
  expect(fakeService.sent('/api/surfaces')[0]?.headers).toEqual({ authorization: 'Bearer secret' })
  act(() => setRoute({ params: { id: 'other' } }))
  await screen.findByText('This surface is not among yours.')
})

test('a sign-out deletes the copy, and a late answer does not bring it back', async () => {
  const stop = dropSurfaceCopyOnSignOut()
  fakeService.on('/api/surfaces', { body: { surfaces: [shift] } })
  const own = drawHook(() => useOwnSurfaces(true))
  // The first answer has to be in the copy before the sign-out, or its removal would prove
  // nothing.
  await waitFor(async () => expect(await surfaceCopy.read()).toContain('Shift'))

  // From here the service keeps its answer back, so the refetch is still open when the person
  // signs out.
  const answer = fakeService.hold('/api/surfaces')
  act(() => void own.result.current.refetch())
  own.unmount()
  signOutNow()
  // The answer arrives after the owner has gone, so the fetch must skip its write.
  answer({ body: { surfaces: [shift] } })
  await untilCalm()
  expect(await surfaceCopy.read()).toBeNull()
  stop()
})

test('unknown and malformed bricks leave the rest standing', () => {
  // "constructor" is a name that plain objects inherit. The text brick gets an object for its
  // text, and the list a null entry beside a good one.
  const layout = [
    { kind: 'constructor' },
    { kind: 'text', props: { text: {} } },
    { kind: 'list', props: { items: [null, { title: 'Till' }] } },
  ]
  draw(<SurfaceView layout={layout} />)
  // The dash is the title of the null entry: it counts as an entry without fields and is not
  // dropped.
  for (const words of [/does not know this brick/, '—', 'Till']) screen.getByText(words)
})

// The columns are the button's props, the routes pushed and the addresses opened outside; an empty
// list means that nothing may open there.
test.each([
  [{ href: '/todo', url: 'https://a.example' }, [['/todo']], []],
  [{ url: 'tel:123' }, [], [['tel:123']]],
  [{ href: '//evil.example' }, [], []],
  [{ href: 'https://evil.example', url: 'intent://pay' }, [], []],
  [{ url: 'javascript:alert(1)' }, [], []],
])('a button with %j opens the route %j and the address %j', (props, routes, addresses) => {
  draw(<SurfaceView layout={[{ kind: 'button', props }]} />)
  // The props have no label, so the button goes by the dash.
  press('—')
  expect([jest.mocked(router.push).mock.calls, jest.mocked(openOutside).mock.calls]).toEqual([
    routes,
    addresses,
  ])
})

test('only who is not in a call can be rung, and nobody where calls are off', () => {
  const ring = jest.fn()
  const presence = [
    { userId: 'u1', name: 'Mira', busy: false },
    { userId: 'u2', name: 'Oleg', busy: true },
  ]
  useTalk.setState({ ring, presence: presence as never })
  draw(<SurfaceView layout={[{ kind: 'call.people' }]} />)
  for (const name of ['Mira', 'Oleg']) fireEvent.press(screen.getByText(name))
  // Both rows were pressed, but a busy person's row has no press handler.
  expect(ring.mock.calls).toEqual([['u1']])
  act(() => useTalk.setState({ configured: false }))
  screen.getByText('Calls are off on this deploy.')
})

test('a found surface is installed under its name; one that vanished is not', async () => {
  fakeService.on('/api/surfaces/code/qrst-7k9m', found)
  // The two answers are used in turn: the first install meets a 404, the second succeeds.
  fakeService.on('POST /api/surfaces/install', { status: 404 }, { body: { id: 's1' } })
  draw(<AddSurfaceScreen />)
  fireEvent.changeText(screen.getByLabelText('Code'), 'QRST 7K9M')
  const findAndAdd = async () => {
    press('Find')
    await screen.findByText('3 bricks · qrst-7k9m')
    // In the list, and for whoever listens.
    expect(screen.getAllByText('Shift').at(0)?.props['aria-live']).toBe('polite')
    press('Add')
  }
  await findAndAdd()
  await screen.findByText('No surface with such code.')
  expect(router.back).not.toHaveBeenCalled()
  await findAndAdd()
  // The person has opened another screen above it, which stays.
  act(() => setRoute({ focused: false }))
  // The emptied code shows that the install has ended, so the next line checks a screen that is
  // done but covered.
  await waitFor(() => expect(screen.getByLabelText('Code').props.value).toBe(''))
  expect(router.back).not.toHaveBeenCalled()
  act(() => setRoute({ focused: true }))
  expect(router.back).toHaveBeenCalledTimes(1)
  // The second install request, after the one that met the 404.
  expect(fakeService.sent('/install')[1]?.body).toEqual({ code: 'qrst-7k9m', name: 'Shift' })
})

test('a code and a name wait until the surface is there, also where the answer to that was lost', async () => {
  fakeService.on('/api/surfaces/code/qrst-7k9m', found)
  fakeService.on('POST /api/surfaces/install', 'offline')
  // The list already has the code, so the install counts as done although its own answer never
  // came.
  fakeService.on('GET /api/surfaces', { body: { surfaces: [shift] } })
  const { unmount } = draw(<AddSurfaceScreen />)
  fireEvent.changeText(screen.getByLabelText('Code'), 'qrst-7k9m')
  press('Find')
  fireEvent.changeText(await screen.findByLabelText('Call it'), 'Mornings')
  // Drawing the screen anew loses its component state, so the code and the name below can come
  // only from what useTyped kept.
  unmount()
  draw(<AddSurfaceScreen />)
  press('Find')
  expect((await screen.findByLabelText('Call it')).props.value).toBe('Mornings')
  press('Add')
  await waitFor(() => expect(router.back).toHaveBeenCalledTimes(1))
  expect(screen.getByLabelText('Code').props.value).toBe('')
})

test('the answer for a code that was edited meanwhile is not shown', async () => {
  const answer = fakeService.hold(/surfaces\/code/)
  draw(<AddSurfaceScreen />)
  fireEvent.changeText(screen.getByLabelText('Code'), 'qrst-7k9m')
  press('Find')
  // The request has to be out before the edit; otherwise no answer could come late.
  await waitFor(() => expect(fakeService.sent(/surfaces\/code/)).toHaveLength(1))
  fireEvent.changeText(screen.getByLabelText('Code'), 'qrst-7k9')
  // A good answer, but for the longer code, which is no longer in the field.
  answer(found)
  await untilCalm()
  expect(screen.queryByText(/3 bricks/)).toBeNull()
})
