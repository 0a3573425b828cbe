// Two people write to and ring each other, each with a bad network and a phone that is locked now and then. The hub's
// own talk answers; a seed decides what happens when.
import type { ClientFrame, TalkConversation, TalkMessage } from '@corvane/core/talk/frames'
import { randomFrom } from '@corvane/mascot/random'

// So that a few messages make several pages.
jest.mock('@corvane/core/talk/frames', () => ({
  ...jest.requireActual('@corvane/core/talk/frames'),
  TALK_PAGE: 3,
}))

// Not imported: the hub is written against Node's types, which clash with those of the app.
const { talkExchange } = jest.requireActual('../../../hub/src/talk/exchange')
/**
 * The hub's `describe` takes another name here, because it would hide the global `describe` of
 * Jest.
 */
const { describe: seenBy, reactionsOf } = jest.requireActual('../../../hub/src/talk/conversations')
const { createWorld } = jest.requireActual('../../../hub/src/world')

interface Person {
  id: string
  email: string
}
type Conversation = TalkConversation & { messages: TalkMessage[] }
type Random = () => number

const STEPS = 120
const pass = (ms: number) => jest.advanceTimersByTime(ms)

/** Stands for `platform/activity` in one app. */
function createActivity() {
  // Listeners hear of every `setActive`, even when nothing changed. Those of `onAppReturn` are
  // called only when the value told is true.
  const listeners = new Set<(active: boolean) => void>()
  let isActive = true
  const onAppActivity = (listener: (active: boolean) => void) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }
  return {
    isAppActive: () => isActive,
    onAppActivity,
    onAppReturn: (listener: () => void) => onAppActivity((active) => active && listener()),
    setActive(active: boolean) {
      isActive = active
      for (const tell of listeners) tell(active)
    },
  }
}

/** An app with modules of its own. */
function createApp(email: string) {
  const activity = createActivity()
  const load = () => {
    // The order counts: `doMock` is not hoisted and reaches only what is required after it, so
    // both mocks have to stand before the store and the calls are loaded.
    const sockets: typeof import('../testing/fakeSockets') = require('../testing/fakeSockets')
    jest.doMock('../platform/activity', () => activity)
    jest.doMock('../platform/streams/socket', () => ({ openSocket: sockets.openFakeSocket }))
    const { signInAs }: typeof import('../testing/fakePerson') = require('../testing/fakePerson')
    signInAs({ email, orgId: 'studio' })
    const { useTalk }: typeof import('./talkStore') = require('./talkStore')
    const { calls }: typeof import('../calls/calls') = require('../calls/calls')
    const { followMissedEnds }: typeof import('../calls/missedEnds') = require('../calls/missedEnds')
    const { useCall }: typeof import('../calls/callStore') = require('../calls/callStore')
    return {
      ...activity,
      sockets: sockets.fakeSockets,
      talk: useTalk.getState,
      calls: calls(),
      followMissedEnds,
      useCall,
    }
  }
  let app!: ReturnType<typeof load>
  // A registry of its own gives each app its own module state, such as the store's `client` and
  // its listeners. Without it both people would share one store. The callback runs at once, so
  // `app` is set before the return.
  jest.isolateModules(() => {
    app = load()
  })
  return app
}

