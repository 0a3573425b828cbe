import { randomUUID } from 'node:crypto'
import type { Area } from '../../area'
import { findMachine, needApproved } from '../../fleet'
import { bodyOf, type Call, HttpError, noContent, textOf } from '../../http'
import type { Hub, Me } from '../../hub'
import { page } from '../../page'
import { perWorld, type World } from '../../world'

const HOUR_MS = 60 * 60_000
const TTL_HOURS_MAX = 168

interface Share {
  ownerId: string
  secret: string
  events: { at: number; actor: 'owner' | 'guest'; action: string; detail?: string }[]
  /** What the owner is told of it. */
  told: {
    id: string
    deviceId: string
    workspaceId: string
    sid: string
    cmd: string
    role: 'watch' | 'drive'
    guestLabel?: string
    guest?: { name: string }
    state: 'pending' | 'active' | 'revoked' | 'expired'
    driveState: 'none' | 'requested' | 'active'
    connections: { access: 'watch' | 'drive' }[]
    expiresAt: number
  }
}

const kept = perWorld(() => [] as Share[])

const isOpen = ({ told }: Share) => told.state === 'pending' || told.state === 'active'

function end({ told }: Share, state: 'revoked' | 'expired'): void {
  Object.assign(told, { state, driveState: 'none', connections: [] })
}

function sharesOf(world: World): Share[] {
  for (const share of kept(world))
    if (isOpen(share) && share.told.expiresAt <= world.now()) end(share, 'expired')
  return kept(world)
}

function note(world: World, share: Share, actor: 'owner' | 'guest', action: string, detail?: string): void {
  share.events.push({ at: world.now(), actor, action, detail })
}

function findShare({ params }: Call, { world, person }: Me): Share {
  const share = sharesOf(world).find((one) => one.told.id === params.id && one.ownerId === person.id)
  if (!share) throw new HttpError(404, 'share_not_found', 'No such share.')
  return share
}

function findOpenShare(call: Call, me: Me): Share {
  const share = findShare(call, me)
  if (!isOpen(share)) throw new HttpError(410, 'share_ended', 'This link has ended.')
  return share
}

function expiryOf(world: World, ttlHours: unknown): number {
  if (typeof ttlHours !== 'number' || ttlHours <= 0 || ttlHours > TTL_HOURS_MAX) {
    throw new HttpError(400, 'bad_ttl', `A link lives for up to ${TTL_HOURS_MAX} hours.`)
  }
  return world.now() + ttlHours * HOUR_MS
}

/** A pretended guest connects, and asks to drive where the link allows it. */
function admitGuest(world: World, share: Share): void {
  const { told } = share
  if (told.state === 'pending') {
    Object.assign(told, {
      state: 'active',
      guest: { name: 'Pretended guest' },
      connections: [{ access: 'watch' }],
    })
    note(world, share, 'guest', 'opened the link', 'pretended by the local hub')
  }
  if (told.role === 'drive' && told.driveState === 'none') {
    told.driveState = 'requested'
    note(world, share, 'guest', 'asked to drive')
  }
}

const PRETENCE = '<p>A guest link of the local hub opens no real shell: the guest is pretended.</p>'
const DECISIONS = new Map([
  ['approve', 'let the guest drive'],
  ['deny', 'did not let the guest drive'],
  ['revoke', 'took control back'],
])

/** Guests' links to live shells. */
export function shares(hub: Hub) {
  const worldOfSecret = new Map<string, World>()
  const guestPage = (secret: string | undefined, then: (world: World, share: Share) => string) => {
    const world = worldOfSecret.get(secret ?? '')
    const share = world && sharesOf(world).find((one) => one.secret === secret && isOpen(one))
    if (!world || !share) return page('This link has ended', PRETENCE, { status: 404 })
    return page('A shared shell', PRETENCE + then(world, share))
  }

  return {
    open: {
      'GET /guest/:secret': (call) =>
        guestPage(call.params.secret, () => '<form method="post"><button>Play the guest</button></form>'),

      'POST /guest/:secret': (call) =>
        guestPage(call.params.secret, (world, share) => {
          admitGuest(world, share)
          return '<p>The guest now shows in the app, above the live shells.</p>'
        }),
    },

    routes: {
      'GET /api/session-shares': (_call, { world, person }) =>
        Response.json({
          shares: sharesOf(world).flatMap((one) => (one.ownerId === person.id ? one.told : [])),
        }),

      'POST /api/session-shares': async (call, me) => {
        const { deviceId, workspaceId, sid, cmd, role, guestLabel, ttlHours } = await bodyOf(call)
        const machine = findMachine(me, textOf(deviceId))
        needApproved(machine)
        if (!textOf(sid) || (role !== 'watch' && role !== 'drive')) {
          throw new HttpError(400, 'bad_share', 'A share needs a shell, and the role "watch" or "drive".')
        }
        const told: Share['told'] = {
          id: hub.makeId('share'),
          deviceId: machine.id,
          workspaceId: textOf(workspaceId),
          sid: textOf(sid),
          cmd: textOf(cmd) || 'shell',
          role,
          guestLabel: textOf(guestLabel) || undefined,
          state: 'pending',
          driveState: 'none',
          connections: [],
          expiresAt: expiryOf(me.world, ttlHours),
        }
        const share: Share = { ownerId: me.person.id, secret: randomUUID(), events: [], told }
        kept(me.world).push(share)
        worldOfSecret.set(share.secret, me.world)
        note(me.world, share, 'owner', 'created the link', role)
        // For somebody else, so never under the private name that this caller may use.
        return Response.json({ ...told, url: `${hub.origin}/guest/${share.secret}` })
      },

      'GET /api/session-shares/:id/audit': (call, me) =>
        Response.json({ events: findShare(call, me).events }),

      'POST /api/session-shares/:id/renew': async (call, me) => {
        const { ttlHours } = await bodyOf(call)
        const share = findOpenShare(call, me)
        share.told.expiresAt = expiryOf(me.world, ttlHours)
        note(me.world, share, 'owner', 'renewed the link', `${ttlHours} h`)
        return Response.json(share.told)
      },

      'POST /api/session-shares/:id/drive': async (call, me) => {
        const decision = textOf((await bodyOf(call)).decision)
        const share = findOpenShare(call, me)
        const { told } = share
        const action = DECISIONS.get(decision)
        if (!action) throw new HttpError(400, 'bad_decision', 'Decide "approve", "deny" or "revoke".')
        const drives = decision === 'approve'
        if (drives && told.driveState !== 'requested') {
          throw new HttpError(409, 'not_requested', 'The guest has not asked to drive.')
        }
        told.driveState = drives ? 'active' : 'none'
        for (const connection of told.connections) connection.access = drives ? 'drive' : 'watch'
        note(me.world, share, 'owner', action)
        return Response.json(told)
      },

      'DELETE /api/session-shares/:id': (call, me) => {
        const share = findShare(call, me)
        end(share, 'revoked')
        note(me.world, share, 'owner', 'revoked the link')
        return noContent()
      },
    },
  } satisfies Area
}
