/*
 * Checks the screen frame together with what shares its space: lists, toasts, sheets, the keyboard
 * and whatever lies at the bottom edge. Insets, keyboard height, bottom chrome and route focus are
 * set from outside, and the drawn result is read back. Page hands its toaster out through a module
 * variable, so that tests can show a toast from outside the tree.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { Dimensions } from 'react-native'
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { draw } from '../../testing/draw'
import { setRoute } from '../../testing/fakeRouter'
import { ConfirmSheet } from '../sheets/ConfirmSheet'
import { type Toaster, useToast } from '../sheets/useToast'
import { Txt } from '../Txt'
import { reportBottomChrome } from './bottomChrome'
import { Screen } from './Screen'

test('a long list draws only the rows in view, and an empty one what stands for them', () => {
  const list = (length: number) => (
    <Screen title="Numbers">
      <Screen.List
        data={Array.from({ length }, (_, n) => `row ${n}`)}
        keyOf={String}
        row={(name) => <Txt>{name}</Txt>}
        empty={<Txt>nothing</Txt>}
      />
    </Screen>
  )
  draw(list(1000))
  expect(screen.getByText('row 0')).toBeTruthy()
  expect(screen.getAllByText(/^row/).length).toBeLessThan(30)
  screen.rerender(list(0))
  expect(screen.getByText('nothing')).toBeTruthy()
})

let toast: Toaster
function Page({ children }: { children?: React.ReactNode }) {
  // Assigned on every render, so a test must draw a Page before it uses `toast`.
  toast = useToast()
  return <Screen toast={toast}>{children}</Screen>
}

test('a toast replaces the one before it and gets its whole time', () => {
  jest.useFakeTimers()
  draw(<Page />)
  act(() => toast.show('Saved'))
  act(() => jest.advanceTimersByTime(2000))
  act(() => toast.show('Not sent', 'neg'))
  // Now 4000 ms have passed since "Saved", but 2000 since "Not sent". Had the first timer kept
  // running, it would have taken the second toast down by now; 600 ms later the second one's own
  // time is up.
  act(() => jest.advanceTimersByTime(2000))
  expect([screen.queryByText('Saved'), screen.queryByText('Not sent')]).toEqual([null, expect.anything()])
  act(() => jest.advanceTimersByTime(600))
  expect(screen.queryByText('Not sent')).toBeNull()
  jest.useRealTimers()
})

/**
 * `more` is spread last, so a test can replace the empty handlers or make the sheet busy.
 */
const question = (more = {}) => (
  <ConfirmSheet title="Delete?" confirmLabel="Delete" onConfirm={() => {}} onClose={() => {}} {...more} />
)

test('a toast shows once while a sheet is open, and stays when the sheet goes', () => {
  draw(<Page>{question()}</Page>)
  act(() => toast.show('Saved'))
  // The page and the sheet over it could both show the toast; exactly one copy may appear.
  expect(screen.getAllByText('Saved')).toHaveLength(1)
  screen.rerender(<Page />)
  expect(screen.getAllByText('Saved')).toHaveLength(1)
})

const composer = <Txt>composer</Txt>

// The numbers are the room at the bottom with the keyboard closed, the room with it 300 high, and
// the height of the bar reported below the screen. What already lies under the footer is taken off
// the keyboard: 300 - 70 = 230 on a bar, 300 - 62 - 24 = 214 on the dock.
test.each([
  ['a sheet', question(), 24, 300, 0],
  ['a form', <Screen key="form" />, 0, 300, 0],
  ['a composer', <Screen key="chat" footer={composer} />, 24, 300, 0],
  ['a composer on the dock', <Screen key="tab" kind="tab" footer={composer} />, 24, 300 - 62 - 24, 0],
  ['a composer on a bar', <Screen key="barred" footer={composer} />, 0, 300 - 70, 70],
  ['a modal on a bar', <Screen key="modal" kind="modal" />, 0, 300 - 70, 70],
])('%s stands clear of the bottom edge, and of the keyboard', (_, element, resting, lifted, bar) => {
  act(() => reportBottomChrome(bar))
  const phone = { width: 390, height: 844, scale: 1, fontScale: 1 }
  Dimensions.set({ window: phone, screen: phone })
  const roomWith = (keyboard: number) => {
    // The library reports an open keyboard as a negative height. The value must be set before
    // drawing, as the room is worked out from it.
    jest.mocked(useReanimatedKeyboardAnimation().height.get).mockReturnValue(-keyboard)
    draw(
      <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 24, left: 0 }}>
        {element}
      </SafeAreaInsetsContext>,
    )
    return screen.getByTestId('keyboard-room')
  }
  expect(roomWith(300)).toHaveStyle({ height: lifted })
  expect(roomWith(0)).toHaveStyle({ height: resting })
})

test('a question whose action is under way takes no second answer and cannot be left', () => {
  const answer = jest.fn()
  draw(question({ busy: true, onConfirm: answer, onClose: answer }))
  for (const name of ['Delete', 'Cancel', 'Close']) fireEvent.press(screen.getByRole('button', { name }))
  // The system's way back bypasses the buttons, so it has to be refused separately.
  fireEvent(screen.getByText('Delete?'), 'requestClose')
  expect(answer).not.toHaveBeenCalled()
})

test('a sheet does not lie over the screen that covers its own', () => {
  draw(question())
  // The sheet stays mounted here and just its route loses focus; a modal would otherwise lie above
  // the newly opened screen as well.
  act(() => setRoute({ focused: false }))
  expect(screen.queryByText('Delete?')).toBeNull()
})
