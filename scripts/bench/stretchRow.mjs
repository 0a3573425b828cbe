import { aimed } from './aim.mjs'

const AIM_MS = 50

/**
 * A row for the longest stretch of work: its aim is 50 ms, or three times the stretch for a
 * hundredth of the data, if that is more.
 */
export function stretchRow(name, { small, large, smallName }, note = '') {
  const against = `${smallName}: ${small.toFixed(0)} ms${note && `; ${note}`}`
  return [
    `${name}, without a JIT: the longest stretch`,
    ...aimed(large, { atMost: Math.max(AIM_MS, 3 * small), unit: 'ms' }, against),
  ]
}
