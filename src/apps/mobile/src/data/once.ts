import { mayHaveArrived } from '../service/failure'
import { ownerKey } from '../session/ownerScope'

/** No answer came, and nobody can tell yet whether the thing was done. */
export class NoAnswer extends Error {
  override name = 'NoAnswer'
}

type Ids = ReadonlySet<string>

/** For how long the same counts as another try of what got no answer. Later it is meant anew. */
const REPEATED_MS = 600_000

/** What is being done now, by name. */
const underWay = new Map<string, Promise<unknown>>()
/** What was sent and got no answer, with what was known before the first try. */
const unanswered = new Map<string, { before: unknown; until: number }>()

/**
 * Does what must not be done twice. Whoever has left the screen, comes back and asks for the same again waits for the
 * same answer. Where none comes, and again before the next try, `look` finds out whether it was done all the same; it
 * gives null when there is no trace of it. What it has to compare with, `prepare` reads before the first try.
 */
export function once<T, Before = undefined>(
  what: unknown,
  act: () => Promise<T>,
  look: (before: Before) => Promise<T | null>,
  prepare?: () => Promise<Before>,
): Promise<T> {
  const name = JSON.stringify([ownerKey(), what])
  const going = underWay.get(name) as Promise<T> | undefined
  if (going) return going
  const begun = tryOnce(name, act, look, prepare).finally(() => underWay.delete(name))
  underWay.set(name, begun)
  return begun
}

async function tryOnce<T, Before>(
  name: string,
  act: () => Promise<T>,
  look: (before: Before) => Promise<T | null>,
  prepare?: () => Promise<Before>,
): Promise<T> {
  const last = unanswered.get(name)
  const isRepeated = last !== undefined && last.until > Date.now()
  const before = (isRepeated ? last.before : await prepare?.()) as Before
  const find = async () => {
    const found = await look(before).catch(giveUp)
    if (found !== null) unanswered.delete(name)
    return found
  }
  const found = isRepeated ? await find() : null
  if (found !== null) return found
  try {
    const result = await act()
    unanswered.delete(name)
    return result
  } catch (failure) {
    if (mayHaveArrived(failure)) {
      unanswered.set(name, { before, until: Date.now() + REPEATED_MS })
      return (await find()) ?? giveUp()
    }
    unanswered.delete(name)
    throw failure
  }
}

/** For what may be done twice: where no answer comes, `isDone` tells whether it was done all the same. */
export async function checked(act: () => Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await act()
  } catch (failure) {
    if (!mayHaveArrived(failure) || !(await isDone().catch(() => false))) throw failure
  }
}

function giveUp(): never {
  throw new NoAnswer()
}

/**
 * `once` for what then stands in a list, where another thing like it may have stood before. `earlier` gives that list
 * from before the first try, and nobody waits for it: as it was last read, or by a read that begins beside the request.
 * Such a read may fail, or hold what was sent already, which then goes out twice. Without `earlier` the list is read
 * first.
 */
export function onceListed<T extends { id: string }>(
  what: unknown,
  act: () => Promise<T>,
  list: () => Promise<T[]>,
  isIt: (item: T) => boolean,
  earlier?: () => readonly T[] | Promise<readonly T[]>,
  idOf = ({ id }: T) => id,
): Promise<T> {
  const idsOf = (items: readonly T[]) => new Set(items.map(idOf))
  // A refusal says nothing of what is to be done.
  const readFirst = () => list().catch((failure) => (mayHaveArrived(failure) ? Promise.reject(failure) : []))
  return once(
    what,
    act,
    async (before) => {
      const ids = await before.known
      const items = await list()
      // Nothing tells an older one from what was sent, and words that are lost are worse than those that come twice.
      if (!ids) before.known = idsOf(items)
      return items.find((item) => ids && !ids.has(idOf(item)) && isIt(item)) ?? null
    },
    async (): Promise<{ known: Ids | Promise<Ids | null> }> => ({
      known: earlier ? Promise.resolve(earlier()).then(idsOf, () => null) : idsOf(await readFirst()),
    }),
  )
}
