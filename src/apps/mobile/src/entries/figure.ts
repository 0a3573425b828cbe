/** The mascot's figure and its controls under one import, for other front ends. The app imports the single modules. */

export { Buddy } from '../mascot/Buddy'
export { BuddyBubble } from '../mascot/BuddyBubble'
export { BuddyGestureTarget } from '../mascot/BuddyGestureTarget'
export { BuddyTab } from '../mascot/BuddyTab'
export { BuddyFace } from '../mascot/face/BuddyFace'
export { lastTouchAt, touchBoko, useLifePhase } from '../mascot/lifePhase'
export { glowFor, moodSwatch } from '../mascot/mood'
export { buddyPresence, NIGHT_WINDOW, phaseAt } from '../mascot/presence'
export { RadialMenu } from '../mascot/radial/RadialMenu'
export { BUDDY_FACES } from '../mascot/states'
export { Dictate } from '../voice/Dictate'
export { ListenOverlay } from '../voice/listen/ListenOverlay'
