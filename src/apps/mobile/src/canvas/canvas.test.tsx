/*
 * Tests the canvas screens from outside: the gate for a person without a machine, the demo with
 * its run and zoom, the geometry behind it, the palette's way into the chat, and the web page that
 * holds the shared canvas. Screens are driven through their button names, with machines, router
 * and web view replaced by fakes.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useChatStore } from '../chat/chatStore'
import { draw } from '../testing/draw'
import { drawOver, list } from '../testing/fakeMachines'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeWebView } from '../testing/fakeWebView'
import { useStill } from '../theme/still'
import { CanvasScreen } from './CanvasScreen'
import { CreateModal } from './CreateModal'
import { centredOn, firstSelection, shownBlocks, shownEdges } from './demo/demoGraph'
import { sharedCanvasUrl } from './shared/canvasAddress'
import { SharedCanvasFrame } from './shared/SharedCanvasFrame'

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

// The first demo test switches on fake timers and motion; both are put back here, or they would
// leak into the tests after it.
afterEach(() => {
  jest.useRealTimers()
  jest.mocked(useStill).mockReturnValue(true)
})

test('who is signed in without a machine meets the gate, not the demo', async () => {
  signInAs()
  drawOver(list(), <CanvasScreen />)
  fireEvent.press(await screen.findByRole('button', { name: 'Connect a machine' }))
  expect(router.push).toHaveBeenCalledWith('/machine')
})

describe('the demo', () => {
  test('plays four steps, can be stopped, and zooms within its limit', async () => {
    jest.useFakeTimers()
    jest.mocked(useStill).mockReturnValue(false)
    signOutNow()
    setRoute({ params: { run: '1' } })
    drawOver(list(), <CanvasScreen />)
    press('Show code')
    // One millisecond short of 4400 the fourth step must still be on show.
    await act(() => jest.advanceTimersByTimeAsync(4399))
    screen.getByText('Running computeQuote, step 4/4: assembling Quote')
    await act(() => jest.advanceTimersByTimeAsync(1))
    press('Show code')
    press('Stop')
    // Waits longer than the 4400 ms above, so that a timer left over from the stopped run would
    // have fired.
    await act(() => jest.advanceTimersByTimeAsync(5000))
    screen.getByText('BOKO brought you here')

    // From the initial 96% each press adds 12. The press after 156 would give 168 and is held at
    // 160, as is the next.
    for (const percent of [108, 120, 132, 144, 156, 160, 160]) {
      press('+')
      screen.getByText(`${percent}%`)
    }
  })

  // An unknown block selects nothing even when a run is asked for, and 'constructor' shows that
  // names inherited by plain objects are not taken for blocks. A run without a block selects the
  // block that runs.
  test.each([
    ['computeQuote', '', 'cq'],
    ['tax', '1', 'tax'],
    ['constructor', '1', null],
    ['', '1', 'cq'],
    ['', '', null],
  ])('opened with block "%s" and run "%s" selects %s', (block, run, id) => {
    expect(firstSelection({ block, run })).toBe(id)
  })

  test('draws edges between the blocks of its graph only, where they were dragged to', () => {
    const blocks = shownBlocks({ blocks: [{ id: 'taxEngine' }, { id: 'stripe' }] })
    // The edge leaves the dragged block at 148, 28, and each control point lies 50 from its end:
    // 148 + 50 = 198 and 190 − 50 = 140. The array must match in length, so a second edge would
    // fail.
    expect(shownEdges(blocks, { tax: { x: 0, y: 0 } })).toMatchObject([
      { path: 'M148 28C198 28 140 788 190 788' },
    ])
  })

  test('centres a block as far as the edges of the plane allow', () => {
    const window = { width: 400, height: 800 }
    // The middle of the block is 190 + 88 = 278, so half the window, 200, less 278 gives −78. The
    // block below would need 200 − 50 = 150, but is held at 40.
    expect(centredOn({ x: 190, y: 360, width: 176 }, 1, window)).toEqual({ tx: -78, ty: -52 })
    expect(centredOn({ x: 0, y: 1200, width: 100 }, 1, window)).toEqual({ tx: 40, ty: -480 })
  })
})

// The free-form entry adds no request, so the draft stays as typed. The second press, on Compute,
// must change nothing and navigate nowhere.
test.each([
  [
    'Integration',
    'typed before Собери блок `avataxAPI` (effect): предложи контракт и покажи, из чего он складывается',
  ],
  ['Describe it, BOKO will build it', 'typed before'],
])('the palette takes "%s" to the chat, behind what is being written, once', (choice, draft) => {
  useChatStore.setState({ draft: 'typed before' })
  draw(<CreateModal />)
  press(choice)
  press('Compute')
  expect(useChatStore.getState().draft).toBe(draft)
  expect(jest.mocked(router.push).mock.calls).toEqual([['/(tabs)']])
})

describe('the shared canvas', () => {
  // A function, because each render may hand the fake new props, and the test must call the latest
  // handlers.
  const page = () => fakeWebView.props!

  test('delivers a command after the load, once for each sequence, also across a retry', () => {
    const frame = (sequence: number) => <SharedCanvasFrame command={{ sequence, action: 'undo' }} />
    const { rerender } = draw(frame(0))
    expect(fakeWebView.inject).not.toHaveBeenCalled()
    act(() => page().onLoadEnd?.())
    rerender(frame(0))
    act(() => page().onFailure?.())
    press('Retry')
    act(() => page().onLoadEnd?.())
    // The retry mounts a second view, yet sequence 0 was already delivered to the first, so the
    // second load injects nothing. Only sequence 1 brings the count to two.
    expect([fakeWebView.mounts, fakeWebView.inject.mock.calls.length]).toEqual([2, 1])
    rerender(frame(1))
    expect(fakeWebView.inject).toHaveBeenCalledTimes(2)
  })

  test('keeps to its origin, and takes the voice state back when the page goes', () => {
    const heard = jest.fn()
    const state = { type: 'crv:mobile-canvas-voice', active: true, phase: 'speaking', level: 1, error: null }
    const { unmount } = draw(<SharedCanvasFrame onVoiceState={heard} />)
    const addresses = [sharedCanvasUrl(), 'https://evil.example/canvas-mobile', 'nonsense']
    expect(addresses.map((url) => page().allows({ url, isTopFrame: true, navigationType: 'click' }))).toEqual(
      [true, false, false],
    )
    // Each address sends the same state, but only the one from the page's own origin is heard. The
    // null comes from the unmount.
    for (const url of addresses) page().onMessage?.(JSON.stringify(state), url)
    unmount()
    expect(heard.mock.calls).toEqual([[state], [null]])
  })
})
