import { useIsFocused } from 'expo-router'
import { usePollInterval } from '../controls/usePollInterval'

/**
 * The options of a query that is polled for one screen. It rests while that screen is covered, and what has gone
 * stale meanwhile is asked for on return, without waiting for the next tick.
 */
export function useScreenPoll(ms: number | false) {
  return { enabled: useIsFocused(), refetchInterval: usePollInterval(ms, { focused: true }) }
}
