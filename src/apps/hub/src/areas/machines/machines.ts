/*
 * Lists a person's machines and lets them be approved, revoked, woken, forgotten and configured.
 * Routes find the machine through `findMachine`, while the commands reach into the whole world.
 * Changes of presence and of status go through `setPresence` and `setStatus`, because each must
 * also close sockets or start the waiting queue, and then tell the watching apps. The spans that
 * `setPresence` opens and closes are what the presence route adds up.
 */
import type { NodeListing, NodePresence, NodeSettings, NodeWake } from '@corvane/core/machines/nodes'
import type { Area } from '../../area'
import {
  describeMachine,
  findMachine,
  machinesFor,
  needApproved,
  neighbourOf,
  spaceOf,
  tellWatchers,
  WATCH_PATH,
} from '../../fleet'
import { bodyOf, HttpError, noContent } from '../../http'
import type { Hub, Me } from '../../hub'
import { type Machine, perWorld, type World } from '../../world'
import { runQueue } from '../tasks'

const HOUR_MS = 60 * 60_000
const DAY_MS = 24 * HOUR_MS

const settingsBook = perWorld(() => new Map<string, NodeSettings>())

/** The machines of an account, as the person sees and steers them. */
export function machines(hub: Hub) {
  // Keeps one rule: a machine has an open span, with `to` null, just while it is online. Going
  // online adds one, and leaving that state closes the last.
  const setPresence = (world: World, machine: Machine, presence: Machine['presence']) => {
    // Setting the same presence again must do nothing, or a second open span would count the same
    // time twice.
    if (machine.presence === presence) return
    const now = world.now()
    // A change between two states that are both not online skips this block, so `lastSeen` stays
    // at the moment when the machine was last there.
    if (machine.presence === 'online') {
      machine.lastSeen = now
      const last = machine.spans.at(-1)
      if (last) last.to = now
      hub.closeSockets((one) => one.machineId === machine.id, 1012, 'the machine went off the air')
    }
    // Set before the queue is started and the watchers are told, so both meet the machine in its
    // new state.
    machine.presence = presence
    if (presence === 'online') {
      machine.spans.push({ from: now, to: null })
      // Not awaited: the caller gets its answer while the queued work is still running.
      void runQueue(hub, world, machine)
    }
    tellWatchers(hub, world, machine, `device.${presence}`)
  }

  // Unlike `setPresence`, this does not stop at an unchanged value: approving twice starts the
  // queue and sends the event twice. Any status but `approved` cuts the machine's open sockets.
  const setStatus = (world: World, machine: Machine, status: Machine['status']) => {
    machine.status = status
    if (status !== 'approved') hub.closeSockets((one) => one.machineId === machine.id, 1008, 'access revoked')
    else void runQueue(hub, world, machine)
    tellWatchers(hub, world, machine, `device.${status}`)
  }

  /** A machine tells which agent tools it has the first time that somebody looks while it is there. */
  const asked = new WeakSet<Machine>()
  // A machine is marked as asked only after a readable answer. If the request fails or times out
  // after ten seconds, the next listing tries again. The set is weak, so it does not hold on to
  // machines that were forgotten.
  const askForTools = async (world: World, machine: Machine) => {
    if (asked.has(machine) || machine.presence !== 'online' || machine.status !== 'approved') return
    const answer = await hub.runnerOf(world, machine).handle({
      method: 'GET',
      path: '/healthz',
      headers: new Headers(),
      body: new Uint8Array(),
      signal: AbortSignal.timeout(10_000),
    })
    const { agents } = (await answer.json()) as { agents?: Machine['providers'] }
    if (agents) machine.providers = agents
    asked.add(machine)
  }

  const settingsOf = ({ world, person, spaceId }: Me): NodeSettings => {
    const settings = settingsBook(world)
    // Settings belong to a person within a space. Outside a workspace the id is null, which gives
    // a key such as `p1 null`.
    const key = `${person.id} ${spaceId}`
    const known = settings.get(key) ?? { presenceHistory: true, preferredNodeId: '' }
    // The defaults are stored at the first reading, so the object handed out is the one in the
    // book and the PUT route can change it directly.
    settings.set(key, known)
    return known
  }

  return {
    routes: {
      'GET /api/nodes': async (_call, me) => {
        const { world, person, spaceId } = me
        const here = machinesFor(me)
        // Comes before the machines are described, so freshly learned tools are in this same
        // answer. `allSettled` keeps one silent machine from failing the whole list.
        await Promise.allSettled(here.map((machine) => askForTools(world, machine)))
        // Null stands for the space outside the workspaces. The current space is left out, just
        // the person's own machines are counted, and spaces with none are dropped below.
        const elsewhere = [null, ...world.workspaces.map((one) => one.id)]
          .filter((id) => id !== spaceId)
          .map((id) => ({
            ...spaceOf(world, id),
            devices: world.machines.filter((one) => one.spaceId === id && one.ownerId === person.id).length,
          }))
        return Response.json({
          devices: here.map((one) => describeMachine(world, one)),
          workspace: spaceOf(world, spaceId),
          elsewhere: elsewhere.filter((one) => one.devices > 0),
        } satisfies NodeListing)
      },

      'GET /api/nodes/settings': (_call, me) => Response.json(settingsOf(me)),

      'PUT /api/nodes/settings': async (call, me) => {
        const { presenceHistory, preferredNodeId } = await bodyOf(call)
        const settings = settingsOf(me)
        // Each field is optional and is changed on its own. An empty string passes the check and
        // clears the preference. An unknown id throws before either field is touched, so a refused
        // request changes nothing.
        if (typeof preferredNodeId === 'string') {
          const isKnown = machinesFor(me).some(({ id }) => id === preferredNodeId)
          if (preferredNodeId && !isKnown) {
            throw new HttpError(400, 'unknown_device', 'No such machine in this space.')
          }
          settings.preferredNodeId = preferredNodeId
        }
        if (typeof presenceHistory === 'boolean') settings.presenceHistory = presenceHistory
        return Response.json(settings)
      },

      'PATCH /api/nodes/:id': async (call, me) => {
        const machine = findMachine(me, call.params.id)
        const { expect } = await bodyOf(call)
        if (expect !== 'always' && expect !== 'sometimes') {
          throw new HttpError(400, 'bad_expect', 'Expect a machine "always" or "sometimes".')
        }
        machine.expect = expect
        tellWatchers(hub, me.world, machine, 'device.changed')
        return Response.json(describeMachine(me.world, machine))
      },

      'DELETE /api/nodes/:id': (call, me) => {
        const machine = findMachine(me, call.params.id)
        hub.closeSockets((one) => one.machineId === machine.id, 1008, 'access revoked')
        // Compares the object itself and puts a new array in place, so a wake timer that is still
        // running no longer finds the machine in `world.machines`.
        me.world.machines = me.world.machines.filter((one) => one !== machine)
        tellWatchers(hub, me.world, machine, 'device.forgotten')
        return noContent()
      },

      'POST /api/nodes/:id/approve': (call, me) => {
        const machine = findMachine(me, call.params.id)
        setStatus(me.world, machine, 'approved')
        return Response.json({ id: machine.id, status: machine.status })
      },

      'POST /api/nodes/:id/revoke': (call, me) => {
        const machine = findMachine(me, call.params.id)
        setStatus(me.world, machine, 'revoked')
        return Response.json({ id: machine.id, status: machine.status })
      },

      'POST /api/nodes/:id/wake': (call, me) => {
        const { world } = me
        const machine = findMachine(me, call.params.id)
        // The order of the checks decides the answer: approval first, then already online, then a
        // missing network address, and last the lack of an awake neighbour.
        needApproved(machine)
        if (machine.presence === 'online')
          return Response.json({ status: 'already_online' } satisfies NodeWake)
        if (!machine.wakeable) {
          throw new HttpError(409, 'wake_no_mac', 'This machine has not reported its network address yet.')
        }
        const neighbour = neighbourOf(world, machine)
        if (!neighbour) {
          throw new HttpError(409, 'wake_no_peer', 'No awake machine on the same network can wake this one.')
        }
        // The machine may be forgotten during the wait, hence the second look. If it came online
        // by other means, `setPresence` does nothing. `unref` lets the process end without waiting
        // for this timer.
        setTimeout(() => {
          if (world.machines.includes(machine)) setPresence(world, machine, 'online')
        }, hub.wakeMs).unref()
        return Response.json({ status: 'magic_packet_sent', via: neighbour.name } satisfies NodeWake)
      },

      'GET /api/nodes/:id/presence': (call, me) => {
        const machine = findMachine(me, call.params.id)
        const recording = settingsOf(me).presenceHistory
        const now = me.world.now()
        const online = machine.presence === 'online'
        // An open span is counted up to now. With recording off the answer has no spans and both
        // sums are 0, but the stored spans stay and show again once it is on.
        const spans = recording ? machine.spans.map(({ from, to }) => ({ from, to: to ?? now })) : []
        // Adds up the part of each span that lies in the last `ms`. With now at hour 100 and a
        // day's window, which starts at hour 76, a span from 70 to 80 counts 4 hours; one from 50
        // to 60 would give -16, which `Math.max` raises to 0.
        const within = (ms: number) =>
          spans.reduce((sum, { from, to }) => sum + Math.max(0, to - Math.max(from, now - ms)), 0)
        // `since` is the start of the current span while online, and otherwise when the machine
        // was last there. It is read from the machine, so it is filled in with recording off too.
        return Response.json({
          online,
          since: (online ? machine.spans.at(-1)?.from : machine.lastSeen) ?? null,
          onlineDayMs: within(DAY_MS),
          onlineWeekMs: within(7 * DAY_MS),
          spans,
          recording,
        } satisfies NodePresence)
      },
    },

    sockets: { [`GET ${WATCH_PATH}`]: () => ({}) },

    commands: {
      // Lists the machines of the whole world, whoever owns them and in whatever space they are.
      machines: (world) => world.machines.map((one) => describeMachine(world, one)),

      /** Moves a machine's record, and lets the watching apps know. */
      patchMachine: (world, id: string, fields: Partial<Machine>) => {
        const machine = world.machines.find((one) => one.id === id)
        if (!machine) throw new HttpError(404, 'device_not_found', 'No such machine in this world.')
        // These two are held back from the plain assignment, as writing them directly would skip
        // the spans, the sockets, the queue and their events.
        const { presence, status, ...others } = fields
        Object.assign(machine, others)
        if (Object.keys(others).length) tellWatchers(hub, world, machine, 'device.changed')
        // Status goes before presence, so a machine that is approved and brought online in one
        // patch is already approved when `setPresence` starts its queue.
        if (status) setStatus(world, machine, status)
        if (presence) setPresence(world, machine, presence)
        return describeMachine(world, machine)
      },
    },
  } satisfies Area
}
