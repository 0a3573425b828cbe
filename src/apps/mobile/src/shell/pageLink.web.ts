import { incomingRoute } from './incomingLinks'

// In a browser a link from outside is the page's own address.
const route = incomingRoute(location.href)
if (route !== location.href) history.replaceState(null, '', route)
