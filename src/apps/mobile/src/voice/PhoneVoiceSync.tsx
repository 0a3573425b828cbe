import { useEffect } from 'react'
import { isCallUnderWay } from '../calls/callState'
import { useCall } from '../calls/callStore'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import { useOwnerScope } from '../session/ownerScope'
import { startPhoneVoiceSync } from './voiceSync'

/** A call silences whatever sounds or listens. */
const yieldToCalls = () =>
  useCall.subscribe(({ call }, before) => {
    if (isCallUnderWay(call.phase) && !isCallUnderWay(before.call.phase)) takeAudioFocus(() => undefined)
  })

/** Runs the voice sync while somebody is signed in, afresh for each of them. */
export function PhoneVoiceSync() {
  const scope = useOwnerScope()
  useEffect(() => (scope.owner ? startPhoneVoiceSync() : undefined), [scope])
  useEffect(yieldToCalls, [])
  return null
}
