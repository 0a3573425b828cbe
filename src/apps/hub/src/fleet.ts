import type { NodeRecord } from '@corvane/core/machines/nodes'
import { HttpError } from './http'
import { belongsTo, type Hub, type Me } from './hub'
import { homeOf, type Machine, type World } from './world'

/** The sockets at this path are told of every change to a machine that their person can see. */
export const WATCH_PATH = '/api/nodes/watch'

/** A machine of the space that the person looks at. An API token reaches those of every space of its owner. */
export function findMachine(me: Me, id: string | undefined): Machine {
  const machine = me.world.machines.find((one) => one.id === id)
  const spaceId = machine?.spaceId ?? null
  const isOwn = spaceId === null ? machine?.ownerId === me.person.id : belongsTo(me.world, me.person, spaceId)
  if (!machine || !isOwn || (spaceId !== me.spaceId && me.credential.kind !== 'api')) {
    throw new HttpError(404, 'device_not_found', 'No such machine in this space.')
  }
  return machine
}

/** The machines of the space that the person looks at. */
export function machinesFor({ world, person, spaceId }: Pick<Me, 'world' | 'person' | 'spaceId'>): Machine[] {
  const home = homeOf({ spaceId, ownerId: person.id })
  return world.machines.filter((one) => homeOf(one) === home)
}

/** Refuses a machine that the person has not let in, or no longer lets in. */
export function needApproved(machine: Machine): void {
  if (machine.status === 'pending') {
    throw new HttpError(403, 'device_pending', 'This machine is waiting for your approval.')
  }
  if (machine.status === 'revoked') {
    throw new HttpError(403, 'device_revoked', 'Access to this machine was revoked.')
  }
}

export function tellWatchers(hub: Hub, world: World, machine: Machine, kind: string): void {
  const event = JSON.stringify({ type: 'event', kind, deviceId: machine.id, at: world.now() })
  for (const { socket, path, credential } of hub.sockets) {
    if (path !== WATCH_PATH || credential.world !== world) continue
    const mine = machine.ownerId === credential.person.id
    if (mine || (machine.spaceId && belongsTo(world, credential.person, machine.spaceId))) socket.send(event)
  }
}

/** The machine next to this one that could wake it. */
export function neighbourOf(world: World, machine: Machine): Machine | undefined {
  return world.machines.find(
    (one) => one.presence === 'online' && one.status === 'approved' && homeOf(one) === homeOf(machine),
  )
}

export function spaceOf(world: World, id: string | null) {
  return { id, name: world.workspaces.find((one) => one.id === id)?.name ?? null }
}

/** The machine as the app reads it. */
export function describeMachine(world: World, machine: Machine): NodeRecord {
  return {
    id: machine.id,
    name: machine.name,
    os: machine.os,
    arch: machine.arch,
    providers: machine.providers,
    createdAt: machine.createdAt,
    lastSeen: machine.presence === 'online' ? world.now() : machine.lastSeen,
    online: machine.presence === 'online',
    state: machine.presence,
    status: machine.status,
    canWake: machine.wakeable && neighbourOf(world, machine) !== undefined,
    privacy: machine.privacy,
    space: spaceOf(world, machine.spaceId),
    roles: machine.roles,
    expect: machine.expect,
  }
}
