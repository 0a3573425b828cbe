import { mayHaveArrived } from '../service/failure'
import { ownerKey } from '../session/ownerScope'

/** No answer came, and nobody can tell yet whether the thing was done. */
export class NoAnswer extends Error {
  override name = 'NoAnswer'
}

/** What was sent and got no answer. */
const unanswered = new Set<string>()

/**
 * Does what must not be done twice. Where no answer comes, and again before the next try, `look` finds out whether it
 * was done all the same. It gives null when there is no trace of it.
 */
export async function once<T>(
  what: unknown,
  act: () => Promise<T>,
  look: () => Promise<T | null>,
): Promise<T> {
  const name = JSON.stringify([ownerKey(), what])
  const find = async () => {
    const found = await look().catch(unknown)
    if (found !== null) unanswered.delete(name)
    return found
  }
  const found = unanswered.has(name) ? await find() : null
  if (found !== null) return found
  try {
    const result = await act()
    unanswered.delete(name)
    return result
  } catch (failure) {
    if (mayHaveArrived(failure)) {
      unanswered.add(name)
      return (await find()) ?? unknown(failure)
    }
    unanswered.delete(name)
    throw failure
  }
}

function unknown(cause: unknown): never {
  throw new NoAnswer('no_answer', { cause })
}
