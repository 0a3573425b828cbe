import { createListeners } from './listeners'

// The cookies are the app's alone, except while a page in one of its web views has them too.

let openPages = 0
let closedPages = 0
const { subscribe, tell } = createListeners()

/**
 * Names the cookies as far as somebody else may have changed them: what was found out about them holds for as
 * long as this stays the same. Empty until anybody could; null while somebody may be changing them.
 */
export const cookieVersion = (): string | null => {
  if (openPages > 0) return null
  return closedPages > 0 ? String(closedPages) : ''
}

/** Call it when a page that has the app's cookies opens; the result is called when it is gone. */
export function shareCookies(): () => void {
  openPages += 1
  return () => {
    openPages -= 1
    closedPages += 1
    tell()
  }
}

/** Tells when somebody else may have changed the cookies. */
export const onSharedCookiesChange = subscribe

/** Tells the others that this app has changed the cookies. */
export const announceCookieChange = (): void => undefined
