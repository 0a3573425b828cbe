/** Opens an address in a new tab that cannot reach back into this one. */
export async function openOutside(url: string): Promise<void> {
  window.open(url, '_blank', 'noopener,noreferrer')
}

/** A page has no settings of its own to open: the browser keeps them beside the address. */
export async function openAppSettings(): Promise<void> {}

/** A link loads the page anew. */
export const onIncomingLink = (_listener: () => void) => () => {}
