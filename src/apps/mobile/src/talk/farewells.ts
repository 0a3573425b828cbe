import type { HubFrame } from '@corvane/core/talk/frames'

export type Farewell = { type: 'cancel' | 'leave'; callId: string } | { type: 'roomLeave'; roomId: string }

const idOf = (frame: Farewell) => (frame.type === 'roomLeave' ? frame.roomId : frame.callId)

/** The hang-ups that the hub has not confirmed: a socket can be closed, or dead and look open. */
export function createFarewells() {
  let open: { frame: Farewell; isRepeated: boolean; isJoined?: boolean }[] = []
  const has = (id: string) => open.some(({ frame }) => idOf(frame) === id)
  const forget = (id: string) => {
    open = open.filter(({ frame }) => idOf(frame) !== id)
  }
  return {
    add(frame: Farewell) {
      forget(idOf(frame))
      open.push({ frame, isRepeated: false })
    },

    /** What a new socket says once more, before it asks for the conversations. */
    repeat(): Farewell[] {
      open = open.map(({ frame }) => ({ frame, isRepeated: true }))
      return open.map(({ frame }) => frame)
    },

    /** Notes what a frame confirms. Tells whether it speaks of a call or a room as if the person had not left it. */
    isLate(frame: HubFrame): boolean {
      switch (frame.type) {
        case 'conversations':
          // The hub has heard what was said before it was asked for them.
          open = open.filter(({ isRepeated }) => !isRepeated)
          return false
        case 'joined': {
          const own = open.find((one) => idOf(one.frame) === frame.call.callId)
          if (own) own.isJoined = true
          return own !== undefined
        }
        case 'room':
          return has(frame.room.roomId)
        case 'roomJoined': {
          const { roomId } = frame.room
          forget(roomId)
          // A call that was answered only after the person had hung up goes on in this room, which they then leave too.
          const isLeft = open.some(({ isJoined }) => isJoined)
          if (isLeft) open.push({ frame: { type: 'roomLeave', roomId }, isRepeated: false })
          return isLeft
        }
        case 'ended':
          forget(frame.callId)
          return false
        case 'roomLeft':
        case 'roomGone':
          forget(frame.roomId)
          return false
        default:
          return false
      }
    },

    clear() {
      open = []
    },
  }
}
