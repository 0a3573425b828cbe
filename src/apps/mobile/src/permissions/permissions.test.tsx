/*
 * Tests the permission model against hand-made doors, and the guide, the notice and the first-run
 * check against a faked device, router and secure store. The component tests set the fake state,
 * draw, let pending promises finish and then look at the screen or at the router's calls.
 */
import { act, fireEvent, screen, within } from '@testing-library/react-native'
import { router } from 'expo-router'
import { Linking } from 'react-native'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { fakePermissions } from '../testing/fakePermissions'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeSecureStore } from '../testing/fakeStores'
import { FirstRunPermissions } from './FirstRunPermissions'
import { PermissionNotice } from './PermissionNotice'
import { PermissionsScreen } from './PermissionsScreen'
import { createPermissions } from './permissionModel'

/**
 * An empty async `act` lets promises that are already due finish, along with the renders they
 * cause.
 */
const settle = () => act(async () => undefined)
const broken = () => Promise.reject(new Error('no such service'))
/**
 * Has no `canAskAgain`: only an explicit false counts as blocked, so this reads as "ask".
 */
const REFUSED = { granted: false, status: 'denied' }

// Columns: the status read, the door's answer, the status after a request and the number of
// dialogs. In the last row both door calls reject: the read gives "unknown", the request still
// tries once, and its failure gives "blocked".
test.each([
  ['granted', { granted: true, status: 'granted' }, 'granted', 0],
  ['blocked', { ...REFUSED, canAskAgain: false }, 'blocked', 0],
  ['ask', REFUSED, 'blocked', 1],
  ['ask', { granted: false, status: 'undetermined', canAskAgain: false }, 'blocked', 1],
  ['unknown', null, 'blocked', 1],
])('the dialog shows only where it can help: %s', async (status, answer, after, dialogs) => {
  const ask = jest.fn(answer ? async () => REFUSED : broken)
  const camera = { read: answer ? async () => answer : broken, ask }
  const model = createPermissions({ os: 'android', doors: { camera }, openSettings: broken })
  // Only the camera has a door, so the other two are "unknown", while photos need none. The local
  // network must be absent on Android.
  expect(await model.readAll()).toEqual({
    notifications: 'unknown',
    microphone: 'unknown',
    camera: status,
    photos: 'notNeeded',
  })
  expect(await model.request('camera')).toBe(after)
  expect(ask).toHaveBeenCalledTimes(dialogs)
})

test('the guide asks, leads to the settings after a refusal, and sees what changed there', async () => {
  jest.spyOn(Linking, 'openSettings').mockImplementation(broken)
  fakePermissions.microphone = 'refuses'
  draw(<PermissionsScreen />)
  await settle()
  // Other cards may show the same buttons, so the search stays inside this one.
  const card = within(screen.getByLabelText('Microphone'))
  fireEvent.press(card.getByText('Allow'))
  fireEvent.press(await card.findByText('Open Settings'))
  await card.findByText(
    'Could not open Settings. Open it by hand: Settings > Apps > Corvane > Permissions > Microphone',
  )

  // The change happens outside the app; becoming active again is what makes the guide read it.
  fakePermissions.microphone = 'granted'
  act(() => setAppActive(true))
  await card.findByText('Allowed')
  // The failure is still remembered for this kind, but its line is drawn only while the status is
  // "blocked".
  expect(card.queryByText(/by hand/)).toBeNull()
})

test('the notice tells the way by hand only while the settings do not open', async () => {
  jest.spyOn(Linking, 'openSettings').mockImplementationOnce(broken).mockResolvedValue()
  draw(<PermissionNotice kind="camera" />)
  for (const lines of [1, 0]) {
    fireEvent.press(screen.getByText('Open Settings'))
    await settle()
    expect(screen.queryAllByText(/by hand/)).toHaveLength(lines)
  }
})

describe('the first run', () => {
  // Each step has its own `act`, so the signed-out state is rendered and the effect runs anew.
  const signInAnew = async () => {
    act(signOutNow)
    act(() => signInAs())
    await settle()
  }

  test('a sign-out during the check uses nothing up, and the guide opens only once', async () => {
    fakePermissions.camera = 'allows'
    // Keeps the read of the flag pending, so that the sign-out lands in the middle of the check.
    const release = fakeSecureStore.hold('read')
    signInAs()
    draw(<FirstRunPermissions />)
    act(signOutNow)
    release()
    await settle()
    expect(router.push).not.toHaveBeenCalled()
    // The aborted check wrote no flag, so the first of these sign-ins opens the guide and the
    // second finds the flag.
    await signInAnew()
    await signInAnew()
    expect(jest.mocked(router.push).mock.calls).toEqual([['/permissions?first=1']])
  })

  test('the guide waits until the screen that signs in has given way', async () => {
    fakePermissions.camera = 'allows'
    setRoute({ pathname: '/pair' })
    draw(<FirstRunPermissions />)
    await signInAnew()
    expect(router.push).not.toHaveBeenCalled()
    // Leaving the entrance screen is enough to start the check, without another sign-in.
    act(() => setRoute({ pathname: '/machines' }))
    await settle()
    expect(jest.mocked(router.push).mock.calls).toEqual([['/permissions?first=1']])
  })

  test('with nothing to ask it never opens by itself', async () => {
    fakePermissions.camera = 'blocked'
    draw(<FirstRunPermissions />)
    await signInAnew()
    // The first check stored the flag although it showed nothing, so a permission that can be
    // asked later changes nothing.
    fakePermissions.camera = 'allows'
    await signInAnew()
    expect(router.push).not.toHaveBeenCalled()
  })
})
