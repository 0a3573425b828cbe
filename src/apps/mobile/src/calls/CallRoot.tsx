import { router, usePathname } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { talkMayStart } from '../talk/talkMayStart'
import { useTalk } from '../talk/talkStore'
import { useCall } from './callStore'
import { calls } from './calls'
import { followMissedEnds } from './missedEnds'
import { callUi } from './system/callUi'
import { registerVoip, unregisterVoip } from './system/voip'

/** Keeps talk and calls going while somebody is signed in. Another person or organisation starts afresh. */
export function CallRoot() {
  useEffect(() => calls().start(), [])
  useTalkOfOwner()
  useResetOnSignOut()
  useEffect(() => followMissedEnds(), [])
  useCallScreen()
  return null
}

/** Both together: after a reset the controller counts the hub as offline until talk opens a new socket. */
function resetCallsAndTalk(): void {
  calls().reset()
  useTalk.getState().reset()
}

function useTalkOfOwner(): void {
  const { owner } = useOwnerScope()
  const token = useSessionStore((session) => session.token)
  const mayStart = useSessionStore(talkMayStart)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a socket stays with the token that it was opened for
  useEffect(() => {
    if (!owner || !mayStart) return
    const { connect, loadPeople, checkConfigured } = useTalk.getState()
    connect()
    void loadPeople()
    void checkConfigured()
    const stopRegistering = keepVoipRegistered()
    return () => {
      stopRegistering()
      resetCallsAndTalk()
    }
  }, [owner, token, mayStart])
}

function keepVoipRegistered(): () => void {
  let isWanted = true
  const register = async () => {
    const address = await callUi().voipAddress()
    if (isWanted) await registerVoip(address)
  }
  void register()
  const unsubscribe = callUi().subscribe(({ kind }) => {
    if (kind === 'token') void register()
  })
  return () => {
    isWanted = false
    unsubscribe()
  }
}

function useResetOnSignOut(): void {
  const status = useSessionStore((session) => session.status)
  const wasSignedIn = useRef(false)
  useEffect(() => {
    if (status === 'signedIn') wasSignedIn.current = true
    if (status !== 'signedOut') return
    resetCallsAndTalk()
    if (wasSignedIn.current) void callUi().voipAddress().then(unregisterVoip)
    wasSignedIn.current = false
  }, [status])
}

function useCallScreen(): void {
  const isWanted = useCall(({ call }) => call.screen)
  const path = usePathname()
  useEffect(() => {
    if (!isWanted || path === '/call') return
    try {
      router.push('/call')
    } catch {
      // The navigator is not mounted yet. Once it is, `path` changes and this runs again.
    }
  }, [isWanted, path])
}
