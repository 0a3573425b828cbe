/*
 * Draws random UUIDs and bytes from the platform's cryptographic generator.
 */
import * as Crypto from 'expo-crypto'

export const randomId = (): string => Crypto.randomUUID()
export const randomBytes = (count: number): Uint8Array => Crypto.getRandomBytes(count)
