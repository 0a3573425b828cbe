/*
 * Sends requests to the hosting service with cookies and sorts failures into two kinds: the
 * service is unavailable, or it refused this request for a reason worth showing. Listing, hosting
 * and removing go through one request function, which returns the JSON unchecked. The availability
 * check builds on the listing and keeps its answers in a map shared by the module.
 */
import { encoded, joinHeaders } from '../http'
import { peer } from '../peer'
import { field, isTrue } from '../read'
import { Refusal, type RefusalFacts } from '../refusal'
import { type ServiceOptions, serviceOf } from '../serviceOptions'

export const HOSTING_UNAVAILABLE_TEXT = 'Cloud hosting is not available right now.'

const LIMIT_MS = 60_000
const UNAVAILABLE_CODES = [
  'hosting_unavailable',
  'hosting_not_configured',
  'not_configured',
  'schema_missing',
]

export class HostingUnavailableError extends Refusal {
  override name = 'HostingUnavailableError'
  constructor(answer?: RefusalFacts) {
    super(HOSTING_UNAVAILABLE_TEXT, answer)
  }
}

export type HostingOptions = Omit<ServiceOptions, 'token'>

/** The JSON of a door under "/api/hosted". A request without a signal of its own has a minute. */
export async function hostedRequest(
  path: string,
  { base, fetchImpl }: HostingOptions = {},
  init: RequestInit = {},
): Promise<unknown> {
  const service = peer({
    ...serviceOf({ base, fetchImpl }),
    // An abort by the caller must reach it as its own reason, or it would look like an outage.
    unreachable: (cause) => (init.signal?.aborted ? cause : new HostingUnavailableError()),
  })
  const headers = joinHeaders({ 'content-type': 'application/json' }, init.headers)
  const answer = await service.answer(init.method ?? 'GET', `/api/hosted${path}`, {
    init: { ...init, credentials: 'include', headers },
    limitMs: init.signal ? undefined : LIMIT_MS,
  })
  // This comes before the check of `ok`, because a success with an HTML page in place of JSON is
  // no usable answer either.
  if (answer.json === undefined || answer.status >= 500) throw new HostingUnavailableError(answer)
  if (answer.ok) return answer.json
  if (UNAVAILABLE_CODES.includes(answer.code)) throw new HostingUnavailableError(answer)
  // A 400 with the code `bad` and the message "No name." fails with "No name."; without the
  // message it fails with "bad".
  throw new Refusal(answer.said || HOSTING_UNAVAILABLE_TEXT, answer)
}

export const listHosted = (options?: HostingOptions, signal?: AbortSignal) =>
  hostedRequest('', options, { signal })

export const hostService = (body: object, options?: HostingOptions) =>
  hostedRequest('', options, { method: 'POST', body: JSON.stringify(body) })

export const unhostService = (id: string, options?: HostingOptions) =>
  hostedRequest(encoded`/${id}`, options, { method: 'DELETE' })

const availability = new Map<string, Promise<boolean>>()

/** Whether cloud hosting is configured. Each service is asked once, and a failure counts as no. */
export function hostingAvailable(options: HostingOptions = {}): Promise<boolean> {
  const { base = '', fetchImpl } = options
  const answer = availability.get(base) ?? listHosted(options).then(field('configured', isTrue), () => false)
  // The promise is stored, not its result, so calls made while the first is under way share its
  // request.
  if (!fetchImpl) availability.set(base, answer)
  return answer
}

export const __resetHostingAvailable = (): void => availability.clear()
