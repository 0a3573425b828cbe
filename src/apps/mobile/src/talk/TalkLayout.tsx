import { Stack } from 'expo-router'
import { useEffect } from 'react'
import { Platform } from 'react-native'
import { useT } from '../languages/useT'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { SignInGate } from '../signIn/SignInGate'
import { modalTransition, stackTransition } from '../theme/motion'
import { useStill } from '../theme/still'
import { talkMayStart } from './talkMayStart'
import { useTalk } from './talkStore'

/** The talk screens above one another. Coming here renews the people, the blocks and the state of calls. */
export function TalkLayout() {
  const t = useT()
  const still = useStill()
  const { owner } = useOwnerScope()
  const token = useSessionStore((session) => session.token)
  const mayStart = useSessionStore(talkMayStart)
  const isForeign = useSessionStore(({ isCookieForeign }) => isCookieForeign)
  // The store empties itself when its owner leaves.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another token begins with a blank store too
  useEffect(() => {
    if (!owner || !mayStart) return
    const { connect, loadPeople, loadBlocks, checkConfigured } = useTalk.getState()
    connect()
    void loadPeople()
    void loadBlocks()
    void checkConfigured()
  }, [owner, token, mayStart])

  if (isForeign) return <SignInGate title={t('talk.title')} text={t('talk.otherAccount')} />
  return (
    <Stack screenOptions={{ headerShown: false, ...stackTransition(Platform.OS, still) }}>
      <Stack.Screen name="index" />
      <Stack.Screen name="[id]" />
      <Stack.Screen name="find" />
      <Stack.Screen name="new" options={{ presentation: 'modal', ...modalTransition(Platform.OS, still) }} />
    </Stack>
  )
}
