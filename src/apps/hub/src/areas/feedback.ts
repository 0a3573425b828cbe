/*
 * Takes in what people write to the team and gives it back to them. Pictures and videos are
 * uploaded first, each answering with an id; the note that follows names those ids and is refused
 * if one is unknown to the same person. Notes lie in one list per world, oldest first, so reading
 * filters by the author's email. The `patchNote` command plays the team's side by changing a
 * stored note in place.
 */
import type { Area } from '../area'
import { bodyOf, HttpError, textOf } from '../http'
import type { Hub } from '../hub'
import { perPerson, perWorld } from '../world'

interface Medium {
  id: string
  name: string
  mime: string
}

interface Note {
  id: string
  request: string
  category: string
  status: string
  reply?: string
  attachments: Medium[]
  page: unknown
  createdAt: string
  authorEmail: string
}

const TEXT_LIMIT = 20_000
const MEDIA_LIMIT_BYTES = 32 * 1024 * 1024
/**
 * Matches the whole header, so a type with parameters, such as `video/mp4; codecs=avc1`, is
 * refused with 415.
 */
const MEDIA_TYPE = /^(image\/(jpeg|png|webp)|video\/(mp4|webm|quicktime))$/
/**
 * The key is `unknown` because ids come unchecked from a request body: a number or an object just
 * finds nothing.
 */
const mediaOf = perPerson(() => new Map<unknown, Medium & { bytes: Uint8Array<ArrayBuffer> }>())
const notesOf = perWorld(() => [] as Note[])

/** What people tell the service's team, a request to delete their account included. */
export function feedback(hub: Hub) {
  return {
    routes: {
      'GET /api/admin/notes': (call, { world, person }) => {
        const status = call.url.searchParams.get('status') ?? 'open'
        // Without a `status` the open notes are listed; `all` lifts that filter, but never the one
        // on the author.
        const mine = notesOf(world).filter(
          (one) => one.authorEmail === person.email && (status === 'all' || one.status === status),
        )
        // `toReversed` makes a copy, so the stored list keeps its order for the next `push`.
        return Response.json({ notes: mine.toReversed() })
      },

      'POST /api/admin/notes': async (call, me) => {
        const { world, person } = me
        const { request, category, attachments, page } = await bodyOf(call)
        const text = textOf(request).trim()
        if (!text) throw new HttpError(400, 'empty_note', 'Write something first.')
        if (text.length > TEXT_LIMIT) throw new HttpError(400, 'long_note', 'That is too long for one note.')
        // One missing attachment refuses the note before anything is stored. Anything but an array
        // counts as no attachments. The bytes stay behind in `mediaOf`, so listing notes does not
        // carry them.
        const attached = (Array.isArray(attachments) ? attachments : []).map((id): Medium => {
          const medium = mediaOf(me).get(id)
          if (!medium)
            throw new HttpError(400, 'media_not_found', 'An attachment is not there. Add it again.')
          return { id: medium.id, name: medium.name, mime: medium.mime }
        })
        const note: Note = {
          id: hub.makeId('note'),
          request: text,
          category: textOf(category) || 'other',
          status: 'open',
          reply: 'The local hub only pretends to have a team: nobody reads this or acts on it.',
          attachments: attached,
          page: page ?? null,
          createdAt: new Date(world.now()).toISOString(),
          authorEmail: person.email,
        }
        notesOf(world).push(note)
        return Response.json({ note })
      },

      'POST /api/admin/notes/media': async (call, me) => {
        const mime = call.headers.get('content-type') ?? ''
        const bytes = await call.bytes()
        if (!MEDIA_TYPE.test(mime)) throw new HttpError(415, 'bad_media', 'That is no picture and no video.')
        // An empty file gets the same 413 as one that is too big. The limit is inclusive:
        // 33,554,432 bytes pass, one more does not.
        if (!bytes.length || bytes.length > MEDIA_LIMIT_BYTES)
          throw new HttpError(413, 'bad_size', 'A file may have up to 32 MB.')
        const media = { id: hub.makeId('media'), name: call.url.searchParams.get('name') ?? '', mime }
        mediaOf(me).set(media.id, { ...media, bytes })
        return Response.json({ media })
      },

      'GET /api/admin/notes/media/:id': ({ params }, me) => {
        const medium = mediaOf(me).get(params.id)
        if (!medium) throw new HttpError(404, 'media_not_found', 'No such attachment.')
        // `nosniff` holds the browser to the stored type, which was checked at upload, instead of
        // letting it guess from the bytes.
        return new Response(medium.bytes, {
          headers: { 'content-type': medium.mime, 'x-content-type-options': 'nosniff' },
        })
      },
    },
    commands: {
      /** What the team does with a note: answers it, closes it. */
      patchNote: (world, id: string, fields: Partial<Note>) => {
        // The stored object itself is changed, so the author's next listing shows it. A note whose
        // status is no longer `open` drops out of the default list.
        const note = notesOf(world).find((one) => one.id === id)
        if (!note) throw new HttpError(404, 'note_not_found', 'No such note in this world.')
        return Object.assign(note, fields)
      },
    },
  } satisfies Area
}
