const AIM_MS = 50

/**
 * A row for the longest stretch of work: its aim is 50 ms, or three times the stretch for a
 * hundredth of the data, if that is more.
 */
export function stretchRow(name, { small, large, smallName }, note = '') {
  const aim = Math.max(AIM_MS, 3 * small)
  return [
    `${name}, without a JIT: the longest stretch`,
    `${large.toFixed(0)} ms`,
    `${large > aim ? 'MISSED: ' : ''}aim ${aim.toFixed(0)} ms; ${smallName}: ${small.toFixed(0)} ms${note && `; ${note}`}`,
  ]
}
