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

const TURN_TO_STORE = `if (location.hash === '#env=store') location.replace('${PAGE_PATH}#env=store')`
const NO_DESKTOP =
  '<p>Here the service shows its full web app. The local hub has none, and only pretends this page.</p>'

type Serve = (call: Call) => Promise<Response | null>

/**
 * The service has its web app at "/" and its store at "/#env=store", where the hub has the phone's app. Desktop mode
 * and the store ask for that root from a frame or a web view. No server sees a fragment, so the page looks at it.
 */
export const withDesktopAtRoot =
  (serve: Serve): Serve =>
  async (call) => {
    const { url, headers } = call
    const isInApp =
      headers.get('sec-fetch-dest') === 'iframe' || headers.get('user-agent')?.endsWith('(desktop)')
    if (url.pathname !== '/' || !isInApp) return serve(call)
    return page('Desktop mode', NO_DESKTOP, { framed: true, script: TURN_TO_STORE })
  }
