/** As many characters as one call safely takes as arguments. */
const CHUNK = 0x2000

/** The standard alphabet, with padding. */
export function bytesToBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let at = 0; at < bytes.length; at += CHUNK)
    binary += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + CHUNK))
  return btoa(binary)
}

/** Reads the standard and the URL-safe alphabet. Any other character is skipped, and bits left over are dropped. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const digits = text
    .replace(/[^\w+/-]/g, '')
    .replace(/-/g, '+')
    .replace(/_/g, '/')
  const whole = digits.length % 4 === 1 ? digits.slice(0, -1) : digits
  const binary = atob(whole.padEnd(Math.ceil(whole.length / 4) * 4, '='))
  const bytes = new Uint8Array(binary.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = binary.charCodeAt(at)
  return bytes
}
