import { incomingRoute } from './incomingLinks'

// On the phone the router passes each link to `redirectSystemPath`. In a browser the link is the page's own address.
export function pageLink(): string | null {
  const route = incomingRoute(location.href)
  return route === location.href ? null : route
}
