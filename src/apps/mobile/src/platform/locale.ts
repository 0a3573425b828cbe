/** The locale tags of the device: the one that its date formatter resolves, or none where it has no support. */
export function localeTags(): string[] {
  try {
    return [new Intl.DateTimeFormat().resolvedOptions().locale]
  } catch {
    return []
  }
}
