// The limits and marks of the talk protocol, which the hub and all its clients share.

export const MAX_ROOM_PARTICIPANTS = 16
export const MAX_GROUP_MEMBERS = 50

/** Codes are read aloud and typed by hand, so the signs that look alike are left out. */
export const ROOM_CODE_ALPHABET = 'abcdefghjkmnpqrstuvwxyz23456789'
export const ROOM_CODE_LENGTH = 12

export const GUEST_TOKEN_TTL_MS = 12 * 60 * 60 * 1000
export const MAX_GUEST_NAME_CHARS = 40
export const GUEST_NAME_LIMIT = MAX_GUEST_NAME_CHARS

export const MAX_ATTACHMENT_BYTES = 25 * 1024 * 1024
export const MAX_ATTACHMENTS = 10
export const MAX_QUOTE_CHARS = 180
/** How long "is typing" shows. */
export const TYPING_MS = 6000

export const WATCH_SCHEMES = ['http:', 'https:'] as const
export const MAX_WATCH_SRC = 2048

/** Stand before and after each found word in a snippet. */
export const SEARCH_MARK_OPEN = '\u0002'
export const SEARCH_MARK_CLOSE = '\u0003'
export const TALK_SEARCH_LIMIT = 30
export const MAX_SEARCH_CHARS = 120
export const MAX_SEARCH_WORDS = 8
