/*
 * Turns plain method calls into typed client frames and passes each one to the abstract `send`,
 * which a subclass supplies. `TalkClient` does so by writing the frame as JSON to its current
 * socket. The methods keep no state and give nothing back: what the hub answers arrives
 * separately, as a hub frame. The operations are arrow functions held in fields, so each stays
 * bound to its sender when it is handed on as a bare callback.
 */
import type { ClientFrame, PeerSignal } from './frames'

export interface SayOptions {
  quoteId?: string
  attachments?: readonly unknown[]
  /** User ids. */
  mentions?: readonly string[]
}

/**
 * An empty list becomes undefined, and `JSON.stringify` leaves out a key whose value is undefined.
 * So `[]` and a missing list give the same JSON.
 */
const unlessEmpty = <Entry>(list: readonly Entry[] | undefined) => (list?.length ? list : undefined)

/** One operation for each frame that a client can send. What is not given is left out of the frame's JSON. */
export abstract class FrameSender {
  /**
   * The fields below look `send` up when they are called, not when they are made, so a subclass
   * can define it as an ordinary method although these fields are set up first, in the base
   * constructor.
   */
  abstract send(frame: ClientFrame): void

  ring = (to: string) => this.send({ type: 'ring', to })
  accept = (callId: string) => this.send({ type: 'accept', callId })
  decline = (callId: string, reason: string) => this.send({ type: 'decline', callId, reason })
  cancel = (callId: string) => this.send({ type: 'cancel', callId })
  leave = (callId: string) => this.send({ type: 'leave', callId })
  signal = (callId: string, signal: PeerSignal) => this.send({ type: 'signal', callId, signal })
  callRelay = (callId: string) => this.send({ type: 'callRelay', callId })

  /**
   * Arguments left out stay in the object as undefined and vanish only in `JSON.stringify`:
   * `roomOpen()` goes out as `{"type":"roomOpen"}`. A `send` that encodes frames in another way
   * has to drop them itself.
   */
  roomOpen = (title?: string, conversationId?: string) =>
    this.send({ type: 'roomOpen', title, conversationId })
  roomReserve = (title?: string, keepUntil?: unknown) => this.send({ type: 'roomReserve', title, keepUntil })
  roomJoin = (roomId: string) => this.send({ type: 'roomJoin', roomId })
  roomLeave = (roomId: string) => this.send({ type: 'roomLeave', roomId })
  roomInvite = (roomId: string, to: string) => this.send({ type: 'roomInvite', roomId, to })
  roomGuests = (roomId: string, allowed: boolean) => this.send({ type: 'roomGuests', roomId, allowed })
  roomAsk = (roomId: string) => this.send({ type: 'roomAsk', roomId })

  conversations = () => this.send({ type: 'conversations' })
  /**
   * `with` is a reserved word, fit for a key but not for a parameter, hence the two names.
   */
  openDm = (userId: string) => this.send({ type: 'openDm', with: userId })
  createGroup = (title: string, members: readonly string[]) =>
    this.send({ type: 'createGroup', title, members })
  addMember = (conversationId: string, userId: string) =>
    this.send({ type: 'addMember', conversationId, userId })
  leaveGroup = (conversationId: string) => this.send({ type: 'leaveGroup', conversationId })

  /**
   * The options default to an empty object, since taking undefined apart would throw when a caller
   * gives only the conversation and the text.
   */
  say = (
    conversationId: string,
    text: string,
    parentId?: string,
    { quoteId, attachments, mentions }: SayOptions = {},
  ) =>
    this.send({
      type: 'say',
      conversationId,
      text,
      parentId,
      quoteId,
      attachments: unlessEmpty(attachments),
      mentions: unlessEmpty(mentions),
    })
  editMessage = (messageId: string, text: string) => this.send({ type: 'edit', messageId, text })
  deleteMessage = (messageId: string) => this.send({ type: 'delete', messageId })
  typing = (conversationId: string) => this.send({ type: 'typing', conversationId })
  react = (messageId: string, face: string) => this.send({ type: 'react', messageId, face })
  read = (conversationId: string) => this.send({ type: 'read', conversationId })
  thread = (parentId: string) => this.send({ type: 'thread', parentId })
  /** The page after a time, else the one before a time, else the newest. */
  history = (conversationId: string, before?: number, after?: number) =>
    this.send({ type: 'history', conversationId, ...(after === undefined ? { before } : { after }) })

  watchSet = (conversationId: string, src: string) => this.send({ type: 'watchSet', conversationId, src })
  watchPause = (conversationId: string, paused: boolean) =>
    this.send({ type: 'watchPause', conversationId, paused })
  watchStop = (conversationId: string) => this.send({ type: 'watchStop', conversationId })
  watchAsk = (conversationId: string) => this.send({ type: 'watchAsk', conversationId })
}
