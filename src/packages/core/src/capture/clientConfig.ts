import type { Transport } from '../bridge'
import { type Peer, type PeerOptions, peer } from '../peer'

/** Where the Library is, and how to reach it. */
export interface ClientConfig {
  /** The service's origin; the page's own when absent. */
  base?: string
  fetchImpl?: Transport
}

export const libraryPeer = ({ base = '', fetchImpl }: ClientConfig, more?: Partial<PeerOptions>): Peer =>
  peer({ base, transport: fetchImpl, credentials: 'include', ...more })
