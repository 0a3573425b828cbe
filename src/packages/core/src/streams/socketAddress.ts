import { baseOf, type Query, withQuery } from '../http'

/** The same place as a base address, reached over a web socket. A bare host and port counts as plain HTTP. */
export function toWsBase(base: string): string {
  const address = baseOf(base)
  if (/^wss?:\/\//.test(address)) return address
  if (/^https?:\/\//.test(address)) return address.replace('http', 'ws')
  return `ws://${address}`
}

/** The address of a peer's socket. */
export function socketAddress(base: string, path: string, query?: Query): string {
  return toWsBase(base) + withQuery(path, query)
}
