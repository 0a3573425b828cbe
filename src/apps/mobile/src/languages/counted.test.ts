/*
 * Checks the noun form after a number: 21 goes with 1, but 11 and 112 go with 5.
 */
import { counted } from './counted'

test.each(['0 шагов', '1 шаг', '4 шага', '5 шагов', '11 шагов', '21 шаг', '22 шага', '112 шагов'])(
  'a Russian noun agrees with its number: %s',
  (text) => expect(counted(Number.parseInt(text, 10), 'task.steps', 'ru')).toBe(text),
)

test('English keeps its one word', () => expect(counted(2, 'task.steps', 'en')).toBe('2 steps'))
