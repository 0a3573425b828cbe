import { platformFetch, type Transport } from './bridge'
import type { PeerOptions } from './peer'

/** The last argument of the clients that take the service as a record. */
export interface ServiceOptions {
  /** The service's origin; the page's own when absent. */
  base?: string
  token?: string
  /** By default the plain HTTP client of the platform. */
  fetchImpl?: Transport
}

/** Who such a client asks. Its cookies always go along. */
export const serviceOf = ({
  base = '',
  token,
  fetchImpl = platformFetch,
}: ServiceOptions = {}): PeerOptions => ({
  base,
  token,
  transport: fetchImpl,
  credentials: 'include',
})
