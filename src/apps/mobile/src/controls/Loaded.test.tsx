/*
 * Checks which of its states Loaded draws for a given mix of data and error, and that a failure
 * offers a retry.
 */
import { fireEvent, screen } from '@testing-library/react-native'
import { draw } from '../testing/draw'
import { type Loadable, Loaded } from './Loaded'
import { Txt } from './Txt'

const error = new Error('offline')

const drawQuery = (query: Loadable<string[]>) =>
  draw(
    <Loaded query={query} loading={<Txt>loading</Txt>} empty={<Txt>empty</Txt>}>
      {(rows) => <Txt>{rows.join()}</Txt>}
    </Loaded>,
  )

// Undefined data means no answer yet, while an empty list is an answer. In the last row the data
// wins over the error, so the rows stay: ['a', 'b'] joins to "a,b".
test.each([
  ['no answer yet', undefined, null, 'loading'],
  ['an empty answer', [], null, 'empty'],
  ['an answer, and a later failure', ['a', 'b'], error, 'a,b'],
])('a query with %s', (_, data, error, shown) => {
  drawQuery({ data, error })
  expect(screen.getByText(shown)).toBeTruthy()
})

test('a failure is never shown as empty, and can be tried again', () => {
  const refetch = jest.fn()
  // An `empty` node is supplied here too, so its absence shows that a failure takes precedence
  // over it.
  drawQuery({ data: undefined, error, refetch })
  expect(screen.queryByText('empty')).toBeNull()
  fireEvent.press(screen.getByRole('button', { name: 'Try again' }))
  expect(refetch).toHaveBeenCalledTimes(1)
})
