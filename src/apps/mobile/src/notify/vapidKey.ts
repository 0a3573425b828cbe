import { base64ToBytes } from '@corvane/core/base64'

/** The bytes of a web push key, which is written in base64url. */
export const vapidKeyToBytes = base64ToBytes
