import type { Area } from '../area'
import { fieldsOf, noContent, Refusal, textOf } from '../http'
import { perWorld } from '../world'

/** Where notifications go: the addresses of the account's phones. */
export function push() {
  const phonesOf = perWorld(() => new Set<string>())
  return {
    routes: {
      'POST /api/push/subscribe': async (call, { world }) => {
        const sent = await fieldsOf(call)
        const endpoint = textOf(sent.endpoint)
        if (!endpoint) throw new Refusal(400, 'no_endpoint', 'A subscription needs an endpoint.')
        if (sent.refresh === true) return Response.json({ known: phonesOf(world).has(endpoint) })
        phonesOf(world).add(endpoint)
        return noContent()
      },
      'POST /api/push/unsubscribe': async (call, { world }) => {
        phonesOf(world).delete(textOf((await fieldsOf(call)).endpoint))
        return noContent()
      },
      // The hub rings no phone, so it has nothing to remember here.
      'POST /api/island': () => noContent(),
    },
    commands: {
      /** The push addresses that are subscribed. */
      phones: (world) => [...phonesOf(world)],
    },
  } satisfies Area
}
