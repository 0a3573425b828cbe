import type { SavedLink, SavedLinkPage } from '@corvane/core/capture/savedLinks'
import { rows, text } from '@corvane/core/read'
import type { Area } from '../area'
import { bodyOf, type Call, HttpError, textOf } from '../http'
import type { Hub } from '../hub'
import { pageOf } from '../paging'
import { type Owner, perPerson, type World } from '../world'

interface KeptLink extends Omit<SavedLink, 'files'> {
  files: { id: string; name: string; mime: string; bytes: Buffer<ArrayBuffer> }[]
  /** When a link that is "capturing" counts as fetched; never when absent. */
  readyAt?: number
}

const FETCH_MS = 4000
const PRETENCE = 'The local hub fetches nothing from the web: this copy is pretended.'

const TEA_CHART = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="640" height="360">
<rect width="320" height="180" rx="12" fill="#f4ead2"/>
<path d="M40 150V90h50v60zm65 0V70h50v80zm65 0V50h50v100zm65 0V30h50v120z" fill="#5d8a4a"/></svg>`

function linkTo(id: string, url: string, more: Partial<KeptLink>): KeptLink {
  const blank = { title: '', text: '', author: '', note: '', tags: [], files: [] }
  return { id, url, provider: new URL(url).hostname, status: 'saved', ...blank, ...more }
}

const linksOf = perPerson(() => [
  linkTo('link-brewing', 'https://tea.example/brewing', {
    title: 'How hot the water should be',
    text: `Green tea wants 75 degrees, oolong 90, black tea a full boil.\n\n${PRETENCE}`,
    author: 'Mira Holt',
    tags: ['tea', 'menu'],
    files: [{ id: 'chart', name: 'temperatures.svg', mime: 'image/svg+xml', bytes: Buffer.from(TEA_CHART) }],
  }),
  linkTo('link-talk', 'https://video.example/watch/receipt-printers', {
    title: 'A talk on receipt printers',
    status: 'capturing',
  }),
  linkTo('link-gone', 'https://blog.example/2019/tills', {
    status: 'failed',
    error: 'The page is gone (404).',
  }),
])

function shown(world: World, { files, readyAt, ...link }: KeptLink): SavedLink {
  const isFetched = link.status === 'capturing' && readyAt !== undefined && readyAt <= world.now()
  return {
    ...link,
    ...(isFetched && { status: 'saved', text: link.text || PRETENCE }),
    files: files.map(({ bytes, ...file }) => ({ ...file, size: bytes.length })),
  }
}

function linkOf(me: Owner, { params }: Call): KeptLink {
  const link = linksOf(me).find(({ id }) => id === params.id)
  if (!link) throw new HttpError(404, 'link_not_found', 'No such saved link.')
  return link
}

const fetching = (world: World) => ({
  status: 'capturing',
  error: undefined,
  readyAt: world.now() + FETCH_MS,
})

/** The links of the Library, and the files that were fetched for them. */
export function savedLinks(hub: Hub) {
  return {
    routes: {
      'GET /api/saved-links': (call, me) => {
        const { items, nextCursor } = pageOf(call, linksOf(me))
        return Response.json({
          links: items.map((link) => shown(me.world, link)),
          nextCursor,
        } satisfies SavedLinkPage)
      },

      'POST /api/saved-links': async (call, me) => {
        const body = await bodyOf(call)
        const url = textOf(body.url)
        if (!/^https?:/.test(url) || !URL.canParse(url))
          throw new HttpError(400, 'bad_url', 'That is no web link.')
        const known = linksOf(me).find((link) => link.url === url)
        const link =
          known ?? linkTo(hub.makeId('link'), url, { text: textOf(body.excerpt), ...fetching(me.world) })
        if (!known) linksOf(me).unshift(link)
        return Response.json({ link: shown(me.world, link) })
      },

      'PATCH /api/saved-links/:id': async (call, me) => {
        const { tags, note } = await bodyOf(call)
        const link = Object.assign(linkOf(me, call), { tags: rows(text)(tags), note: textOf(note) })
        return Response.json({ link: shown(me.world, link) })
      },

      'POST /api/saved-links/:id/retry': (call, me) =>
        Response.json({ link: shown(me.world, Object.assign(linkOf(me, call), fetching(me.world))) }),

      'GET /api/saved-links/:id/files/:file': (call, me) => {
        const file = linkOf(me, call).files.find(({ id }) => id === call.params.file)
        if (!file) throw new HttpError(404, 'file_not_found', 'That link has no such file.')
        const { bytes, mime } = file
        const range = /^bytes=(\d+)-(\d*)$/.exec(call.headers.get('range') ?? '')
        if (!range) return new Response(bytes, { headers: { 'content-type': mime } })
        const first = Number(range[1])
        const last = Math.min(Number(range[2] || Infinity), bytes.length - 1)
        if (first > last) throw new HttpError(416, 'bad_range', 'The file has no such bytes.')
        return new Response(bytes.subarray(first, last + 1), {
          status: 206,
          headers: { 'content-type': mime, 'content-range': `bytes ${first}-${last}/${bytes.length}` },
        })
      },
    },
  } satisfies Area
}
