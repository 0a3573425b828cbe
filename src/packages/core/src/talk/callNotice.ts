// A call leaves an ordinary message in its conversation, told from others by its first character.

export const CALL_NOTICE_MARK = '☎'
export const MISSED_CALL_NOTICE = `${CALL_NOTICE_MARK} Missed call`

const ENDED = `${CALL_NOTICE_MARK} Call · `
const STARTED = `${CALL_NOTICE_MARK} Started a call · `

export type CallNotice =
  { kind: 'missed' } | { kind: 'ended'; duration: string } | { kind: 'room'; roomId: string }

export function callEndedNotice(ms: number): string {
  // Rounding alone would give 0 for a call under half a second, so 400 ms still reads "1 sec".
  const seconds = Math.max(1, Math.round(ms / 1000))
  // The unit hangs on the rounded seconds: 59,500 ms has become 60 and reads "1 min".
  return ENDED + (seconds < 60 ? `${seconds} sec` : `${Math.round(seconds / 60)} min`)
}

export const roomCallNotice = (roomId: string): string => STARTED + roomId

export function parseCallNotice(text: string): CallNotice | null {
  if (text === MISSED_CALL_NOTICE) return { kind: 'missed' }
  if (text.startsWith(ENDED)) return { kind: 'ended', duration: text.slice(ENDED.length) }
  const roomId = text.startsWith(STARTED) ? text.slice(STARTED.length) : ''
  // A text without the `STARTED` prefix arrives here as '' and fails the pattern, as does "ab-23",
  // so both give null.
  return /^[A-Za-z0-9]+$/.test(roomId) ? { kind: 'room', roomId } : null
}
