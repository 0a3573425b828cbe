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
  const found = unanswered.has(name) && (await look().catch(unknown))
  if (found) {
    unanswered.delete(name)
    return found
  }
  try {
    const result = await act()
    unanswered.delete(name)
    return result
  } catch (failure) {
    unanswered.delete(name)
    if (!mayHaveArrived(failure)) throw failure
    unanswered.add(name)
    const done = await look().catch(unknown)
    if (done === null) return unknown(failure)
    unanswered.delete(name)
    return done
  }
}

function unknown(cause: unknown): never {
  throw new NoAnswer('no_answer', { cause })
}
