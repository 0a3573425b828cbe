import type { Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, readBody, refusalText } from '../http'
import { type Fields, fieldsOf, numberOf, textOf } from '../json'

/** A refusal of the account's doors, in the service's own words where it gave any. */
export class AccountError extends Error {
  override name = 'AccountError'
  constructor(
    message: string,
    readonly code?: string,
    /** When the same request may be made again, for one that came too soon. */
    readonly retryAt?: number,
  ) {
    super(message)
  }
}

/** Asks the service about the person, whatever workspace is active, and gives the fields of its answer. */
export async function askAccount(
  door: 'profile' | 'network',
  address: { origin: string; token: string; path: string },
  request: RequestInit,
  transport: Transport,
): Promise<Fields> {
  const response = await transport(baseOf(address.origin) + address.path, {
    credentials: 'include',
    ...request,
    headers: joinHeaders(bearer(address.token), request.headers),
  })
  const body = fieldsOf(await readBody(response))
  if (response.ok) return body
  throw new AccountError(
    refusalText(body) ?? `${door} service returned ${response.status}`,
    textOf(body.error),
    numberOf(body.retryAt),
  )
}