/** A person's app, and its line to the hub on which frames wait until they are passed on. */
function createPhone(
  person: Person,
  app: ReturnType<typeof createApp>,
  join: (socket: object) => void,
  random: Random,
) {
  const { talk, calls, sockets } = app
  let hasNetwork = true
  /** The socket looks open, and nothing gets through. */
  let isDead = false
  let isLocked = false
  let toHub: ClientFrame[] = []
  let toApp: string[] = []
  // Sockets that had a line already. One that was lost is not joined a second time; the app has to
  // open a new one.
  const opened = new Set<object>()
  /** The hub's end of the socket that is open. */
  let line: { socket: (typeof sockets)[number]; hub: Map<string, (data: unknown) => void> } | null = null
  /** Whether the person's last word was to be in a call. */
  let wantsCall = false

  // Needs a line. It is cleared before the hub hears of the close, so whatever the hub still sends
  // while it closes is dropped by the check in `send`.
  const lose = () => {
    const { hub } = line!
    line = null
    isDead = false
    toHub = []
    toApp = []
    hub.get('close')?.(null)
  }

  /** The network does its part: sockets open and close, and what the app sent is on its way. */
  function sync(): void {
    if (line?.socket.isClosed) lose()
    const socket = sockets.at(-1)
    // Only the newest socket gets a line, and only while there is a network. Until then it stays
    // unopened, as on a phone without reception.
    if (!line && socket && !socket.isClosed && hasNetwork && !opened.has(socket)) {
      opened.add(socket)
      const hub = new Map<string, (data: unknown) => void>()
      line = { socket, hub }
      join({
        on: (event: string, listener: () => void) => hub.set(event, listener),
        send: (text: string) => line?.hub === hub && !isDead && toApp.push(text),
        close: () => undefined,
      })
      // What was sent before is lost.
      socket.sent.length = 0
      socket.open()
    }
    // Taking the frames out of `sent` moves each of them once. On a dead line they are taken out
    // all the same and then lost.
    const sent = (line?.socket.sent.splice(0) ?? []).map((text): ClientFrame => JSON.parse(text))
    if (isLocked) expect(sent.filter(({ type }) => type === 'read')).toEqual([])
    if (!isDead) toHub.push(...sent)
  }

  const phone = {
    person,
    talk,
    hear() {
      // When two requests for history wait at the front, the second overtakes the first half of
      // the time, so that pages are also answered out of order. Other frames keep their order.
      const isPair = toHub.length > 1 && toHub.slice(0, 2).every(({ type }) => type === 'history')
      const [frame] = toHub.splice(isPair && random() < 0.5 ? 1 : 0, 1)
      if (frame) line?.hub.get('message')?.(JSON.stringify(frame))
      return frame !== undefined
    },
    // Passes one text to the app. The `sync` afterwards picks up what the app sent in reply, or
    // that it closed the socket.
    deliver() {
      const text = toApp.shift()
      if (text) line?.socket.say(text)
      // The ticket opens the room's page.
      if (!wantsCall) expect(talk().roomTicket).toBeNull()
      sync()
      return text !== undefined
    },
    drop() {
      hasNetwork = false
      if (!line) return
      // Kept, because `lose` clears `line`. The hub hears of the loss first, then the app.
      const { socket } = line
      lose()
      socket.drop()
    },
    die() {
      // Without a line there is nothing to die. `restore` does not revive a dead line: that ends
      // only when the app closes the socket or `drop` cuts it, so the app has to notice the
      // silence by itself.
      isDead = line !== null
      toHub = []
      toApp = []
    },
    restore() {
      hasNetwork = true
    },
    lock(locked: boolean) {
      // Collects what was sent before the lock, so that an earlier `read` is not held against a
      // phone that is locked now.
      sync()
      isLocked = locked
      app.setActive(!locked)
    },
    // Does nothing when the state does not allow the action, so the random steps may ask for any
    // of them at any time. `wantsCall` changes only with an action that is carried out, and before
    // it.
    call(action: 'ring' | 'accept' | 'decline' | 'hangup' | 'leave', other = '') {
      const { outgoing, room, incoming, status } = talk()
      if (action === 'ring' && !room && status === 'online') {
        wantsCall = true
        talk().ring(other)
      }
      if (action === 'accept' && incoming) {
        wantsCall = true
        calls.accept()
      }
      // Once accepted, a ring can no longer be declined.
      if (action === 'decline' && incoming && app.useCall.getState().call.phase === 'incoming') {
        wantsCall = false
        calls.decline()
      }
      if (action === 'hangup' && outgoing) {
        wantsCall = false
        talk().hangup()
      }
      if (action === 'leave' && room) {
        wantsCall = false
        talk().leaveRoom()
      }
    },
    wantsCall: () => wantsCall,
    sync,
    // The apps are built once and serve all seeds, so whatever is left running or stored here
    // would leak into the next seed.
    stop() {
      stopEnds()
      calls.reset()
      calls.stop()
      talk().reset()
    },
  }
  // A seed that failed halfway may have left this app locked.
  app.setActive(true)
  calls.start()
  const stopEnds = app.followMissedEnds()
  talk().connect()
  sync()
  return phone
}

/**
 * The position decides who is who: app n gets `world.people[n]`.
 */
const apps = [createApp('anna@example.com'), createApp('mira@example.com')]
let phones: ReturnType<typeof createPhone>[] = []

