import { router } from 'expo-router'
import { openRoomAsMe } from '../talk/roomPage'
import { useTalk } from '../talk/talkStore'
import { useCall } from './callStore'

/** The name of who rings; null when nobody does. */
export function useCaller(): string | null {
  const incoming = useTalk((talk) => talk.incoming)
  const { phase, callId, peerName } = useCall((state) => state.call)
  if (!incoming) return null
  // After a second ring the buttons still answer the first, so its name stays.
  const isSecond = (phase === 'incoming' || phase === 'accepting') && callId !== incoming.call.callId
  return isSecond ? peerName : incoming.fromName
}

/** Only a call with direct media has a screen; any other goes on in the page of its room. */
export function returnToCall(): void {
  const { room } = useTalk.getState()
  if (useCall.getState().call.screen) router.push('/call')
  else if (room) void openRoomAsMe(room.roomId)
}
