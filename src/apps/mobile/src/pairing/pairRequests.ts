import type { Transport } from '@corvane/core/bridge'
import { jsonRequest, readBody } from '@corvane/core/http'
import { fieldsOf, isFields, textOf } from '@corvane/core/json'
import { http } from '../platform/http'

/** Who offers the sign-in, as far as the service tells before the code is used. */
export interface PairPreview {
  email: string | null
  /** The shown name of the offering computer. */
  from: string | null
}

/** What a used pairing code gives this phone. */
export interface PairGrant extends PairPreview {
  /** A device token of the account: the phone's credential from now on. */
  token: string
  /** The machine whose computer showed the code. */
  nodeId: string | null
  orgId: string | null
}

export type PeekOutcome = { kind: 'ok'; offer: PairPreview } | { kind: 'gone' } | { kind: 'unavailable' }
export type RedeemOutcome =
  { kind: 'ok'; grant: PairGrant } | { kind: 'expired' } | { kind: 'used' } | { kind: 'offline' }

const COMPUTER_MAX = 64
const EMAIL_MAX = 254

/** Sends nothing of a session that may be there. */
function post(address: string, body: unknown, client: Transport): Promise<Response> {
  const { headers, ...request } = jsonRequest('POST', body)
  return client(address, {
    ...request,
    headers: { ...headers, accept: 'application/json' },
    credentials: 'omit',
  })
}

/** Asks who offers the sign-in of a pairing code, without using it up. Never rejects. */
export async function peekPair(origin: string, code: string, client: Transport = http): Promise<PeekOutcome> {
  const response = await post(`${origin}/api/auth/pair/peek`, { code }, client).catch(() => null)
  const body = response && (await readBody(response))
  if (response?.status === 404 && fieldsOf(body).error === 'unknown') return { kind: 'gone' }
  if (!response?.ok || !isFields(body) || !('email' in body)) return { kind: 'unavailable' }
  return { kind: 'ok', offer: { email: shown(body.email, EMAIL_MAX), from: shown(body.from, COMPUTER_MAX) } }
}

/** Uses a pairing code up; `name` is how this phone will be listed. Never rejects. */
export async function redeemPair(
  origin: string,
  code: string,
  name: string,
  client: Transport = http,
): Promise<RedeemOutcome> {
  const response = await post(`${origin}/api/auth/pair/redeem`, { code, name }, client).catch(() => null)
  if (response?.status === 410) return { kind: 'expired' }
  if (response?.status === 404) return { kind: 'used' }
  const body = fieldsOf(response?.ok ? await readBody(response) : null)
  const token = textOf(body.token)
  if (!token) return { kind: 'offline' }
  return {
    kind: 'ok',
    grant: {
      token,
      nodeId: textOf(body.nodeId) ?? null,
      orgId: textOf(body.orgId) ?? null,
      email: textOf(body.email) ?? null,
      from: shown(body.from, COMPUTER_MAX),
    },
  }
}

/** The words for a code that could not be used. */
export function pairOutcomeKey(kind: string): 'pair.expired' | 'pair.used' | 'pair.offline' {
  return kind === 'expired' ? 'pair.expired' : kind === 'used' ? 'pair.used' : 'pair.offline'
}

/** An outside text as one line that can be shown, or null. */
function shown(value: unknown, max: number): string | null {
  if (typeof value !== 'string') return null
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what has to go
  const line = value.replace(/[\u0000-\u001f\u007f\u2028\u2029\s]+/g, ' ').trim()
  return line.slice(0, max) || null
}
