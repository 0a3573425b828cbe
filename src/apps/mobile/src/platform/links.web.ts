/** Opens an address in a new tab that cannot reach back into this one; rejects when the browser blocks the tab. */
export async function openOutside(url: string): Promise<void> {
  // With "noopener" the browser would not tell that it has blocked the tab, as it does when no press came just before.
  const tab = window.open('', '_blank')
  if (!tab) throw new Error('The browser blocked a new tab.')
  tab.opener = null
  // A link in the empty page names no referrer.
  const link = tab.document.createElement('a')
  link.href = url
  link.click()
}

/** A page has no settings of its own to open: the browser keeps them beside the address. */
export async function openAppSettings(): Promise<void> {}

/** A link loads the page anew. */
export const onIncomingLink = (_listener: () => void) => () => {}
