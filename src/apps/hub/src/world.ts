import type { AgentCliState } from '@corvane/core/machines/nodes'

export interface Person {
  id: string
  email: string
  name: string
}

/** A workspace that people share. A person's own space has no record: its id is null wherever one is asked for. */
export interface Workspace {
  id: string
  name: string
  people: string[]
}

export interface Machine {
  id: string
  name: string
  os: string
  arch: string
  providers: Record<string, AgentCliState>
  createdAt: number
  lastSeen: number
  presence: 'online' | 'asleep' | 'offline'
  status: 'pending' | 'approved' | 'revoked'
  /** The machine has reported the network address that a wake packet needs. */
  wakeable: boolean
  privacy?: string
  roles: string[]
  expect: string
  ownerId: string
  spaceId: string | null
  /** Which computer this is: one computer may be paired into several spaces. */
  computer: string
  /** When it was on the air, oldest first; the last span is open while the machine is online. */
  spans: { from: number; to: number | null }[]
}

/** What the hub knows of one account, its people and its machines. Every account that signs in gets its own. */
export interface World {
  id: string
  people: [Person, ...Person[]]
  workspaces: Workspace[]
  machines: Machine[]
  /** How far this world's clock runs ahead of the real one. */
  ahead: number
  now(): number
}

interface WorldSource {
  now(): number
  makeId(prefix: string): string
  /** The computer that the hub runs on. */
  computer: { name: string; os: string; arch: string }
}

/** The address that the hub suggests to whoever tries the app. */
export const START_EMAIL = 'you@corvane.example'
export const THIS_COMPUTER = 'this'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const READY_CLAUDE: AgentCliState = {
  installed: true,
  authenticated: true,
  authMethod: 'subscription',
  version: '2.1.4',
  runtime: 'node',
  loginSupported: true,
  logoutSupported: true,
}
const IDLE_CODEX: AgentCliState = {
  installed: true,
  authenticated: false,
  version: '0.63.0',
  runtime: 'native',
  loginSupported: true,
  note: 'Sign in on the machine to use it.',
}

export function createWorld(email: string, source: WorldSource): World {
  const id = source.makeId('w')
  const now = source.now()
  const person = (name: string, address: string): Person => ({
    id: source.makeId('user'),
    email: address,
    name,
  })
  // Teammates have an address of their own in every world, so that they can sign in and join in.
  const mate = (name: string) => {
    const first = name.split(' ')[0]!.toLowerCase()
    return person(name, email === START_EMAIL ? `${first}@corvane.example` : `${first}.${id}@corvane.example`)
  }

  const owner = person(email === START_EMAIL ? 'Robin Vale' : nameFrom(email), email)
  const [mira, tomas, hana, daniel] = [
    mate('Mira Lindqvist'),
    mate('Tomas Rey'),
    mate('Hana Ikeda'),
    mate('Daniel Osei'),
  ]
  const workspace = (name: string, people: Person[]): Workspace => ({
    id: source.makeId('org'),
    name,
    people: people.map((one) => one.id),
  })
  const studio = workspace('Northlight Studio', [owner, mira, tomas, hana])
  const garden = workspace('Harbour Garden', [owner, daniel])

  const machine = (name: string, fields: Partial<Machine>): Machine => ({
    id: source.makeId('node'),
    name,
    os: 'linux',
    arch: 'x64',
    providers: {},
    createdAt: now - 40 * DAY,
    lastSeen: now,
    presence: 'offline',
    status: 'approved',
    wakeable: false,
    roles: [],
    expect: 'sometimes',
    ownerId: owner.id,
    spaceId: null,
    computer: name,
    spans: [],
    ...fields,
  })
  // This computer is in every space, since the app offers no way back from a workspace to the person's own.
  const thisComputer = (spaceId: string | null) =>
    machine(source.computer.name, {
      spaceId,
      os: source.computer.os,
      arch: source.computer.arch,
      computer: THIS_COMPUTER,
      presence: 'online',
      expect: 'always',
      spans: [
        { from: now - 31 * HOUR, to: now - 24 * HOUR },
        { from: now - 2 * HOUR, to: null },
      ],
    })

  const world: World = {
    id,
    people: [owner, mira, tomas, hana, daniel],
    workspaces: [studio, garden],
    ahead: 0,
    now: () => source.now() + world.ahead,
    machines: [
      thisComputer(null),
      machine('atelier-mini', {
        os: 'darwin',
        arch: 'arm64',
        presence: 'asleep',
        wakeable: true,
        lastSeen: now - 3 * HOUR,
        providers: { claude: READY_CLAUDE, codex: IDLE_CODEX },
        spans: [{ from: now - 11 * HOUR, to: now - 3 * HOUR }],
      }),
      machine('kitchen-nuc', {
        presence: 'online',
        status: 'pending',
        createdAt: now - 4 * MINUTE,
        spans: [{ from: now - 4 * MINUTE, to: null }],
      }),
      machine('old-thinkpad', {
        status: 'revoked',
        createdAt: now - 400 * DAY,
        lastSeen: now - 23 * DAY,
        spans: [{ from: now - 24 * DAY, to: now - 23 * DAY }],
      }),
      thisComputer(studio.id),
      machine('render-01', {
        spaceId: studio.id,
        privacy: 'work',
        roles: ['builds', 'ci'],
        ownerId: mira.id,
        expect: 'always',
        lastSeen: now - 50 * MINUTE,
        providers: { claude: READY_CLAUDE },
        spans: [{ from: now - 6 * DAY, to: now - 50 * MINUTE }],
      }),
      thisComputer(garden.id),
      machine('greenhouse-pi', {
        arch: 'arm64',
        spaceId: garden.id,
        lastSeen: now - 2 * DAY,
        spans: [{ from: now - 3 * DAY, to: now - 2 * DAY }],
      }),
    ],
  }
  return world
}

/** "ada.berg-17@…" is Ada Berg. */
function nameFrom(email: string): string {
  const words = email
    .split('@')[0]!
    .split(/[^\p{L}]+/u)
    .filter(Boolean)
  return words.map((word) => word[0]!.toUpperCase() + word.slice(1)).join(' ') || email
}

/** Records that one area keeps for each world. `make` gives those it starts with, when they are first asked for. */
export function perWorld<T>(make: (world: World) => T): (world: World) => T {
  const kept = new WeakMap<World, T>()
  return (world) => {
    const known = kept.get(world)
    if (known !== undefined) return known
    const made = make(world)
    kept.set(world, made)
    return made
  }
}

/** A person in their world. */
export interface Owner {
  world: World
  person: Person
}

/** The person whom an account is named after; tests speak of them when they name nobody. */
export const ownerOf = (world: World): Owner => ({ world, person: world.people[0] })

/** The space that a machine stands in, as one name: the workspace's, or the owner's for a personal space. */
export const homeOf = ({ spaceId, ownerId }: Pick<Machine, 'spaceId' | 'ownerId'>) => spaceId ?? ownerId

/** Like `perWorld`, for what belongs to one person: their teammates neither see nor change it. */
export function perPerson<T>(make: (owner: Owner) => T): (owner: Owner) => T {
  const recordsOf = perWorld(() => new Map<Person, T>())
  return ({ world, person }) => {
    const records = recordsOf(world)
    if (!records.has(person)) records.set(person, make({ world, person }))
    return records.get(person)!
  }
}
