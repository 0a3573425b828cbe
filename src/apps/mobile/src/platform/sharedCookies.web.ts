/** All tabs of a browser share their cookies: another may have changed them while this page was not in front. */
export function onSharedCookiesChange(listener: () => void): () => void {
  const tell = () => {
    if (document.visibilityState === 'visible') listener()
  }
  document.addEventListener('visibilitychange', tell)
  // Two windows side by side both stay visible: only the focus tells of a switch between them.
  window.addEventListener('focus', tell)
  return () => {
    document.removeEventListener('visibilitychange', tell)
    window.removeEventListener('focus', tell)
  }
}
