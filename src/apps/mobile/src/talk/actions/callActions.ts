import type { PeerSignal } from '@corvane/core/talk/frames'
import type { Farewell } from '../farewells'
import type { StoreAccess } from './storeAccess'

export type CallActions = ReturnType<typeof callActions>

/** Calls and rooms. What is begun shows when the hub answers, what is ended at once. */
export function callActions(
  { get, set, client }: StoreAccess,
  part: (farewell: Farewell) => void,
  expectAnswer: () => void,
) {
  /** A call that cannot be begun is told of, in place of the last one's end. */
  const noticeAtBegin = () => (get().status === 'online' ? null : ({ kind: 'unreachable' } as const))
  const openRoomFor = (pendingInvites: readonly string[], title?: string) => {
    set({ lastNotice: noticeAtBegin(), roomLink: null, pendingInvites })
    client()?.roomOpen(title)
    expectAnswer()
  }
  const inviteToRoom = (userId: string) => {
    const { room } = get()
    if (room) client()?.roomInvite(room.roomId, userId)
  }

  return {
    ring(userId: string) {
      set({ lastNotice: noticeAtBegin() })
      client()?.ring(userId)
      expectAnswer()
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
      if (active) part({ type: 'leave', callId: active.call.callId })
      else if (outgoing) part({ type: 'cancel', callId: outgoing.callId })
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
      set({ lastNotice: noticeAtBegin() })
      client()?.roomJoin(roomId)
      expectAnswer()
    },
    leaveRoom() {
      const { room } = get()
      if (room) part({ type: 'roomLeave', roomId: room.roomId })
    },
    inviteToRoom,
    setRoomGuests(allowed: boolean) {
      const { room } = get()
      if (room) client()?.roomGuests(room.roomId, allowed)
    },
  }
}
