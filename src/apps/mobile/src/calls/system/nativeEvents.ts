/*
 * Turns untyped values from the native call interface, and the payloads of call pushes, into typed
 * events, or null when a required part is missing. The reader of pushes also serves inside the
 * reader of events, so a payload that cannot be read voids its whole event.
 */
import { fieldsOf } from '@corvane/core/json'
import {
  filled,
  isTrue,
  mapped,
  number,
  oneOf,
  or,
  type Read,
  record,
  tagged,
  text,
} from '@corvane/core/read'

const caller = (sent: unknown) => {
  const { id, name } = fieldsOf(sent)
  return { id: text(id) ?? '', name: text(name) ?? '' }
}

/**
 * Only a missing or empty callId voids a known type. Other fields fall back: a ring with video
 * 'yes' gives false, an end with reason 'busy' gives 'canceled'.
 */
const voipPush = tagged('type', {
  ring: record({
    callId: filled,
    from: caller,
    video: isTrue,
    mode: or(oneOf('p2p', 'room'), 'p2p'),
    roomId: or(text, ''),
    sentAt: or(number, 0),
  }),
  end: record({
    callId: filled,
    reason: or(oneOf('answered_elsewhere', 'declined', 'canceled', 'timeout'), 'canceled'),
  }),
})
export type VoipPush = Read<typeof voipPush>

export const parseVoipPush = (payload: unknown): VoipPush | null => voipPush(payload) ?? null

/**
 * An empty token becomes null and keeps its event.
 */
const nativeEvent = tagged('kind', {
  push: mapped(record({ payload: voipPush }), ({ payload }) => ({ push: payload })),
  answer: record({ callId: filled }),
  end: record({ callId: filled }),
  mute: record({ callId: filled, muted: isTrue }),
  audio: record({ active: isTrue }),
  token: record({ token: or(filled, null) }),
})
/** What the system call interface tells the app. */
export type NativeCallEvent = Read<typeof nativeEvent>

export const readNativeEvent = (raw: unknown): NativeCallEvent | null => nativeEvent(raw) ?? null
