import { baseOf } from '@corvane/core/http'
import { cutGuestName } from '@corvane/core/talk/guests'
import { create } from 'zustand'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import { openOutside } from '../platform/links'
import { APP_BASE_URL, currentAppOrigin, PROD_APP_ORIGIN } from '../service/origins'
import { useSessionStore } from '../session/sessionStore'

export const APP_ORIGIN = PROD_APP_ORIGIN

/** What the person is called on a room's page. */
export const guestNameOf = (email: string | null | undefined): string => email?.split('@')[0]?.trim() ?? ''

export function roomUrl(roomId: string, guestName = ''): string {
  const base = baseOf(APP_BASE_URL || currentAppOrigin())
  const name = cutGuestName(guestName.trim())
  return `${base}/m/${encodeURIComponent(roomId.trim())}${name && `?n=${encodeURIComponent(name)}`}`
}

type Opener = (url: string) => Promise<unknown>

export const defaultOpener = (): Opener => openOutside

/** Opens a room's page in the browser, where its call takes place, and tells whether that worked. */
export async function openRoom(
  roomId: string,
  guestName?: string,
  opener = defaultOpener(),
): Promise<boolean> {
  if (!roomId.trim()) return false
  // The call sounds and listens there, and may begin long after the ring.
  takeAudioFocus(() => undefined)
  try {
    await opener(roomUrl(roomId, guestName))
    return true
  } catch {
    return false
  }
}

/** The room whose page could not be opened at the last try, wherever that was made; the room's card says so. */
export const useUnopenedRoom = create<string | null>(() => null)

export async function openRoomAsMe(roomId: string): Promise<void> {
  const isOpen = await openRoom(roomId, guestNameOf(useSessionStore.getState().email))
  useUnopenedRoom.setState((before) => (isOpen ? (before === roomId ? null : before) : roomId), true)
}
