import { randomBytes } from 'node:crypto'
import { arch, hostname, platform } from 'node:os'
import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import type { WebSocket } from 'ws'
import { WORLD_COOKIE } from './controlNames'
import { type Call, cookieOf, HttpError, originOf } from './http'
import type { Runner } from './runner/runner'
import { createWorld, homeOf, type Machine, type Person, START_EMAIL, type World } from './world'

/**
 * Something that is signed in. A session is a browser with a cookie, a device a paired phone, an api token
 * what an administrator typed; the last two are Bearer tokens.
 */
export interface Credential {
  id: string
  secret: string
  kind: 'session' | 'device' | 'api'
  world: World
  person: Person
  /** The space it looks at; null is the person's own. */
  spaceId: string | null
  name: string
  createdAt: number
  usedAt: number
  expiresAt: number
  address: string
  userAgent: string
}

/** Who asks, and which space they look at. */
export interface Me {
  world: World
  person: Person
  credential: Credential
  spaceId: string | null
}

export interface OpenSocket {
  world: World
  path: string
  credential: Credential
  /** The machine at the other end of a relayed socket. */
  machineId: string | null
  socket: WebSocket
}

export interface HubOptions {
  now?: () => number
  random?: (bytes: number) => Uint8Array
  startRunner: (machine: Machine) => Runner
  /** How long a machine takes to wake up. */
  wakeMs?: number
  /** Lets whoever knows it steer the hub, as tests do. */
  controlKey?: string
  /** Where sign-in codes and other news for the person at this computer go. */
  print?: (line: string) => void
  /** A further host name, under ".localhost": its cookies go to no other server on this computer. */
  privateName?: string
}

const SESSION_LIFE_MS = 30 * 24 * 60 * 60_000
const TOKEN_PREFIX = { session: '', device: DEVICE_TOKEN_PREFIX, api: 'crvapi_' }

/** Everything that the areas share: the worlds, who is signed in, the open sockets and the machines' runners. */
export class Hub {
  readonly sockets = new Set<OpenSocket>()
  readonly wakeMs: number
  /** Empty when no test steers the hub. */
  readonly controlKey: string
  readonly print: (line: string) => void
  readonly now: () => number
  readonly privateName: string
  /** The address on 127.0.0.1, for phones and programs. Known once the hub listens. */
  origin = ''
  computer = { name: hostname(), os: platform() as string, arch: arch() as string }

  private readonly credentials = new Map<string, Credential>()
  private readonly worldsByEmail = new Map<string, World>()
  private readonly runners = new Map<World, Map<string, Runner>>()
  private readonly random: (bytes: number) => Uint8Array
  private readonly startRunner: (machine: Machine) => Runner

  constructor(options: HubOptions) {
    this.now = options.now ?? Date.now
    this.random = options.random ?? randomBytes
    this.startRunner = options.startRunner
    this.wakeMs = options.wakeMs ?? 1500
    this.controlKey = options.controlKey ?? ''
    this.print = options.print ?? (() => {})
    this.privateName = options.privateName ?? ''
    this.worldOf(START_EMAIL)
  }

  /** Whether a caller uses the private name, which only the person at this computer knows. */
  isPrivate(call: Call): boolean {
    return this.privateName !== '' && new URL(originOf(call)).hostname === this.privateName
  }

  /** Text that nobody can guess, in letters that are safe in addresses. */
  makeSecret(bytes = 32): string {
    return Buffer.from(this.random(bytes)).toString('base64url')
  }

  makeId(prefix: string): string {
    return `${prefix}_${Buffer.from(this.random(8)).toString('hex')}`
  }

  /** A short code of these signs, none likelier than another. */
  makeCode(length: number, signs: string): string {
    const fair = 256 - (256 % signs.length)
    let code = ''
    while (code.length < length) {
      for (const byte of this.random(length)) {
        if (byte < fair && code.length < length) code += signs[byte % signs.length]
      }
    }
    return code
  }

  /** The world in which this address is a person; an unknown address gets a fresh one. */
  worldOf(email: string): World {
    const key = email.trim().toLowerCase()
    const known = this.worldsByEmail.get(key)
    if (known) return known
    const world = createWorld(key, {
      now: this.now,
      makeId: (prefix) => this.makeId(prefix),
      computer: this.computer,
    })
    for (const person of world.people) this.worldsByEmail.set(person.email, world)
    return world
  }

  get worlds(): World[] {
    return [...new Set(this.worldsByEmail.values())]
  }

  knownWorld(email: string): World | null {
    return this.worldsByEmail.get(email.trim().toLowerCase()) ?? null
  }

  /** The world that a request counts for, also while nobody is signed in. */
  worldOfCall(call: Call): World {
    const credential = this.findCredential(call, true)
    if (credential) return credential.world
    const account = this.controlKey ? cookieOf(call.headers, WORLD_COOKIE) : ''
    return this.knownWorld(account) ?? this.worldOf(START_EMAIL)
  }

