import { useIsFocused } from 'expo-router'

/**
 * The options of a query that is polled for one screen. It rests while that screen is covered, and what has gone
 * stale meanwhile is asked for on return, without waiting for the next tick. Every query rests in the background.
 */
export function useScreenPoll(ms: number | false) {
  return { enabled: useIsFocused(), refetchInterval: ms }
}
