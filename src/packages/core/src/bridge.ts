/** A request function with the interface of the web's fetch. */
export type Transport = (url: string, init?: RequestInit) => Promise<Response>

/** An event source in the manner of the web's: "open", "message" and named events, and an error handler. */
export interface RunnerEventSource {
  addEventListener(type: string, listener: (event: { data?: unknown }) => void): void
  onerror: ((event: unknown) => void) | null
  close(): void
}

export interface RunnerTextHandlers {
  onText(piece: string): void
  onClose(): void
}

/** Streams for runner addresses whose bodies the transport cannot deliver piece by piece. */
export interface RunnerStreams {
  carries(address: string): boolean
  /** Throws when the stream cannot be opened. */
  openEventSource(address: string): RunnerEventSource
  /** Gives the function that closes the stream; throws when it cannot be opened. */
  openText(address: string, handlers: RunnerTextHandlers): () => void
}

export interface Bridge {
  fetch: Transport
  streams?: RunnerStreams
}

let plainFetch: Transport = (url, init) => fetch(url, init)

/** The plain HTTP client of the platform. */
export const platformFetch: Transport = (url, init) => plainFetch(url, init)

/** For a platform whose global `fetch` is not the client to use. */
export function installPlatformFetch(transport: Transport): void {
  plainFetch = transport
}

let bridge: Bridge = { fetch: platformFetch }

/** Sets what carries the requests of every client that was given no transport of its own. */
export function installBridge(next: Bridge): void {
  bridge = next
}

/** The transport that the clients of this package use unless the caller passes another. */
export const bridgedFetch: Transport = (url, init) => bridge.fetch(url, init)

/** Whether a runner address must be streamed over the bridge rather than read with the transport. */
export function streamsOverBridge(address: string): boolean {
  return bridge.streams?.carries(address) ?? false
}

export function openRunnerEventSource(address: string): RunnerEventSource {
  return streamsOf(address).openEventSource(address)
}

export function openRunnerText(address: string, handlers: RunnerTextHandlers): () => void {
  return streamsOf(address).openText(address, handlers)
}

function streamsOf(address: string): RunnerStreams {
  if (!bridge.streams) throw new Error(`nothing streams ${address} over the bridge`)
  return bridge.streams
}
