import { act, render, screen } from '@testing-library/react-native'
import { ThemeProvider } from '../../theme/ThemeProvider'
import { type Toaster, useToast } from '../sheets/useToast'
import { Txt } from '../Txt'
import { Screen } from './Screen'

const inTheme = { wrapper: ThemeProvider }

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
  render(list(1000), inTheme)
  expect(screen.getByText('row 0')).toBeTruthy()
  expect(screen.getAllByText(/^row/).length).toBeLessThan(30)
  screen.rerender(list(0))
  expect(screen.getByText('nothing')).toBeTruthy()
})

let toast: Toaster
function Page() {
  toast = useToast()
  return <Screen toast={toast} />
}

test('a toast replaces the one before it and gets its whole time', () => {
  jest.useFakeTimers()
  render(<Page />, inTheme)
  act(() => toast.show('Saved'))
  act(() => jest.advanceTimersByTime(2000))
  act(() => toast.show('Not sent', 'neg'))
  act(() => jest.advanceTimersByTime(2000))
  expect([screen.queryByText('Saved'), screen.queryByText('Not sent')]).toEqual([null, expect.anything()])
  act(() => jest.advanceTimersByTime(600))
  expect(screen.queryByText('Not sent')).toBeNull()
  jest.useRealTimers()
})
