function follow(address: string, page: Document): void {
  const link = page.createElement('a')
  link.href = address
  link.click()
}

/**
 * Opens an address in a new tab that cannot reach back into this one; rejects when the browser blocks the tab. It does
 * so when no press came just before: where the address is still on its way, its promise is given at the press.
 */
export async function openOutside(url: string | Promise<string>): Promise<void> {
  // Other apps take these: the tab would stay empty.
  if (typeof url === 'string' && /^(?:mailto|tel):/i.test(url)) return follow(url, document)
  // With "noopener" the browser would not tell that it has blocked the tab.
  const tab = window.open('', '_blank')
  try {
    const address = await url
    if (!tab) throw new Error('The browser blocked a new tab.')
    tab.opener = null
    // A link in the empty page names no referrer.
    follow(address, tab.document)
  } catch (failure) {
    tab?.close()
    throw failure
  }
}

/** A page has no settings of its own to open: the browser keeps them beside the address. */
export async function openAppSettings(): Promise<void> {}

/** A link loads the page anew. */
export const onIncomingLink = (_listener: () => void) => () => {}

/** The router reads the page's address itself. */
export const openingLink = async (): Promise<string | null> => null
