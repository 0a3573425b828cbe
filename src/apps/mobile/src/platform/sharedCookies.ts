/**
 * Tells when somebody else may have changed the app's cookies. On the phone the cookies are the app's alone,
 * so it never does.
 */
export function onSharedCookiesChange(_listener: () => void): () => void {
  return () => undefined
}
