import { useBlade } from '../../approvals/useBlade'
import { useTalk } from '../../talk/talkStore'

// What the dock and the switcher show of other areas.

/** How many things wait for the person's verdict. */
export const useApprovalsWaiting = (): number => useBlade().total

/** Unread messages of all conversations together. */
export const useUnreadMessages = (): number =>
  useTalk(({ unread }) => Array.from(unread.values()).reduce((sum, count) => sum + count, 0))

/** Whether somebody is calling right now. */
export const useIsRinging = (): boolean => useTalk(({ incoming }) => incoming !== null)
