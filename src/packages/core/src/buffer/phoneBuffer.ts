/*
 * Gives the phone four calls on the buffer: reading it, sending text, logging an event and
 * forgetting an entry. Each call builds a fresh peer, so token and organisation are those of the
 * moment. Failures of the peer become `BufferUnavailable`; reading and sending pass them on, while
 * logging and forgetting swallow them.
 */
import { platformFetch, type Transport } from '../bridge'
import { encoded } from '../http'
import { peer } from '../peer'
import { Refusal } from '../refusal'
import { type BufferItem, type BufferView, type BufferWrite, bufferContract } from './contract'

export const PHONE_POLL_MS = 3000

export class BufferUnavailable extends Refusal {
  override name = 'BufferUnavailable'
  /** The status is 0 when no answer came. */
  constructor(status: number) {
    super(status ? `buffer refused with ${status}` : 'buffer is unreachable', { status })
  }
}

interface BufferSession {
  token: string | null
  orgId: string | null
}

export interface PhoneBufferOptions {
  base: string
  /** Asked at each request. */
  session(): BufferSession
  fetchImpl?: Transport
  /** How long an answer may take. */
  limitMs?: number
}

export const phoneName = (platform: string): string =>
  platform === 'android' ? 'Android' : platform === 'ios' ? 'iPhone' : 'phone browser'

/**
 * A null or empty value spreads to nothing, so its header is left out altogether instead of being
 * sent empty.
 */
export const phoneHeaders = ({ token, orgId }: BufferSession): Record<string, string> => ({
  ...(token && { Authorization: `Bearer ${token}` }),
  ...(orgId && { 'X-QV-Org': orgId }),
})

/** The phone's client of the buffer. */
export function phoneBuffer(
  { base, session, fetchImpl = platformFetch, limitMs }: PhoneBufferOptions,
  platform: string,
) {
  // A function and not a constant, because `session()` must be asked again for each request; a
  // shared peer would keep the headers of its first session.
  const service = () =>
    peer({
      base,
      transport: fetchImpl,
      limitMs,
      credentials: 'include',
      headers: { accept: 'application/json', ...phoneHeaders(session()) },
      lenient: true,
      // Status 0 lets callers tell a missing answer from a refusal, which carries its HTTP status.
      unreachable: () => new BufferUnavailable(0),
      refused: ({ status }) => new BufferUnavailable(status),
    })

  // Without a `kind` the field stays undefined, which the contract treats as absent. An answer
  // that does not fit `BufferWritten` rejects as well.
  async function write(text: string, kind?: 'event'): Promise<BufferItem> {
    const body: BufferWrite = { text, kind, source: 'mobile', device: phoneName(platform) }
    return (await service().json('POST', '/api/buffer', { body, read: bufferContract.BufferWritten.read }))
      .item
  }

  return {
    /** An answer that breaks the contract reads as an empty buffer. */
    read: (): Promise<BufferView> =>
      service().json('GET', '/api/buffer', {
        // Covers a misfit body alone; a refusal or a lost connection still rejects.
        read: (sent) => bufferContract.BufferView.read(sent) ?? { items: [], events: [] },
      }),
    send: (text: string) => write(text),
    /** Never rejects. */
    log: (text: string) => write(text, 'event').catch(() => null),
    /** Never rejects. */
    forget: (id: string) =>
      service()
        .tell('DELETE', encoded`/api/buffer/${id}`)
        .catch(() => undefined),
  }
}
