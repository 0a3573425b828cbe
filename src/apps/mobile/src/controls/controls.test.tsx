/*
 * Draws the shared controls inside a theme and checks them as a user meets them: by role, label
 * and visible text, with presses, typed text and window sizes fed in. Most tests mount one control
 * with a mock or an array that records the answers, then compare the record. Two pure helpers, for
 * the drag of a sheet and the ports of a card, are checked with plain numbers. The window size is
 * shared by all tests and is set again before each.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { useState } from 'react'
import { Dimensions, Text } from 'react-native'
import { ThemeProvider } from '../theme/ThemeProvider'
import { portPositions } from './cards/BlockCard'
import { ListItem } from './cards/ListItem'
import { AppBar } from './frame/AppBar'
import { DesktopModeBanner } from './frame/DesktopModeBanner'
import { ScreenColumn } from './frame/ScreenColumn'
import { Field } from './inputs/Field'
import { Seg } from './inputs/Seg'
import { Press } from './Press'
import { Scrim } from './sheets/Scrim'
import { Sheet } from './sheets/Sheet'
import { closesSheet } from './sheets/sheetDrag'

const draw = (control: React.ReactNode) => render(<ThemeProvider>{control}</ThemeProvider>)

function resize(width: number, height: number) {
  const size = { width, height, scale: 1, fontScale: 1 }
  // Dimensions tells mounted components of the new size, so they draw again at once; `act` lets
  // that finish before the test goes on.
  act(() => Dimensions.set({ window: size, screen: size }))
}

function Counter() {
  const [count, setCount] = useState(0)
  return (
    <Press onPress={() => setCount(count + 1)}>
      <Text>{count}</Text>
    </Press>
  )
}

// The size outlives a test: the banner test leaves 1024 by 768 behind, which would change the
// layout of the next one.
beforeEach(() => resize(390, 844))

test('a segment tells whether it is chosen, and answers a press also when it is', () => {
  const onChange = jest.fn()
  const options = [
    { value: 'day', label: 'Day' },
    { value: 'week', label: 'Week' },
  ]
  draw(<Seg options={options} value="day" onChange={onChange} />)
  fireEvent.press(screen.getByRole('button', { name: 'Day', selected: true }))
  fireEvent.press(screen.getByRole('button', { name: 'Week', selected: false }))
  expect(onChange.mock.calls).toEqual([['day'], ['week']])
})

test('only a row that leads somewhere is a button', () => {
  const onPress = jest.fn()
  draw(
    <>
      <ListItem title="Version" subtitle="1.0" />
      <ListItem title="Notifications" onPress={onPress} />
    </>,
  )
  const [button, ...others] = screen.getAllByRole('button')
  fireEvent.press(button!)
  expect(others).toEqual([])
  expect(onPress).toHaveBeenCalledTimes(1)
})

test('a field is named by its caption, else by its placeholder', () => {
  const onChangeText = jest.fn()
  const onSubmit = jest.fn()
  draw(
    <>
      <Field
        label="Name"
        placeholder="workstation"
        value=""
        onChangeText={onChangeText}
        onSubmit={onSubmit}
      />
      <Field placeholder="Code" value="" onChangeText={onChangeText} />
    </>,
  )
  fireEvent.changeText(screen.getByLabelText('Code'), '123')
  expect(onChangeText).toHaveBeenCalledWith('123')
  fireEvent(screen.getByLabelText('Name'), 'submitEditing')
  expect(onSubmit).toHaveBeenCalledTimes(1)
})

test('the desktop offer goes with the answer, and comes back with the next banner', () => {
  resize(1024, 768)
  const onOpen = jest.fn()
  const first = draw(<DesktopModeBanner onOpen={onOpen} />)
  fireEvent.press(screen.getByRole('button', { name: 'Stay in the phone layout' }))
  expect(screen.queryAllByRole('button')).toEqual([])
  // No `answer` is passed, so the choice lives in the banner's own state and is lost here. The
  // second banner starts unanswered.
  first.unmount()
  draw(<DesktopModeBanner onOpen={onOpen} />)
  fireEvent.press(screen.getByRole('button', { name: 'Open' }))
  expect(onOpen).toHaveBeenCalledTimes(1)
  expect(screen.queryAllByRole('button')).toEqual([])
})

test('turning the device keeps what a screen holds', () => {
  draw(
    <ScreenColumn>
      <Counter />
    </ScreenColumn>,
  )
  fireEvent.press(screen.getByRole('button'))
  // The count is still 1 only if the same Counter stays mounted. Were a container added or removed
  // around it by the turn, React would mount a new one, starting at 0.
  resize(844, 390)
  expect(screen.getByText('1')).toBeTruthy()
})

test('a scrim closes by its button and by the way back; without an action it has neither', () => {
  const onPress = jest.fn()
  const sheet = (
    <Sheet title="Share" onClose={onPress}>
      <Text>Link</Text>
    </Sheet>
  )
  const { rerender } = draw(<Scrim onPress={onPress}>{sheet}</Scrim>)
  fireEvent.press(screen.getByRole('button', { name: 'Close' }))
  // The event climbs from the text to the nearest ancestor that handles `onRequestClose`, which a
  // Modal calls for the system's back action.
  fireEvent(screen.getByText('Link'), 'requestClose')
  expect(onPress).toHaveBeenCalledTimes(2)
  expect(screen.getByText('Link')).toBeTruthy()

  // The new tree replaces the whole root, so the theme has to be wrapped around it again.
  rerender(
    <ThemeProvider>
      <Scrim />
    </ThemeProvider>,
  )
  expect(screen.queryAllByRole('button')).toEqual([])
})

// Either limit is enough, and both are exclusive: 120 stays open and 121 closes, 800 stays open
// and 801 closes. A drag upward does not close, however fast.
test.each([
  [120, 0, false],
  [121, 0, true],
  [5, 800, false],
  [5, 801, true],
  [-200, -900, false],
])('a drag of %s released at %s closes a sheet: %s', (distance, velocity, closes) => {
  expect(closesSheet(distance, velocity)).toBe(closes)
})

test('ports share the height of a card evenly', () => {
  expect([0, 1, 3].map(portPositions)).toEqual([[], [50], [25, 50, 75]])
})

test('the second tap of a double tap presses only what the first has pressed', () => {
  const pressed: string[] = []
  // Place and time are given by hand, since they decide whether a tap counts as the second half of
  // a double tap.
  const tap = (name: string, timestamp: number, pageX = 100) =>
    fireEvent.press(screen.getByLabelText(name), { nativeEvent: { pageX, pageY: 300, timestamp } })
  draw(
    ['Next', 'Allow', 'Busy'].map((name) => (
      <Press key={name} busy={name === 'Busy'} aria-label={name} onPress={() => pressed.push(name)} />
    )),
  )
  tap('Next', 1000)
  tap('Next', 1180)
  // This comes 180 ms after the last tap, at the same place but on another control, so it is
  // dropped. The tap at 1180 was just as quick and counted, being on the same control.
  tap('Allow', 1360)
  expect(pressed).toEqual(['Next', 'Next'])
  // Elsewhere, or after a moment, it is meant.
  tap('Allow', 1400, 200)
  // The tap before was 100 points away from its predecessor; this one is at the same place as
  // that, but 500 ms later. Either difference lets a tap through.
  tap('Next', 1900, 200)
  expect(pressed).toEqual(['Next', 'Next', 'Allow', 'Next'])
  // What has come in the place of a control at work was not meant either.
  tap('Busy', 2500)
  // The busy control records no press itself, yet its tap still counts as the first of the pair,
  // so the one 180 ms later is dropped.
  tap('Allow', 2680)
  expect(pressed).toHaveLength(4)
})

test('two quick taps on "Back" leave two screens', () => {
  const left: string[] = []
  const tapBack = (title: string, timestamp: number) => {
    // Each bar is mounted alone, so the two "Back" buttons are different instances at the same
    // place, 250 ms apart. The second tap passes because AppBar gives both the same `control`
    // name.
    const { unmount } = draw(<AppBar title={title} onBack={() => left.push(title)} />)
    fireEvent.press(screen.getByLabelText('Back'), { nativeEvent: { pageX: 30, pageY: 60, timestamp } })
    unmount()
  }
  tapBack('My computer', 5000)
  tapBack('Profile', 5250)
  expect(left).toEqual(['My computer', 'Profile'])
})
