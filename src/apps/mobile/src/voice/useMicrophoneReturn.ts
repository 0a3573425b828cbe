import { useEffect, useEffectEvent } from 'react'
import { onAppReturn } from '../platform/activity'
import { isMicrophoneAllowed } from '../platform/audio/recorder'

/** While the microphone is refused: runs when the person comes back and has allowed it, as in the settings. */
export function useMicrophoneReturn(isRefused: boolean, run: () => void): void {
  const allowed = useEffectEvent(run)
  useEffect(() => {
    if (!isRefused) return
    return onAppReturn(async () => {
      if (await isMicrophoneAllowed().catch(() => false)) allowed()
    })
  }, [isRefused])
}
