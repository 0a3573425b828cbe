import type { Area } from '../area'
import { fieldsOf, Refusal, textOf } from '../http'
import type { Hub } from '../hub'
import { perWorld } from '../world'

interface Note {
  id: string
  request: string
  category: string
  status: string
  reply?: string
  attachments: unknown[]
  page: unknown
  createdAt: string
  authorEmail: string
}

const TEXT_LIMIT = 20_000
const notesOf = perWorld(() => [] as Note[])

/** What people tell the service's team, a request to delete their account included. */
export function notes(hub: Hub) {
  return {
    routes: {
      'GET /api/admin/notes': (call, { world, person }) => {
        const status = call.url.searchParams.get('status') ?? 'open'
        const mine = notesOf(world).filter(
          (one) => one.authorEmail === person.email && (status === 'all' || one.status === status),
        )
        return Response.json({ notes: mine.toReversed() })
      },

      'POST /api/admin/notes': async (call, { world, person }) => {
        const { request, category, attachments, page } = await fieldsOf(call)
        const text = textOf(request).trim()
        if (!text) throw new Refusal(400, 'empty_note', 'Write something first.')
        if (text.length > TEXT_LIMIT) throw new Refusal(400, 'long_note', 'That is too long for one note.')
        const note: Note = {
          id: hub.makeId('note'),
          request: text,
          category: textOf(category) || 'other',
          status: 'open',
          attachments: Array.isArray(attachments) ? attachments : [],
          page: page ?? null,
          createdAt: new Date(world.now()).toISOString(),
          authorEmail: person.email,
        }
        notesOf(world).push(note)
        return Response.json({ note })
      },
    },
    commands: {
      /** What the team does with a note: answers it, closes it. */
      patchNote: (world, id: string, fields: Partial<Note>) => {
        const note = notesOf(world).find((one) => one.id === id)
        if (!note) throw new Refusal(404, 'note_not_found', 'No such note in this world.')
        return Object.assign(note, fields)
      },
    },
  } satisfies Area
}
