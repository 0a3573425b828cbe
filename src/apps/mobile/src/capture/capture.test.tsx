/*
 * Tests capture from the arrival of a share to the request that saves a link, with fakes for the
 * service, the stores, the router, sharing and app activity. Some tests drive the queue directly,
 * others draw the screen or the background sync and look at what is shown, queued and sent.
 * Everyone starts signed in as Anna through `beforeEach`, and tests that need another state change
 * it themselves. Much of the care goes to order: what happens when a share, a sign-in or a new
 * account comes in the middle of a save.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { BackHandler } from 'react-native'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { fakeSharing } from '../testing/fakeFiles'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { CaptureScreen } from './CaptureScreen'
import { CaptureSync } from './CaptureSync'
import { captureQueue, flushCapture } from './captureQueue'
import { withoutText } from './captureText'

/**
 * Written in lower case, while the sign-in below uses a capital: the tests rely on the queue's
 * owner being the lower-case form.
 */
const ANNA = 'anna@example.com'
const SAVE = 'POST /api/saved-links'
const queued = async () => (await captureQueue.list(ANNA)).map(({ url }) => url)

/**
 * The share is put in place before the app turns active, since that signal is what makes a mounted
 * screen look for one.
 */
function share(value: string) {
  fakeSharing.incoming = [{ shareType: 'text', value }]
  setAppActive(true)
}

beforeEach(() => signInAs({ email: 'Anna@example.com', mode: 'token', token: 'secret', orgId: 'org' }))

test('a flush stops at the first refusal, and the next one sends what is left, without the workspace', async () => {
  await captureQueue.enqueue(ANNA, ['a', 'b', 'c'])
  // The first flush sends a and is refused at b. The second sends b and c, so it gives 2, and the
  // service sees a, b, b, c. The last listed reply answers both of its requests.
  fakeService.on(SAVE, { body: {} }, { status: 500, body: {} }, { body: {} })
  // Both are started without waiting, so this also shows that the second flush waits for the first
  // instead of sending a twice.
  const [first, second] = await Promise.allSettled([flushCapture(ANNA), flushCapture(ANNA)])
  expect([first.status, second]).toEqual(['rejected', { status: 'fulfilled', value: 2 }])
  expect(fakeService.sent().map(({ body }) => body)).toMatchObject([...'abbc'].map((url) => ({ url })))
  // An exact comparison: the session has an orgId, and a header carrying it would fail here.
  expect(fakeService.sent()[0]!.headers).toEqual({
    authorization: 'Bearer secret',
    'content-type': 'application/json',
  })
})

test('links are not sent as the next person, and wait for their owner', async () => {
  await captureQueue.enqueue(ANNA, ['a', 'b'])
  // The account changes while the request for a is being answered. That link was accepted and
  // leaves the queue; b must stay there for Anna.
  fakeService.on(SAVE, () => {
    signInAs({ email: 'boris@example.com' })
    return { body: {} }
  })
  await expect(flushCapture(ANNA)).rejects.toThrow('Account changed. Reopen Library.')
  expect(await queued()).toEqual(['b'])
})

test('shared text waits for a sign-in, and is then saved once without a press', async () => {
  signOutNow()
  fakeService.on(SAVE, 'offline')
  setRoute({ params: { incoming: '1' } })
  // Two links in one text, saved as two entries of the queue in the order in which they stand.
  share('read https://a.example and https://b.example')
  draw(<CaptureScreen />)
  expect(screen.getByDisplayValue(/^read /)).toBeTruthy()
  act(() => signInAs())
  await screen.findByText(/It will reach Library once there is a network/)
  expect(await queued()).toEqual(['https://a.example/', 'https://b.example/'])
  // One request for two links, because the flush stops at the first failure. The share is gone all
  // the same, since its links are on the device.
  expect([fakeService.sent().length, fakeSharing.incoming]).toEqual([1, []])
})

test('a share that arrives during a save survives it', async () => {
  fakeService.on(SAVE, { body: {} })
  setRoute({ params: { incoming: '1' } })
  // Holds the write to the store, so the first save is still under way when the next share takes
  // its place.
  const finishWrite = fakeSecureStore.hold('write')
  share('https://a.example/')
  draw(<CaptureScreen />)
  // Set without the activity signal, so the screen does not learn of this share until the app is
  // made active below.
  fakeSharing.incoming = [{ shareType: 'url', value: 'https://b.example/' }]
  finishWrite()
  await screen.findByText(/^Saved to Library/)
  act(() => setAppActive(true))
  await waitFor(() => expect(fakeService.sent()).toHaveLength(2))
  await screen.findByText(/^Saved to Library/)
  expect(fakeService.sent()[1]!.body).toEqual({ url: 'https://b.example/', excerpt: '' })
})

