/*
 * Keeps one buffer of texts for each person, split into items and events, and lets their devices
 * read, add and remove entries. A new entry is cleaned, gets its id and time from the hub, and is
 * merged into the lane that its kind belongs to. The view object stays the same throughout, and
 * changes are written into it.
 */
import type { BufferView, BufferWritten } from '@corvane/core/buffer/contract'
import { cleanBufferInput, laneOf, mergeBuffer } from '@corvane/core/buffer/rules'
import type { Area } from '../area'
import { bodyOf, HttpError } from '../http'
import type { Hub } from '../hub'
import { perPerson } from '../world'

const MINUTE_MS = 60_000

const bufferOf = perPerson(({ world }): BufferView => {
  const from = {
    source: 'desktop',
    device: 'a pretended computer',
    at: world.now() - 12 * MINUTE_MS,
  } as const
  return {
    items: [{ ...from, id: 'buffer-link', kind: 'link', text: 'https://tea.example/brewing' }],
    events: [{ ...from, id: 'buffer-sent', kind: 'event', text: 'sent a link to the phone' }],
  }
})

/** The texts that a person carries between their devices. */
export function buffer(hub: Hub) {
  return {
    routes: {
      'GET /api/buffer': (_call, me) => Response.json(bufferOf(me)),

      'POST /api/buffer': async (call, me) => {
        const entry = cleanBufferInput(await bodyOf(call))
        if (!entry) throw new HttpError(400, 'empty_text', 'There is no text to keep.')
        // The id and time stand after the entry's fields, so nothing in the entry can replace
        // them.
        const item = { ...entry, id: hub.makeId('buffer'), at: me.world.now() }
        // Only the lane that gains an entry is passed to the merge.
        const more = laneOf(item.kind) === 'event' ? { events: [item] } : { items: [item] }
        Object.assign(bufferOf(me), mergeBuffer(bufferOf(me), more))
        return Response.json({ item } satisfies BufferWritten)
      },

      'DELETE /api/buffer/:id': ({ params }, me) => {
        const view = bufferOf(me)
        // Removes items only; events stay as the record. An unknown id changes nothing and is
        // answered with ok as well, so a delete can be repeated.
        view.items = view.items.filter(({ id }) => id !== params.id)
        return Response.json({ ok: true })
      },
    },
  } satisfies Area
}