function run(seed: number) {
  const random = randomFrom(seed)
  const one = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!
  let made = 0
  // One counter serves the world, the exchange and the room codes, so no number comes twice and a
  // seed gives the same ids on every run.
  const makeId = (prefix: string) => `${prefix}${made++}`
  const computer = { name: 'test', os: 'linux', arch: 'x64' }
  // `Date.now` is looked up inside the test, when the fake timers are in place, so the hub's clock
  // moves along with `pass`.
  const world = createWorld('anna@example.com', { now: Date.now, makeId, computer })
  const { talkOf, callsOf, join } = talkExchange({ makeId, makeCode: () => makeId('room') })
  // Nobody is played: who is off line does not answer.
  talkOf(world).around.length = 0
  const studio = world.workspaces[0].id
  const conversations: Conversation[] = talkOf(world).conversations
  const direct = conversations[1]!
  phones = apps.map((app, n) => {
    const person = world.people[n]
    return createPhone(person, app, (socket) => join({ world, person }, studio, socket), random)
  })
  // Each round moves at most one frame per phone, first towards the hub. `map` gives both phones
  // their turn before `includes` looks, and the loop ends after a round in which neither had
  // anything to move.
  const settle = () => {
    for (const { sync } of phones) sync()
    while (phones.map((phone) => phone.hear() || phone.deliver()).includes(true));
  }
  settle()

  for (let n = 0; n < STEPS; n++) {
    const phone = one(phones)
    const { talk, call } = phone
    const other = phones.find((it) => it !== phone)!.person.id
    const { openId, moreAbove } = talk()
    // An entry that stands twice is twice as likely. The phone's functions are called without
    // their object, so they must not use `this`.
    one([
      ...[phone.hear, phone.hear, phone.deliver, phone.deliver, settle, settle],
      ...[phone.drop, phone.die, phone.restore, phone.restore],
      () => phone.lock(true),
      () => phone.lock(false),
      () => pass(one([500, 5000, 40_000])),
      () => talk().say(`word ${n}`, direct.id),
      () => talk().say(`word ${n}`, direct.id),
      () => talk().react(one(direct.messages).id, one(['happy', 'wink'])),
      () => {
        // Changes the hub's own list and sends no frame for it. The comparison at the end
        // therefore also covers text that changed behind the phones' backs.
        const at = Math.floor(random() * direct.messages.length)
        direct.messages[at] = { ...direct.messages[at]!, text: `edited at ${n}` }
      },
      () => talk().openConversation(direct.id),
      () => talk().openConversation(conversations[0]!.id),
      () => talk().closeConversation(),
      () => openId && moreAbove.get(openId) && talk().loadEarlier(),
      () => talk().backToLatest(),
      () => {
        const hit = one(direct.messages)
        talk().jumpTo({ ...hit, messageId: hit.id, snippet: '' })
      },
      () => call('ring', other),
      () => call('accept'),
      () => call('accept'),
      () => call('decline'),
      () => call('hangup'),
      () => call('leave'),
    ])()
    for (const { sync } of phones) sync()
  }

  // Both have a network again. What rings stops by itself.
  for (const phone of phones) {
    // The drop also ends a line that was dead. The network returns last, so both phones start
    // again on a new socket.
    phone.drop()
    phone.lock(false)
    phone.restore()
  }
  // Two minutes in steps of ten seconds, with all frames moved after each step, so that retries
  // and ringing can run out.
  for (let n = 0; n < 12; n++) {
    pass(10_000)
    settle()
  }
  const switchboard = callsOf(world)
  for (const { person, talk, wantsCall } of phones) {
    const { room, active, incoming, outgoing, unread, conversations: held } = talk()
    const atHub = switchboard.rooms.of(person.id)?.roomId ?? null
    const going = switchboard.going.map(({ record }: { record: { callId: string } }) => record.callId)
    expect([room?.roomId ?? null, incoming, outgoing]).toEqual([atHub, null, null])
    // This holds one way only: who wants a call may be without one, for instance after a decline,
    // but nobody may be kept in a room against their last word.
    if (!wantsCall()) expect(atHub).toBeNull()
    if (active) expect(going).toContain(active.call.callId)
    // Compared as lists, so the order of the conversations counts too, and one with nothing unread
    // has to be there with 0. Conversations that the phone has not heard of are left out.
    const counts = conversations
      .filter(({ id }) => held.has(id))
      .map((conversation) => [conversation.id, seenBy(conversation, person).unread])
    expect([...unread]).toEqual(counts)
  }
  // A loop of its own, because opening the conversation marks it as read and would change the
  // counts checked above.
  for (const { person, talk } of phones) {
    talk().openConversation(direct.id)
    talk().backToLatest()
    settle()
    // The length is a bound in case `moreAbove` stays true. Ten messages at three a page need
    // three more loads after the latest page, well within ten.
    for (let n = 0; n < direct.messages.length && talk().moreAbove.get(direct.id); n++) {
      talk().loadEarlier()
      settle()
    }
    const shown = (talk().messages.get(direct.id) ?? []).map(({ id, text, reactions }) => ({
      id,
      text,
      reactions,
    }))
    expect(shown).toEqual(
      direct.messages.map(({ id, text }) => ({ id, text, reactions: reactionsOf(direct, id, person) })),
    )
    expect(seenBy(direct, person).unread).toBe(0)
  }
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => {
  // Stopped while the fake timers are still in place, as the apps' timers belong to them.
  for (const { stop } of phones) stop()
  jest.useRealTimers()
})

// The seed in the title is enough to repeat a failing run alone.
test.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'both phones and the hub agree in the end (seed %i)',
  run,
)
