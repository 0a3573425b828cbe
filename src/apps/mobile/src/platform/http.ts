import { orAborted } from './aborted'
import { deviceHttp } from './deviceHttp'

/** Decides about the requests that would carry the app's cookies, which belong to whoever signed in last. */
export interface CookieRule {
  /**
   * Whether this one may carry them. A promise holds the request back, and fails it by rejecting; what is only read
   * is asked for meanwhile, and its answer held back.
   */
  allows(url: string, isSocket?: boolean): boolean | Promise<boolean>
  /** Such a request was answered with 401. */
  refused(url: string): void
}

let rule: CookieRule = { allows: () => true, refused: () => undefined }

/** For the session, which knows whose the cookies are. */
export function setCookieRule(next: CookieRule): void {
  rule = next
}

/** For a socket, which carries the cookies whether it needs them or not. */
export const mayCarryCookies = (url: string): boolean | Promise<boolean> => rule.allows(url, true)

/** Every request of the app goes through here: `fetch`, with cookies only where they are the signed-in person's. */
export const http: typeof fetch = (input, init) => {
  if (init?.credentials === 'omit') return deviceHttp(input, init)
  const url = typeof input === 'object' && 'url' in input ? input.url : String(input)
  const send = (mayCarry: boolean) =>
    deviceHttp(input, mayCarry ? init : { ...init, credentials: 'omit' }).then((answer) => {
      if (answer.status === 401 && mayCarry) rule.refused(url)
      return answer
    })
  const allowed = rule.allows(url)
  if (typeof allowed === 'boolean') return send(allowed)
  const decided = orAborted(allowed, init?.signal)
  const method = init?.method ?? (typeof input === 'object' && 'method' in input ? input.method : 'GET')
  return /^(get|head)$/i.test(method) ? readMeanwhile(decided, send) : decided.then(send)
}

/** So the person waits for the slower of two answers, not for one after the other. */
async function readMeanwhile(
  decided: Promise<boolean>,
  send: (mayCarry: boolean) => Promise<Response>,
): Promise<Response> {
  const early = send(true)
  const drop = () => early.then(({ body }) => body?.cancel()).catch(() => undefined)
  decided.catch(drop)
  const [answer, mayCarry] = await Promise.all([early, decided])
  if (mayCarry) return answer
  void drop()
  return send(false)
}
