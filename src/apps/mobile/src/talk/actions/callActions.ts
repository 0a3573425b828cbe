import type { PeerSignal } from '@corvane/core/talk/frames'
import type { StoreAccess } from './storeAccess'

export type CallActions = ReturnType<typeof callActions>

/** Calls and rooms. The state follows when the hub answers. */
export function callActions({ get, set, client }: StoreAccess) {
  const openRoomFor = (pendingInvites: readonly string[], title?: string) => {
    set({ lastNotice: null, roomLink: null, pendingInvites })
    client()?.roomOpen(title)
  }
  const inviteToRoom = (userId: string) => {
    const { room } = get()
    if (room) client()?.roomInvite(room.roomId, userId)
  }

  /** Leaving is only sent over an open socket; without one the call would go on unnoticed. */
  const needOnline = () => {
    if (get().status === 'online') return true
    set({ lastNotice: { kind: 'unreachable' } })
    return false
  }

  return {
    ring(userId: string) {
      set({ lastNotice: null })
      client()?.ring(userId)
    },
    accept() {
      const { incoming } = get()
      if (incoming) client()?.accept(incoming.call.callId)
    },
    decline(reason: 'busy' | 'later' | 'no') {
      const { incoming } = get()
      if (!incoming) return
      client()?.decline(incoming.call.callId, reason)
      set({ incoming: null })
    },
    hangup() {
      const { active, outgoing } = get()
      if (!needOnline()) return
      if (active) client()?.leave(active.call.callId)
      else if (outgoing) client()?.cancel(outgoing.callId)
    },
    sendSignal(signal: PeerSignal) {
      const { active } = get()
      if (active) client()?.signal(active.call.callId, signal)
    },

    openRoom: (title?: string) => openRoomFor([], title),
    /** Invites into the room in hand, or into a new one as soon as that is joined. */
    startRoomWith(userIds: readonly string[], title?: string) {
      if (get().room) userIds.forEach(inviteToRoom)
      else openRoomFor(userIds, title)
    },
    joinRoom(roomId: string) {
      set({ lastNotice: null })
      client()?.roomJoin(roomId)
    },
    leaveRoom() {
      const { room } = get()
      if (room && needOnline()) client()?.roomLeave(room.roomId)
    },
    inviteToRoom,
    setRoomGuests(allowed: boolean) {
      const { room } = get()
      if (room) client()?.roomGuests(room.roomId, allowed)
    },
  }
}
