import type { Area } from '../../area'
import type { Call } from '../../http'
import { page } from '../../page'

const PAGE_PATH = '/bokostore-mobile'

const SHELVES = [
  ['Projects', 'A worker that answers requests, ready to edit.'],
  ['Models', 'Language models for your computers and your phone.'],
  ['MCP', 'Tools that your agents can call.'],
  ['Canvas starter kits', 'Boards with their first blocks in place.'],
]

/** The store's page. */
export function store() {
  const shelves = SHELVES.map(([name, about]) => `<p><strong>${name}</strong><br>${about}</p>`).join('')
  const body = `${shelves}<p>This hub only pretends: nothing can be installed from here.</p>`
  return { open: { [`GET ${PAGE_PATH}`]: () => page('BokoStore', body, { framed: true }) } } satisfies Area
}

const TURN_TO_STORE = `<script>if (location.hash === '#env=store') location.replace('${PAGE_PATH}#env=store')</script>`

type Serve = (call: Call) => Promise<Response | null>

/**
 * The service has its store at "/#env=store", where the hub has the app. No server sees a fragment, so a root that
 * is asked for by a frame gets a line which looks at it.
 */
export const withStoreAtRoot =
  (serve: Serve): Serve =>
  async (call) => {
    if (call.url.pathname !== '/' || call.headers.get('sec-fetch-dest') !== 'iframe') return serve(call)
    const unpacked = await serve({ ...call, headers: new Headers() })
    if (!unpacked) return null
    const headers = new Headers(unpacked.headers)
    headers.delete('content-length')
    return new Response((await unpacked.text()).replace('<head>', `<head>${TURN_TO_STORE}`), { headers })
  }
