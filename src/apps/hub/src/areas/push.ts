import type { Area } from '../area'
import { bodyOf, HttpError, noContent, textOf } from '../http'
import { ownerOf, perPerson } from '../world'

/** Where notifications go: the addresses of a person's phones. */
export function push() {
  const phonesOf = perPerson(() => new Set<string>())
  return {
    routes: {
      'POST /api/push/subscribe': async (call, me) => {
        const sent = await bodyOf(call)
        const endpoint = textOf(sent.endpoint)
        if (!endpoint) throw new HttpError(400, 'no_endpoint', 'A subscription needs an endpoint.')
        if (sent.refresh === true) return Response.json({ known: phonesOf(me).has(endpoint) })
        phonesOf(me).add(endpoint)
        return noContent()
      },
      'POST /api/push/unsubscribe': async (call, me) => {
        phonesOf(me).delete(textOf((await bodyOf(call)).endpoint))
        return noContent()
      },
      // The hub rings no phone, so it has nothing to remember here.
      'POST /api/island': () => noContent(),
    },
    commands: {
      /** The push addresses that are subscribed. */
      phones: (world) => [...phonesOf(ownerOf(world))],
    },
  } satisfies Area
}
