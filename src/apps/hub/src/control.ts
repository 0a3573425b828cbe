import { createHash, timingSafeEqual } from 'node:crypto'
import type { Area, Command } from './area'
import { bodyOf, type Call, HttpError, noContent, textOf } from './http'
import type { Credential, Hub } from './hub'
import { perWorld, type World } from './world'

/** Which requests and sockets a command means. In a path, "*" stands for one segment and "**" for any rest. */
export interface Match {
  method?: string
  path: string
}

/** What becomes of requests that match, while the rule stands. */
export interface Rule {
  match: Match
  /** How many requests it takes; all, when it does not say. */
  times?: number
  /** Whether the hub carries the request out. A refused or cut one is not, unless this says so. */
  carryOut?: boolean
  /** Holds the answer back until the rule is released. */
  hold?: boolean
  /** Answers this instead. */
  answer?: { status: number; body?: unknown }
  /** Breaks the connection off in place of an answer. */
  cut?: boolean
}

interface SeenRequest {
  at: number
  method: string
  path: string
  query: string
  headers: Record<string, string>
  body: string
  /** 0 until it was answered. */
  status: number
}

interface StandingRule extends Rule {
  id: string
  left: number
  released: Promise<void>
  release: () => void
}

/** Thrown in place of an answer: the connection just ends. */
export class Cut extends Error {}

const SEEN_LIMIT = 500
const BODY_SHOWN = 100_000

const stateOf = perWorld(() => ({
  rules: [] as StandingRule[],
  seen: [] as SeenRequest[],
  waiting: new Set<() => void>(),
}))

export function fits({ method, path }: Match, call: { method: string; path: string }): boolean {
  if (method && method.toUpperCase() !== call.method) return false
  const pattern = path
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/\*+/g, (stars) => (stars.length > 1 ? '.*' : '[^/]*'))
  return new RegExp(`^${pattern}$`).test(call.path)
}

/** Lets tests change what one account meets, and nothing for the others. Closed without a key. */
export class Control {
  constructor(
    private readonly hub: Hub,
    private readonly commands: Map<string, Command>,
  ) {}

  get isOpen(): boolean {
    return this.hub.controlKey !== ''
  }

  admits(call: Call): boolean {
    return this.isOpen && sameText(call.headers.get('authorization') ?? '', `Bearer ${this.hub.controlKey}`)
  }

  /** Lets a request of the world through its rules, and remembers it. */
  async pass(world: World, call: Call, handle: () => Promise<Response>): Promise<Response> {
    if (!this.isOpen) return handle()
    const state = stateOf(world)
    const seen: SeenRequest = {
      at: world.now(),
      method: call.method,
      path: call.url.pathname,
      query: call.url.search,
      headers: Object.fromEntries(call.headers),
      body: '',
      status: 0,
    }
    if (call.method !== 'GET') seen.body = new TextDecoder().decode((await call.bytes()).slice(0, BODY_SHOWN))
    state.seen.push(seen)
    if (state.seen.length > SEEN_LIMIT) state.seen.shift()
    for (const wake of state.waiting) wake()

    const rule = state.rules.find((one) => one.left > 0 && fits(one.match, seen))
    if (!rule) return this.note(seen, await handle())
    rule.left -= 1
    const replaced = rule.cut || rule.answer !== undefined
    const real = (rule.carryOut ?? !replaced) ? await handle() : null
    if (rule.hold) await Promise.race([rule.released, goneAway(call)])
    if (replaced) await real?.body?.cancel()
    if (rule.cut) throw new Cut()
    if (!rule.answer) return this.note(seen, real!)
    const { status, body } = rule.answer
    return this.note(
      seen,
      body === undefined ? new Response(null, { status }) : Response.json(body, { status }),
    )
  }

  private note(seen: SeenRequest, answer: Response): Response {
    seen.status = answer.status
    return answer
  }

  /** Runs a command; the body is { account, args }, with the list of arguments or the only one. */
  async answer(call: Call, command: string): Promise<Response> {
    if (!this.admits(call)) {
      throw new HttpError(404, 'not_found', 'There is nothing here.')
    }
    const { account, args } = await bodyOf(call)
    const world = this.hub.worldOf(textOf(account))
    const run = this.commands.get(command)
    if (!run) throw new HttpError(404, 'no_such_command', `The hub knows no command "${command}".`)
    const result = await run(world, ...([args ?? []].flat() as never[]))
    return result === undefined ? noContent() : Response.json(result)
  }
}

