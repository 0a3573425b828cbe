import type { Area } from '../area'

/** The person's notices. Nothing at the hub makes one yet. */
export function notices() {
  return {
    routes: {
      'GET /api/notifications': () => Response.json({ notifications: [] }),
    },
  } satisfies Area
}
