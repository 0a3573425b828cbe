import { createListeners } from './listeners'
import { documents, readDocumentNow } from './storage/documents'

// The cookies are the app's alone, except while a page in one of its web views has them too.

/** Stands from the opening of such a page until the cookies are known again: the app may be ended in between. */
const MARK = 'corvane.cookies-shared.txt'

let openPages = 0
let changes = readDocumentNow(MARK) === null ? 0 : 1
const { subscribe, tell } = createListeners()

/**
 * Names the cookies as far as somebody else may have changed them: what was found out about them holds for as
 * long as this stays the same, and `ownsCookies`. Empty until anybody could change them.
 */
export const cookieVersion = (): string => (changes > 0 ? String(changes) : '')

/** False while somebody else may be changing the cookies without a word. */
export const ownsCookies = (): boolean => openPages === 0

/** Call it when a page that has the app's cookies opens; the result is called when it is gone. */
export function shareCookies(): () => void {
  openPages += 1
  changes += 1
  documents.write(MARK, '1').catch(() => undefined)
  return () => {
    openPages -= 1
    changes += 1
    tell()
  }
}

/** Call it once the service has said whose the cookies of this version are. */
export function noteKnownCookies(version: string): void {
  if (version !== '' && version === cookieVersion() && ownsCookies())
    documents.remove(MARK).catch(() => undefined)
}

/** Tells when somebody else may have changed the cookies. */
export const onSharedCookiesChange = subscribe

/** Tells the others that this app has changed the cookies. */
export const announceCookieChange = (): void => undefined
