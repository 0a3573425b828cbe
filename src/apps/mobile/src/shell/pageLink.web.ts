import { incomingRoute } from './incomingLinks'

// A browser hands its links to the page itself, past the hook through which the phone's links come.
export function pageLink(): string | null {
  const route = incomingRoute(location.href)
  return route === location.href ? null : route
}
