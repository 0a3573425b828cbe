/*
 * Keeps a person's notes in memory, newest first, and the files that some of them came from. A
 * note's place is its project and node together, and both ways of writing go through `keep`, which
 * takes away the old note of that place before it puts the new one in front. An uploaded original
 * lies in a second map under its bare id, while its note carries that id in `node` and in the
 * `path` for fetching the file.
 */
import type { CloudNote } from '@corvane/core/capture/notes'
import type { Area } from '../area'
import { bodyOf, HttpError, textOf } from '../http'
import { pageOf } from '../paging'
import { type Owner, perPerson } from '../world'

/**
 * Measured against the file itself, not the whole form around it. A file of exactly this size
 * still passes.
 */
const ORIGINAL_LIMIT_BYTES = 16_649_216

/** Newest first. */
const notesOf = perPerson(({ world }): CloudNote[] => [
  {
    project: 'personal',
    node: 'free:first',
    title: 'Friday menu',
    text: 'Try the smoked oolong as tea of the week, and print its story on the receipt.',
    updatedAt: world.now(),
  },
])
const originalsOf = perPerson(() => new Map<string, { file: File; presentation: string }>())

/**
 * A place without a note is no error, so `keep` can call this for a first write too.
 */
function remove(me: Owner, { project, node }: Pick<CloudNote, 'project' | 'node'>): void {
  const at = notesOf(me).findIndex((note) => note.project === project && note.node === node)
  if (at >= 0) notesOf(me).splice(at, 1)
}

function keep(me: Owner, fields: Omit<CloudNote, 'updatedAt'>): Response {
  const note = { ...fields, updatedAt: me.world.now() }
  // Without this step a second write would leave two notes for one place. Taking out and putting
  // in front also keeps the list newest first.
  remove(me, note)
  notesOf(me).unshift(note)
  return Response.json({ note })
}

/** The notes of the Library, and their originals. The last write wins. */
export function cloudNotes() {
  return {
    routes: {
      'GET /api/notes/catalog': (call, me) => {
        const { items, nextCursor } = pageOf(call, notesOf(me))
        return Response.json({ notes: items, nextCursor })
      },

      'PUT /api/notes': async (call, me) => {
        const body = await bodyOf(call)
        const place = { project: textOf(body.project), node: textOf(body.node) }
        if (!place.project || !place.node)
          throw new HttpError(400, 'no_place', 'A note needs a project and a node.')
        const text = textOf(body.text)
        // Blank text means deletion: a body of spaces removes the note of that place and answers
        // `note: null`.
        if (text.trim()) return keep(me, { ...place, title: textOf(body.title), text })
        remove(me, place)
        return Response.json({ note: null, removed: true })
      },

      'POST /api/note-sources': async (call, me) => {
        const id = call.url.searchParams.get('id') ?? ''
        if (!/^[0-9a-f-]{36}$/.test(id)) throw new HttpError(400, 'bad_id', 'That is no id of a note.')
        // A `Response` is built around the raw bytes to borrow its form parser. The call's headers
        // must come along, since the content type holds the boundary between the parts.
        const sent = new Response(await call.bytes(), { headers: call.headers })
        // A body that is no readable form becomes an empty one, so it ends in the 400 for a
        // missing file below.
        const form = await sent.formData().catch(() => new FormData())
        const file = form.get('file')
        if (!(file instanceof File) || !file.size)
          throw new HttpError(400, 'no_file', 'The original is missing.')
        if (file.size > ORIGINAL_LIMIT_BYTES)
          throw new HttpError(413, 'too_large', 'The original is too large.')
        originalsOf(me).set(id, { file, presentation: textOf(form.get('presentation')) })
        return keep(me, {
          project: 'personal',
          node: `free:${id}`,
          title: textOf(form.get('title')),
          text: textOf(form.get('text')),
          path: `/api/note-sources/${id}`,
        })
      },

      'GET /api/note-sources/:id': (call, me) => {
        const original = originalsOf(me).get(call.params.id ?? '')
        if (!original) throw new HttpError(404, 'original_not_found', 'No such original.')
        const { file, presentation } = original
        // The name is percent-encoded as UTF-8, so `thé.pdf` travels as `th%C3%A9.pdf` and a quote
        // or line break cannot break the header.
        return new Response(file, {
          headers: {
            'content-type': file.type,
            'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}`,
            ...(presentation === 'circle' && { 'x-note-presentation': presentation }),
          },
        })
      },
    },
  } satisfies Area
}
