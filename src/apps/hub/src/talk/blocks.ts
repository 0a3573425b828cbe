/*
 * Keeps, for each world, a list of blocked people under the person who blocked them; a block is
 * stored one way, but `isBlockedBetween` finds it from either side.
 */
import type { Area } from '../area'
import { bodyOf, type Call, HttpError } from '../http'
import type { Me } from '../hub'
import { perWorld, type World } from '../world'

/** By person, whom they have blocked, the latest first. */
const blocksOf = perWorld(() => new Map<string, string[]>())

/** Whether one of these people has blocked another of them. */
export const isBlockedBetween = (world: World, people: string[]): boolean =>
  people.some((one) =>
    blocksOf(world)
      .get(one)
      ?.some((other) => people.includes(other)),
  )

const setBlocked =
  (blocked: boolean) =>
  async (call: Call, { world, person }: Me) => {
    const { userId } = await bodyOf(call)
    // Blocking oneself or an unknown id is refused, for unblocking too.
    const other = world.people.find(({ id }) => id === userId && id !== person.id)
    if (!other) throw new HttpError(400, 'not_a_teammate', 'There is no such teammate.')
    // Removing the id first prevents duplicates: blocking b again turns [a, b] into [b, a].
    // Nothing is awaited between this read and the write, so two requests cannot overwrite each
    // other.
    const rest = (blocksOf(world).get(person.id) ?? []).filter((id) => id !== other.id)
    blocksOf(world).set(person.id, blocked ? [other.id, ...rest] : rest)
    return Response.json({ ok: true })
  }

export const blockRoutes = {
  'GET /api/talk/blocks': (_call, { world, person }) =>
    Response.json({ blocked: blocksOf(world).get(person.id) ?? [] }),
  'POST /api/talk/block': setBlocked(true),
  'DELETE /api/talk/block': setBlocked(false),
} satisfies Area['routes']
