/*
 * Offers a fixed set of shared surfaces and keeps, for each person, the ones they have installed.
 * A code leads to a shared surface, which can be previewed first or installed at once; installing
 * puts a copy with its own id into the person's list. Both ways look the code up through the same
 * function, so an unknown code gives the same 404.
 */
import type { InstalledSurface, Surface, SurfacePreview } from '@corvane/core/surfaces/surface'
import type { Area } from '../../area'
import { bodyOf, HttpError, textOf } from '../../http'
import type { Hub } from '../../hub'
import { perPerson } from '../../world'

const SHARED: Omit<Surface, 'id'>[] = [
  {
    code: 'qrst-7k9m',
    name: 'Tea room shift',
    icon: 'form',
    layout: [
      {
        kind: 'text',
        props: {
          text: 'Before the doors open. The local hub made this surface up, with one part of a kind that no app knows.',
        },
      },
      // A kind that the app does not know, as from a newer author.
      { kind: 'poll', props: { question: 'Which tea is the tea of the day?' } },
      { kind: 'button', props: { label: 'Open the todo list', href: '/todo' } },
    ],
  },
  {
    code: 'team-2345',
    name: 'Front of house',
    icon: 'chat',
    layout: [
      { kind: 'text', props: { text: 'Who does what this week.' } },
      {
        kind: 'list',
        props: {
          items: [
            { title: 'Till', subtitle: 'Count it at closing time', icon: 'compute' },
            { title: 'Stock', subtitle: 'Order oolong on Friday', icon: 'db' },
            { title: 'Windows' },
          ],
        },
      },
      { kind: 'call.people' },
      { kind: 'button', props: { label: 'How to brew', url: 'https://tea.example/brewing' } },
    ],
  },
]

const installedOf = perPerson((): InstalledSurface[] => [])

function sharedBy(code: unknown) {
  const surface = SHARED.find((one) => one.code === code)
  if (!surface) throw new HttpError(404, 'surface_not_found', 'No surface has that code.')
  return surface
}

/** Two surfaces that anybody may install by their codes. */
export function surfaces(hub: Hub) {
  return {
    routes: {
      'GET /api/surfaces': (_call, me) => Response.json({ surfaces: installedOf(me) }),

      'GET /api/surfaces/code/:code': ({ params }) => {
        // The preview gives the number of parts in place of the layout: 3 for "qrst-7k9m" and 4
        // for "team-2345".
        const { layout, ...head } = sharedBy(params.code)
        return Response.json({ surface: { ...head, bricks: layout.length } satisfies SurfacePreview })
      },

      'POST /api/surfaces/install': async (call, me) => {
        const body = await bodyOf(call)
        const shared = sharedBy(body.code)
        const mine = installedOf(me)
        const known = mine.find(({ code }) => code === shared.code)
        // Installing a code again finds the earlier copy and keeps its id and place. A new copy
        // takes the list's length before the push as its order, so the first gets 0 and the second
        // 1.
        const surface = known ?? { ...shared, id: hub.makeId('surface'), ord: mine.length }
        // The spread above made a new object, so this renames the person's copy and leaves the
        // shared one alone.
        surface.name = textOf(body.name) || shared.name
        if (!known) mine.push(surface)
        return Response.json({ id: surface.id })
      },
    },
  } satisfies Area
}
