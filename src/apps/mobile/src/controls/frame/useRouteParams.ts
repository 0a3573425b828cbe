import { fieldsOf } from '@corvane/core/json'
import { useRoute } from 'expo-router'

/** The parameters of the screen's route as texts: the first of a repeated one, "" for a missing one. */
export function useRouteParams<Name extends string>(...names: Name[]): Record<Name, string> {
  // Not `useLocalSearchParams`: it decodes a second time, and so changes any text that holds "%20" or "%2F".
  const given = fieldsOf(useRoute().params)
  const entries = names.map((name) => [name, String([given[name]].flat()[0] ?? '')])
  return Object.fromEntries(entries) as Record<Name, string>
}