test('a share joins what was typed, which outlives the screen and the saving of the share, but not "Close"', async () => {
  fakeService.on(SAVE, { body: {} })
  // Begins with the very link that is shared later, so removing the saved share must not cut into
  // this longer one.
  const typed = 'https://a.example/tea'
  const { unmount } = draw(<CaptureScreen />)
  fireEvent.changeText(screen.getByLabelText('Link or text from Share'), typed)
  // Unmounting and drawing again checks that the typed text is kept outside the component.
  unmount()
  setRoute({ params: { incoming: '1' } })
  draw(<CaptureScreen />)
  act(() => share('https://a.example/'))
  expect(screen.getByDisplayValue(`${typed}\nhttps://a.example/`)).toBeTruthy()
  await screen.findByText(/^Saved to Library/)
  expect(screen.getByDisplayValue(typed)).toBeTruthy()
  // The typed link was never sent: saving a share does not save what stands beside it.
  expect(fakeService.sent().map(({ body }) => body)).toEqual([{ url: 'https://a.example/', excerpt: '' }])
  await act(async () => fireEvent.press(screen.getByText('Close')))
  expect(screen.queryByDisplayValue(typed)).toBeNull()
})

test('what is written on while a text is being saved stays', () => {
  // The saved text goes where it stands as words of its own, at the start or on a line in the
  // middle. In 'steam' the same letters are part of a word and stay.
  expect(['tea', 'tea and milk', 'milk\ntea\nrice', 'steam'].map((now) => withoutText(now, 'tea'))).toEqual([
    '',
    'and milk',
    'milk\nrice',
    'steam',
  ])
})

test('a second link to save joins what is not saved yet, and takes the place of what is', async () => {
  fakeService.on(SAVE, { body: {} })
  setRoute({ params: { text: 'https://a.example' } })
  draw(<CaptureScreen />)
  // Comes before the first save, so both links are in the field and one press sends the two.
  act(() => setRoute({ params: { text: 'https://b.example' } }))
  fireEvent.press(screen.getByText('Save'))
  await screen.findByText(/^Saved to Library/)
  act(() => setRoute({ params: { text: 'https://c.example' } }))
  expect(screen.getByDisplayValue('https://c.example')).toBeTruthy()
  // New text clears the status, which would otherwise seem to speak of the third link.
  expect(screen.queryByText(/^Saved/)).toBeNull()
  expect(fakeService.sent().map(({ body }) => body)).toMatchObject([
    { url: 'https://a.example/' },
    { url: 'https://b.example/' },
  ])
})

test('a text without a link stays in the field', async () => {
  // Both parameters are given: the text wins, and the link in `url` does not rescue the save.
  setRoute({ params: { text: 'no link', url: 'https://a.example' } })
  draw(<CaptureScreen />)
  fireEvent.press(screen.getByText('Save'))
  await screen.findByText('Could not save. The link stays here.')
  expect(screen.getByDisplayValue('no link')).toBeTruthy()
})

test('queued links wait while the app is in the background', async () => {
  jest.useFakeTimers()
  fakeService.on(SAVE, { body: {} })
  draw(<CaptureSync />)
  // Lets the flush that runs on mounting finish with an empty queue, so that it cannot pick up the
  // link added later.
  await act(() => jest.advanceTimersByTimeAsync(0))
  act(() => setAppActive(false))
  await captureQueue.enqueue(ANNA, ['a'])
  // Two full flush periods of 30 seconds pass without a request, as the timer rests in the
  // background.
  await act(() => jest.advanceTimersByTimeAsync(60_000))
  expect(await queued()).toEqual(['a'])
  act(() => setAppActive(true))
  // No time needs to pass: becoming active flushes at once.
  await act(() => jest.advanceTimersByTimeAsync(0))
  expect(await queued()).toEqual([])
  jest.useRealTimers()
})

test('a share opens the capture screen, but not over the sign-in screen or itself', async () => {
  jest.useFakeTimers()
  share('https://a.example')
  setRoute({ pathname: '/sign-in' })
  draw(<CaptureSync />)
  // The check comes before each change of route, so it covers the screens visited so far. The last
  // pass waits on /machines for longer than the 150 ms pause, and the push is expected only after
  // the loop.
  for (const pathname of ['/sign-in', '/capture', '/machines']) {
    expect(router.push).not.toHaveBeenCalled()
    act(() => setRoute({ pathname }))
    await act(() => jest.advanceTimersByTimeAsync(1000))
  }
  expect(router.push).toHaveBeenCalledWith('/capture?incoming=1')
  jest.useRealTimers()
})

test('signed out, the sheet offers only notes on the device', () => {
  signOutNow()
  setRoute({ pathname: '/library' })
  draw(<CaptureSync />)
  fireEvent.press(screen.getByLabelText(/^Add a note/))
  expect(screen.queryByText(/Link|Feedback/)).toBeNull()
  fireEvent.press(screen.getByText('◉ Voice'))
  // local=1 marks the note as one for the device, which is what a signed-out person gets.
  expect(router.push).toHaveBeenCalledWith('/note?local=1&mode=audio')
})

test('the back button of the device lets go of a share that was not saved', async () => {
  const listen = jest.spyOn(BackHandler, 'addEventListener')
  setRoute({ params: { incoming: '1' } })
  share('no link')
  draw(<CaptureScreen />)
  // Waits until the automatic save has failed, so the share is still there when the back button is
  // pressed.
  await screen.findByText('Could not save. The link stays here.')
  // Calls the handler registered last, as a press on the device would, and waits for the clearing
  // it starts.
  await act(async () => listen.mock.lastCall?.[1]())
  expect(fakeSharing.incoming).toEqual([])
})
