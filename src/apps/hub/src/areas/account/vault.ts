import type { Area } from '../../area'

const ITEMS = [
  { id: 'sample-key', kind: 'secret', label: 'AI key (openai) · sample, holds no key' },
  { id: 'sample-wifi', kind: 'secret', label: 'wifi' },
]

/** The list of the person's secrets. The hub keeps labels only. */
export function vault() {
  return {
    routes: {
      'GET /api/vault/items': ({ url }) => {
        const kind = url.searchParams.get('kind')
        return Response.json({ items: ITEMS.filter((item) => !kind || item.kind === kind) })
      },
    },
  } satisfies Area
}
