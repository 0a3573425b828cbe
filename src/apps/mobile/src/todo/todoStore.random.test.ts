// Two people share a phone on a bad network. The hub's own board answers; a seed decides when, and what gets lost.
import type { BoardCard } from '@corvane/core/board/cards'
import type { Transport } from '@corvane/core/bridge'
import { captureOwner } from '../session/captureOwner'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { addTodo, archiveTodo, configureTodo, syncOwnTodo, updateTodo, useTodo } from './todoStore'

// Not imported: the hub is written against Node's types, which clash with those of the app.
const { board } = jest.requireActual('../../../hub/src/areas/board')
const { HttpError } = jest.requireActual('../../../hub/src/http')
const { makeRouter } = jest.requireActual('../../../hub/src/routes')
const { createWorld } = jest.requireActual('../../../hub/src/world')

const PEOPLE = ['anna@example.com', 'boris@example.com']
const STEPS = 150

/**
 * A seed gives the same numbers each time, so a failing run can be repeated. Seed 1 starts at
 * 7919; the first step makes 382258049, and `below(10)` gives 9. The products stay small enough
 * for exact numbers. Picking from an empty list gives undefined.
 */
function chance(seed: number) {
  let state = seed * 7919
  const below = (count: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % count
  }
  return { below, of: <T>(some: readonly T[]) => some[below(some.length)] }
}

/**
 * Lets the promise callbacks that are ready run until they wait for something new.
 */
const breathe = () => new Promise((resolve) => setImmediate(resolve))

/**
 * Answers requests in this process with the hub's own routes. The token after "Bearer " is an
 * email, and its place in `emails` picks the person. An `HttpError` becomes a response, as a
 * client would see it; any other failure is thrown.
 */
function hubOf(emails: string[]): Transport {
  let made = 0
  const computer = { name: 'test', os: 'linux', arch: 'x64' }
  const world = createWorld('hub@example.com', {
    now: Date.now,
    makeId: (prefix: string) => prefix + made++,
    computer,
  })
  const route = makeRouter([['board', board().routes]])
  return async (address, { method = 'GET', headers, body } = {}) => {
    const url = new URL(address)
    const person = world.people[emails.indexOf(new Headers(headers).get('authorization')?.slice(7) ?? '')]
    const { handler, params } = route(method, url.pathname)
    const call = { url, params, bytes: async () => new TextEncoder().encode(String(body)) }
    try {
      return await handler(call, { world, person, spaceId: null })
    } catch (failure) {
      if (failure instanceof HttpError) return (failure as typeof HttpError).toResponse()
      throw failure
    }
  }
}

/**
 * Only ids and titles are compared, sorted, so order and timestamps play no part.
 */
const titlesOf = (cards: BoardCard[]) =>
  cards
    .filter(({ archivedAt }) => !archivedAt)
    .map(({ id, title }) => `${id} ${title}`)
    .sort()

/**
 * Takes random steps and notes in `wanted` what each person should end up with, then calms the
 * network and compares. Network and disk calls wait in two lines until a step releases them, so
 * the seed decides how they interleave.
 */
