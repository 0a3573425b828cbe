import type { Identity } from './identity'
import { useSessionStore } from './sessionStore'

/** Like `personOf`, but for a session without an e-mail: what is stored and sent for those has one fixed name. */
function captureOwnerOf({ status, email, mode }: Identity): string | null {
  if (status !== 'signedIn') return null
  return email?.toLowerCase() || (mode === 'token' ? 'service-owner' : null)
}

/** Whose captured links, notes and to-dos these are: a person, in whichever workspace. Null for nobody. */
export const captureOwner = (): string | null => captureOwnerOf(useSessionStore.getState())

export const useCaptureOwner = (): string | null => useSessionStore(captureOwnerOf)
