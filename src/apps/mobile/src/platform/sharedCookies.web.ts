import { randomId } from './random'

// All tabs of a browser share their cookies. Those that show the app tell each other of a change; another page of
// the service does not, so none is trusted while this one is not in front.

const CHANGE_KEY = 'corvane.auth.cookie-change'
/**
 * To sign in while another account is signed in is to sign that one out first, which makes two changes of the cookies.
 * The other tabs are told once, after the second.
 */
const SETTLE_MS = 1000
/** A tab that comes to the front first becomes visible and then gets the focus. Two events so close are one return. */
const ONE_RETURN_MS = 500

let absences = 0
let shownAt = Number.NEGATIVE_INFINITY
document.addEventListener('visibilitychange', () => {
  absences += 1
  shownAt = performance.now()
})
window.addEventListener('blur', () => {
  absences += 1
})
window.addEventListener('focus', () => {
  if (performance.now() - shownAt > ONE_RETURN_MS) absences += 1
})

export const cookieVersion = (): string => `${absences} ${localStorage.getItem(CHANGE_KEY)}`

export const ownsCookies = (): boolean => document.visibilityState === 'visible' && document.hasFocus()

export function announceCookieChange(): void {
  localStorage.setItem(CHANGE_KEY, randomId())
}

/** A frame of the app's own origin is one more tab: it tells by itself. */
export const shareCookies = (): (() => void) => () => undefined

/** A page that is loaded anew trusts no cookies anyway. */
export const noteKnownCookies = (_version: string): void => undefined

/** Tells when another tab has changed the cookies, and when this page comes back to the front. */
export function onSharedCookiesChange(listener: () => void): () => void {
  const returned = () => {
    if (document.visibilityState === 'visible') listener()
  }
  let settling: ReturnType<typeof setTimeout> | undefined
  const stored = ({ key }: StorageEvent) => {
    if (key !== CHANGE_KEY) return
    clearTimeout(settling)
    settling = setTimeout(listener, SETTLE_MS)
  }
  document.addEventListener('visibilitychange', returned)
  // Two windows side by side both stay visible: only the focus tells of a switch between them.
  window.addEventListener('focus', returned)
  window.addEventListener('storage', stored)
  return () => {
    clearTimeout(settling)
    document.removeEventListener('visibilitychange', returned)
    window.removeEventListener('focus', returned)
    window.removeEventListener('storage', stored)
  }
}
