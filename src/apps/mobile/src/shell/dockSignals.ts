import { useBlade } from '../approvals/useBlade'
import type { InstalledSurface } from './ownSurfaces'

// What the dock and the switcher show of other areas; an area that is not there yet has nothing to say.

/** How many things wait for the person's verdict. */
export const useApprovalsWaiting = (): number => useBlade().total

/** Unread messages of all conversations together. */
export const useUnreadMessages = (): number => 0

/** Whether somebody is calling right now. */
export const useIsRinging = (): boolean => false

/** The surfaces that the signed-in person installed; none while they are not loaded. */
export const useInstalledSurfaces = (_signedIn: boolean): readonly InstalledSurface[] | undefined => undefined
