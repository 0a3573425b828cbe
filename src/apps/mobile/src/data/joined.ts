import { ownerKey } from '../session/ownerScope'

/** What is being done now, by name. */
const underWay = new Map<string, Promise<unknown>>()

/**
 * Does what takes a while, and never twice at once: whoever has left the screen, comes back and asks for the same
 * again waits for the same answer.
 */
export function joined<T>(what: unknown, act: () => Promise<T>): Promise<T> {
  const name = JSON.stringify([ownerKey(), what])
  const going = underWay.get(name) as Promise<T> | undefined
  if (going) return going
  const begun = act().finally(() => underWay.delete(name))
  underWay.set(name, begun)
  return begun
}
