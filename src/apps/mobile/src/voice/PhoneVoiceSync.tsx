import { useEffect } from 'react'
import { useOwnerScope } from '../session/ownerScope'
import { onCallBegin } from './onCallBegin'
import { hushPhone } from './phoneMute'
import { startPhoneVoiceSync } from './voiceSync'

/** Runs the voice sync while somebody is signed in, afresh for each of them. */
export function PhoneVoiceSync() {
  const scope = useOwnerScope()
  useEffect(() => (scope.owner ? startPhoneVoiceSync() : undefined), [scope])
  useEffect(() => onCallBegin(hushPhone), [])
  return null
}
