/*
 * Checks by tables of input and result how an initial and a short machine name are derived, with
 * empty and undefined input among the rows.
 */
import { initialOf } from './pictures/Avatar'
import { shortMachine } from './shortMachine'

// The underscore is neither letter nor digit, so the first row yields "4".
test.each([
  ['_42@x.example', '4'],
  ['élise@x.example', 'É'],
  ['мира', 'М'],
  ['@!', '#'],
  ['', '#'],
  [undefined, '#'],
])('the initial of %j is %s', (text, initial) => {
  expect(initialOf(text)).toBe(initial)
})

test.each([
  [' studio.local ', 'studio'],
  ['studio', 'studio'],
  ['.local', '.local'],
  ['  ', null],
  [undefined, null],
])('the machine %j is called %j', (name, short) => {
  expect(shortMachine(name)).toBe(short)
})
