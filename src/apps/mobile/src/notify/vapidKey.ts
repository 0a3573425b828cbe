/** The bytes of a web push key, which is written in base64url. */
export function vapidKeyToBytes(key: string): Uint8Array {
  const padded = key.padEnd(Math.ceil(key.length / 4) * 4, '=')
  return Uint8Array.from(atob(padded.replace(/-/g, '+').replace(/_/g, '/')), (sign) => sign.charCodeAt(0))
}
