import { useIsFocused } from 'expo-router'
import { useAppActive } from '../platform/activity'

/**
 * A query's `refetchInterval`: `ms` while somebody can see the answer, else false. Every poll rests in the
 * background. With `focused` it also rests while its screen is covered or on another tab, where it stays mounted.
 */
export function usePollInterval(ms: number | false, { focused = false } = {}): number | false {
  const isActive = useAppActive()
  const isFocused = useIsFocused()
  return isActive && (isFocused || !focused) && ms
}
