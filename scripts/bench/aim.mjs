/**
 * The figure and the note of a row that has an aim: a miss is marked in the table. `value` is held against `atMost`
 * or `atLeast`, all in the same unit; `note` says what else there is to know.
 */
export function aimed(value, { atMost, atLeast, unit = '', digits = 0 }, note = '') {
  const written = (number) => `${number.toFixed(digits)}${unit && ` ${unit}`}`
  const isMissed = atMost === undefined ? !(value >= atLeast) : !(value <= atMost)
  const aim = atMost === undefined ? `at least ${written(atLeast)}` : `at most ${written(atMost)}`
  return [written(value), `${isMissed ? 'MISSED: ' : ''}aim ${aim}${note && `; ${note}`}`]
}
