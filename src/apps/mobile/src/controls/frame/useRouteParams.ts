import { useLocalSearchParams } from 'expo-router'

/** The parameters of the screen's route as texts: the first of a repeated one, "" for a missing one. */
export function useRouteParams<Name extends string>(...names: Name[]): Record<Name, string> {
  const given = useLocalSearchParams()
  return Object.fromEntries(names.map((name) => [name, [given[name]].flat()[0] ?? ''])) as Record<
    Name,
    string
  >
}