  personOf(email: string): { world: World; person: Person } {
    const world = this.worldOf(email)
    const key = email.trim().toLowerCase()
    return { world, person: world.people.find((one) => one.email === key)! }
  }

  /** Ends everything of a world; its people start afresh when they next come by. */
  async dropWorld(world: World): Promise<void> {
    for (const one of this.credentials.values()) if (one.world === world) this.endCredential(one)
    this.closeSockets((one) => one.world === world, 1001, 'reset')
    for (const person of world.people) this.worldsByEmail.delete(person.email)
    const runners = [...(this.runners.get(world)?.values() ?? [])]
    this.runners.delete(world)
    await Promise.all(runners.map((runner) => runner.close()))
  }

  admit(
    kind: Credential['kind'],
    world: World,
    person: Person,
    details: { name?: string; spaceId?: string | null; address?: string; userAgent?: string } = {},
  ): Credential {
    const now = world.now()
    const credential: Credential = {
      id: this.makeId(kind),
      secret: TOKEN_PREFIX[kind] + this.makeSecret(),
      kind,
      world,
      person,
      spaceId: details.spaceId ?? null,
      name: details.name ?? '',
      createdAt: now,
      usedAt: now,
      expiresAt: now + SESSION_LIFE_MS,
      address: details.address ?? '',
      userAgent: details.userAgent ?? '',
    }
    this.credentials.set(credential.secret, credential)
    return credential
  }

  endCredential(credential: Credential): void {
    this.credentials.delete(credential.secret)
    this.closeSockets((one) => one.credential === credential, 4401, 'signed out')
  }

  credentialsOf(me: Me): Credential[] {
    return [...this.credentials.values()].filter(
      (one) => one.person === me.person && one.expiresAt > me.world.now(),
    )
  }

  /** Named after the port too, since browsers share the cookies of one host among its ports. */
  get cookieName(): string {
    return `corvane_session_${new URL(this.origin).port}`
  }

  /** The cookie with a paired phone's token, for sockets that can name none. A live session counts first. */
  get phoneCookieName(): string {
    return `corvane_phone_${new URL(this.origin).port}`
  }

  /** A token that was sent decides alone: a dead one is refused even beside a live cookie. */
  findCredential(call: Call, ofSocket = false): Credential | null {
    const header = call.headers.get('authorization') ?? ''
    const bearer = /^Bearer\s+(\S+)$/i.exec(header)?.[1] ?? ''
    const hasSession = this.credentials.has(cookieOf(call.headers, this.cookieName))
    const carried = hasSession ? '' : cookieOf(call.headers, this.phoneCookieName)
    const asked = ofSocket ? call.url.searchParams.get('token') || carried : ''
    const token = header ? bearer : asked
    const credential = this.credentials.get(token || cookieOf(call.headers, this.cookieName))
    if (!credential || (header && !bearer)) return null
    if ((credential.kind === 'session') !== !token) return null
    return credential.expiresAt > credential.world.now() ? credential : null
  }

  /** Who asks; refuses those who are not signed in and spaces they do not belong to. */
  identify(call: Call, ofSocket = false): Me {
    const credential = this.findCredential(call, ofSocket)
    if (!credential) throw new HttpError(401, 'unauthorized', 'Sign in first.')
    const { world, person } = credential
    credential.usedAt = world.now()
    credential.userAgent = call.headers.get('user-agent') ?? credential.userAgent
    const spaceId = call.headers.get('x-qv-org') || credential.spaceId
    if (spaceId && !belongsTo(world, person, spaceId)) {
      throw new HttpError(403, 'not_a_member', 'You are not in that workspace.')
    }
    return { world, person, credential, spaceId }
  }

  track(entry: OpenSocket): void {
    this.sockets.add(entry)
    entry.socket.on('close', () => this.sockets.delete(entry))
  }

  /** Closes the sockets that `which` picks; without a code they break off as when a network goes. */
  closeSockets(which: (socket: OpenSocket) => boolean, code?: number, reason?: string): number {
    const found = [...this.sockets].filter(which)
    for (const { socket } of found) {
      if (code === undefined) socket.terminate()
      else socket.close(code, reason)
    }
    return found.length
  }

  /**
   * The programs of a machine. This computer plays every machine that is on the air. One that is in several spaces has
   * programs of its own in each, so that nobody finds there what was opened in another's personal space.
   */
  runnerOf(world: World, machine: Machine): Runner {
    const runners = this.runners.get(world) ?? new Map<string, Runner>()
    this.runners.set(world, runners)
    const key = `${homeOf(machine)} ${machine.computer}`
    const runner = runners.get(key) ?? this.startRunner(machine)
    runners.set(key, runner)
    return runner
  }

  async close(): Promise<void> {
    this.closeSockets(() => true, 1001, 'the hub stops')
    const runners = [...this.runners.values()].flatMap((some) => [...some.values()])
    this.runners.clear()
    await Promise.all(runners.map((runner) => runner.close()))
  }
}

export function belongsTo(world: World, person: Person, spaceId: string): boolean {
  return world.workspaces.some((one) => one.id === spaceId && one.people.includes(person.id))
}
