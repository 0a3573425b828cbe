/*
 * Shows where an account is signed in and ends those credentials from afar. The routes take the
 * person's credentials from the hub, narrow them to the kinds they deal with and look ids up in
 * that list alone. The credential of the current request is recognised by object identity, so the
 * lists must hold the hub's own objects and not copies.
 */
import type { Area } from '../../area'
import { HttpError, noContent } from '../../http'
import type { Credential, Hub, Me } from '../../hub'
import type { World } from '../../world'

const HOUR_MS = 60 * 60_000

/** Where else the person is signed in when a world begins. */
const ELSEWHERE = [
  {
    userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) CorvaneDesktop/1.8.2 Electron/39.2.0',
    address: '192.0.2.14',
    hoursAgo: 2,
  },
  {
    userAgent:
      'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/142.0.0.0 Safari/537.36 Edg/142.0.0.0',
    address: '198.51.100.73',
    hoursAgo: 30,
  },
]

/** Where the account is signed in, and the ways to sign out from afar. */
export function sessions(hub: Hub) {
  // Worlds that already have their sample sessions. Without it every listing would add two more,
  // and being weak it does not keep a finished world in memory.
  const furnished = new WeakSet<World>()
  const listOf = (me: Me): Credential[] => {
    if (!furnished.has(me.world)) {
      furnished.add(me.world)
      for (const { hoursAgo, ...details } of ELSEWHERE) {
        // They go to the first person of the world, whoever asks, so a teammate's request does not
        // put them in the teammate's list.
        const other = hub.admit('session', me.world, me.world.people[0], details)
        // Moves both times back from what `admit` set. Signed in 200 hours ago and used 2 or 30
        // hours ago, a session is never used before it began.
        other.createdAt -= 200 * HOUR_MS
        other.usedAt -= hoursAgo * HOUR_MS
      }
    }
    // Phones stay in the list beside browsers; only API keys are left out.
    return hub.credentialsOf(me).filter((one) => one.kind !== 'api')
  }

  // Keeps a device token or an API key from signing out the person's other devices.
  const needPerson = (me: Me) => {
    if (me.credential.kind !== 'session') {
      throw new HttpError(403, 'person_only', 'Only a browser where you signed in yourself can do that.')
    }
  }
  // Another person's id is not in the list, so it gets the same 404 as one that is gone.
  const find = (list: Credential[], id: string | undefined) => {
    const found = list.find((one) => one.id === id)
    if (!found) throw new HttpError(404, 'not_found', 'That is already gone.')
    return found
  }

  return {
    routes: {
      'GET /api/me': (_call, { person, credential, spaceId }) =>
        Response.json({
          user: { id: person.id, email: person.email, name: person.name },
          device: credential.kind === 'device' ? { id: credential.id, name: credential.name } : null,
          orgId: spaceId,
        }),

      'GET /api/sessions': (_call, me) =>
        Response.json({
          sessions: listOf(me).map((one) => ({
            id: one.id,
            createdAt: one.createdAt,
            updatedAt: one.usedAt,
            expiresAt: one.expiresAt,
            ipAddress: one.address || null,
            userAgent: one.userAgent || null,
            current: one === me.credential,
          })),
        }),

      'POST /api/sessions/everywhere': (_call, me) => {
        needPerson(me)
        // Ends phones as well as browsers, and spares the session that asks so that the person
        // stays signed in here.
        for (const one of listOf(me)) if (one !== me.credential) hub.endCredential(one)
        return noContent()
      },

      'DELETE /api/sessions/:id': (call, me) => {
        needPerson(me)
        const session = find(listOf(me), call.params.id)
        if (session === me.credential) {
          throw new HttpError(409, 'current_session', 'This is the session you are using. Sign out instead.')
        }
        hub.endCredential(session)
        return noContent()
      },

      'GET /api/device-tokens': (_call, me) =>
        Response.json({
          tokens: hub
            .credentialsOf(me)
            .filter((one) => one.kind === 'device')
            .map(({ id, name, createdAt, usedAt }) => ({ id, name, createdAt, usedAt })),
        }),

      'DELETE /api/device-tokens/:id': (call, me) => {
        // With only devices to search, a browser session's id gives a 404 here.
        const device = find(
          hub.credentialsOf(me).filter((one) => one.kind === 'device'),
          call.params.id,
        )
        // A phone may end its own token, never another one.
        if (device !== me.credential) needPerson(me)
        hub.endCredential(device)
        return noContent()
      },
    },
  } satisfies Area
}
