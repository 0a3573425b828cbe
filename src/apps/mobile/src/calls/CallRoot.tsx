import type { HubFrame } from '@corvane/core/talk/frames'
import { router, usePathname } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { talkMayStart } from '../talk/talkMayStart'
import { onCallFrame, useTalk } from '../talk/talkStore'
import { useCall } from './callStore'
import { calls } from './calls'
import { callUi } from './system/callUi'
import { registerVoip, unregisterVoip } from './system/voip'

/** The hub ends an unanswered ring long before this: one that still shows has missed the hub's frame. */
const RING_LIMIT_MS = 90_000

/** Keeps talk and calls going while somebody is signed in. Another person or organisation starts afresh. */
export function CallRoot() {
  useEffect(() => calls().start(), [])
  useTalkOfOwner()
  useResetOnSignOut()
  useRingLimits()
  // After the controller's start, so that it has heard each frame first.
  useEffect(() => dropRingsThatAreOver(), [])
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

/** A phone that missed the end of a ring learns of it when its accept is refused; the card must not ring on. */
function dropRingsThatAreOver(): () => void {
  return onCallFrame((frame) => {
    if (frame.type !== 'error' || frame.reason !== 'call_not_ringing') return
    const { incoming } = useTalk.getState()
    if (incoming && incoming.call.callId !== useCall.getState().call.callId)
      useTalk.setState({ incoming: null })
  })
}

function useRingLimits(): void {
  const { phase, callId } = useCall((state) => state.call)
  const shownId = useTalk((talk) => talk.incoming?.call.callId ?? null)
  useRingLimit(phase === 'incoming' || phase === 'outgoing' ? callId : null)
  // A ring during another call never reaches the controller, but it has a card and vibrates too.
  useRingLimit(shownId === callId ? null : shownId)
}

function useRingLimit(callId: string | null): void {
  useEffect(() => {
    if (callId === null) return
    const timer = setTimeout(() => {
      const frame: HubFrame = { type: 'ended', callId, reason: 'no-answer' }
      useTalk.getState().apply(frame)
      calls().onFrame(frame)
    }, RING_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [callId])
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
