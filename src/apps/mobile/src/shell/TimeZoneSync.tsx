import { useEffect } from 'react'
import { useCall } from '../calls/callStore'
import { restartInNewZone } from '../platform/timeZone'

/** A call goes on in the old time zone. */
export function TimeZoneSync() {
  useEffect(() => restartInNewZone(() => useCall.getState().call.phase !== 'idle'), [])
  return null
}
