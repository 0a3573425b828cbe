import { randomId } from '../platform/random'

/** A prefix and a UUID. A page served without TLS has no source of UUIDs, and takes the time and chance instead. */
export function newId(prefix: string): string {
  try {
    return `${prefix}:${randomId()}`
  } catch {
    return `${prefix}:${Date.now().toString(36)}${Math.random().toString(36).slice(2)}`
  }
}

export const newCardId = (): string => newId('card')
