import type { IceServer } from './frames'

/** Servers for direct calls when the service names none. The hosts are a setting of each build. */
export let DEFAULT_ICE_SERVERS: readonly IceServer[] = [
  { urls: 'stun:a.stun.example:3478' },
  { urls: 'stun:b.stun.example:19302' },
]

export function setStunServers(addresses: readonly string[]): void {
  DEFAULT_ICE_SERVERS = addresses.map((urls) => ({ urls }))
}
