import { Stack } from 'expo-router'

/** The talk screens, above one another and without headers of the navigator's own. */
export default function TalkLayout() {
  return <Stack screenOptions={{ headerShown: false }} />
}
