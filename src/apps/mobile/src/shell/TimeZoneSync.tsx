import { useEffect } from 'react'
import { useCall } from '../calls/callStore'
import { wasJustTapped } from '../notify/pushGate'
import { restartInNewZone } from '../platform/timeZone'

const isBusy = () => useCall.getState().call.phase !== 'idle' || wasJustTapped()

/** A call goes on in the old time zone, and whoever comes back by a notification stays where it leads. */
export function TimeZoneSync() {
  useEffect(() => restartInNewZone(isBusy), [])
  return null
}
