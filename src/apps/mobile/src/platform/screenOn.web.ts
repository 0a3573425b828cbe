/**
 * Holds a screen wake lock until released; a refused request is ignored.
 */
export function keepScreenOn(): () => void {
  const lock = navigator.wakeLock?.request('screen').catch(() => null)
  return () => void lock?.then((held) => held?.release())
}