async function run(seed: number) {
  const random = chance(seed)
  const hub = hubOf(PEOPLE)
  const atService = async (owner: string): Promise<BoardCard[]> =>
    (await (await hub('http://hub/api/todo', { headers: { authorization: `Bearer ${owner}` } })).json()).cards
  /** What each person has every right to find in the end. */
  const wanted = new Map<string, Map<string, BoardCard>>()
  for (const owner of PEOPLE)
    wanted.set(owner, new Map((await atService(owner)).map((card) => [card.id, card])))

  let text: string | null = null
  let isRough = true
  const network: (() => void)[] = []
  const disk: (() => void)[] = []
  const turnIn = (line: (() => void)[]) => new Promise<void>((resolve) => line.push(resolve))
  // Takes a waiter from any place in the line, so a later call can overtake an earlier one. An
  // empty line releases nothing.
  const release = (line: (() => void)[]) => line.splice(random.below(line.length || 1), 1)[0]?.()
  // Looks again from the first line after each release, because a call that ends may have queued
  // another.
  async function drain(...lines: (() => void)[][]) {
    await breathe()
    for (let line = lines.find((one) => one.length); line; line = lines.find((one) => one.length)) {
      release(line)
      await breathe()
    }
  }

  // Counts restarts. A wait remembers the life in which it began and throws if that has passed, so
  // an old answer does not reach the restarted app.
  let life = 0
  const onTheWire = async () => {
    const own = life
    await turnIn(network)
    if (own !== life) throw new Error('the app has ended')
  }
  // Waits once on the way out and once on the way back. Fate 0 fails before the hub is asked, and
  // 1 gives an error status without asking it. With 2 the hub has acted but its answer is lost, so
  // the app must cope with sending a change twice. The rest pass.
  const fetchImpl: Transport = async (url, init) => {
    await onTheWire()
    const fate = isRough ? random.below(10) : 9
    if (fate === 0) throw new Error('no network')
    if (fate === 1) return new Response('{}', { status: random.of([401, 408, 429, 503]) })
    const answer = await hub(url, init)
    await onTheWire()
    if (fate === 2) throw new Error('the answer was lost')
    return answer
  }
  const storage = {
    read: () => turnIn(disk).then(() => text),
    write: (next: string) =>
      turnIn(disk).then(() => {
        text = next
      }),
  }
  configureTodo({ storage, fetchImpl })

  // The token is the email because `hubOf` finds the person by it. The sync is started by hand, as
  // no component is mounted to do it.
  function become(email: string | undefined) {
    if (email) signInAs({ email, mode: 'token', token: email })
    else signOutNow()
    void syncOwnTodo()
  }
  become(PEOPLE[0])

  for (let step = 0; step < STEPS; step++) {
    const owner = captureOwner()
    const mine = wanted.get(owner ?? '')
    // After a change of person the store may still hold the previous list, so its cards count only
    // when the owner matches.
    const shown = useTodo.getState().owner === owner ? useTodo.getState().cards : []
    expect(shown.filter(({ id }) => !mine?.has(id))).toEqual([])
    const card = random.of(shown)
    const title = `step ${step}`
    // Of 40 rolls, 4 add, 4 retitle, 2 archive, 2 sync, 3 change the person or sign out, 1
    // restarts, 2 drain the disk, 7 release a disk call and 15 a network call. With no card to
    // pick, 4 to 9 fall through to a sync.
    const roll = random.below(40)
    if (roll < 4) {
      const added = addTodo(title)
      if (added) mine?.set(added.id, added)
    } else if (roll < 8 && card) {
      updateTodo(card.id, { title })
      mine?.set(card.id, { ...card, title })
    } else if (roll < 10 && card) {
      archiveTodo(card.id)
      mine?.delete(card.id)
    } else if (roll < 12) void syncOwnTodo()
    else if (roll < 15) become(random.of([...PEOPLE, ...PEOPLE, undefined]))
    else if (roll < 16) {
      // A restart, once the device has taken what it was given. What was on the wire is gone.
      await drain(disk)
      // Raised before the network is drained, so that the old calls throw instead of answering.
      life += 1
      configureTodo()
      await drain(network)
      void syncOwnTodo()
    } else if (roll < 18) await drain(disk)
    else release(roll < 25 ? disk : network)
    await breathe()
  }

  isRough = false
  await drain(disk, network)
  // Each person signs in once more to send what still waits. Then the notes, the phone and the
  // service must agree.
  for (const [owner, cards] of wanted) {
    become(owner)
    await drain(disk, network)
    const expected = titlesOf([...cards.values()])
    expect(useTodo.getState()).toMatchObject({ owner, pending: [], gate: null, refusal: '', syncing: false })
    expect(titlesOf(useTodo.getState().cards)).toEqual(expected)
    expect(titlesOf(await atService(owner))).toEqual(expected)
  }
}

afterEach(() => jest.restoreAllMocks())

// In 467 a pull meets a list that has changed hands twice and is not loaded yet.
const SEEDS = [...Array.from({ length: 40 }, (_, index) => index + 1), 467]

test.each(SEEDS)(
  'phone and service agree, and nothing is lost, doubled or with the other person (seed %i)',
  (seed) => {
    // The clock moves by one at each call, so no two stamps are equal. The hub is made after this
    // and reads the same clock.
    let now = Date.now()
    jest.spyOn(Date, 'now').mockImplementation(() => ++now)
    return run(seed)
  },
)
