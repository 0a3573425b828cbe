/** The host name of a machine without its domain; null when there is none. */
export function shortMachine(name: string | null | undefined): string | null {
  const trimmed = name?.trim()
  if (!trimmed) return null
  return trimmed.split('.', 1)[0] || trimmed
}
