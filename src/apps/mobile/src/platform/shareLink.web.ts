/** Opens the browser's share sheet for an address; without one, a new e-mail that holds it. */
export async function shareLink(url: string): Promise<void> {
  if (navigator.share) await navigator.share({ url })
  else window.open(`mailto:?body=${encodeURIComponent(url)}`, '_blank', 'noopener,noreferrer')
}