/** The commands that belong to no subject. */
export function steering(hub: Hub) {
  return {
    commands: {
      /** Signs an address of this world in, without the form. */
      admit: (
        world,
        { email, kind, workspace }: { email: string; kind: Credential['kind']; workspace?: string },
      ) => {
        const person = world.people.find((one) => one.email === email.trim().toLowerCase())
        if (!person) throw new HttpError(404, 'no_such_person', 'Nobody in this world has that address.')
        const spaceId = world.workspaces.find((one) => one.name === workspace)?.id ?? null
        const { secret } = hub.admit(kind, world, person, { spaceId })
        return { secret, cookieName: hub.cookieName, orgId: spaceId }
      },

      /** The account's person, then their teammates, who can sign in to the same world with their own addresses. */
      people: (world) => world.people,

      addRule: (world, rule: Rule) => {
        let release = () => {}
        const released = new Promise<void>((resolve) => {
          release = resolve
        })
        const id = hub.makeId('rule')
        const standing = { ...rule, id, left: rule.times ?? Number.POSITIVE_INFINITY, released, release }
        // The newest rule is tried first.
        stateOf(world).rules.unshift(standing)
        return { id }
      },

      /** Ends a rule; what it held back goes on. */
      endRule: (world, id: string) => {
        const state = stateOf(world)
        for (const rule of state.rules) if (rule.id === id) rule.release()
        state.rules = state.rules.filter((one) => one.id !== id)
      },

      /** What this account's apps have asked so far, oldest first. */
      requests: (world, match: Match) => stateOf(world).seen.filter((one) => fits(match, one)),

      /** Answers as soon as so many requests have come, held ones included. */
      waitForRequests: async (world, match: Match, count: number = 1, timeoutMs: number = 30_000) => {
        const { seen, waiting } = stateOf(world)
        const found = () => seen.filter((one) => fits(match, one))
        const late = Date.now() + timeoutMs
        while (found().length < count && Date.now() < late) {
          let wake = () => {}
          await new Promise<void>((resolve) => {
            wake = resolve
            waiting.add(wake)
            setTimeout(resolve, late - Date.now()).unref()
          })
          waiting.delete(wake)
        }
        if (found().length >= count) return found()
        throw new HttpError(408, 'timeout', `${found().length} of ${count} requests to ${match.path} came.`)
      },

      /** Drops open sockets, as a lost network does, or closes them with a code. Gives how many there were. */
      dropSockets: (world, path: string, { code, reason }: { code?: number; reason?: string } = {}) =>
        hub.closeSockets(
          (one) => one.world === world && fits({ path }, { method: 'GET', path: one.path }),
          code,
          reason,
        ),

      /** Moves this account's clock, so that codes, offers and sessions run out. */
      advance: (world, ms: number) => {
        world.ahead += ms
      },

      /** Runs a command of a runner's area; tests write `hub.on(machineId).command(…)`. */
      tellRunner: (world, machineId: string, command: string, args: unknown[]) => {
        const machine = world.machines.find((one) => one.id === machineId)
        const run = machine && hub.runnerOf(world, machine).commands.get(command)
        if (!run) throw new HttpError(404, 'no_such_command', `No machine ${machineId} knows "${command}".`)
        return run(...(args as never[]))
      },

      /** Starts the account afresh: new records, nobody signed in, no rules. */
      reset: async (world) => {
        const { rules } = stateOf(world)
        for (const rule of rules) rule.release()
        await hub.dropWorld(world)
      },
    },
  } satisfies Area
}

function goneAway({ signal }: Call): Promise<void> {
  return new Promise((resolve) => {
    if (signal.aborted) resolve()
    else signal.addEventListener('abort', () => resolve(), { once: true })
  })
}

function sameText(a: string, b: string): boolean {
  const digest = (text: string) => createHash('sha256').update(text).digest()
  return timingSafeEqual(digest(a), digest(b))
}
