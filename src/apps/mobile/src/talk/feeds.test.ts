/*
 * Drives the real talk store through random steps against a simulated hub, and compares the feed
 * with what the hub has said. Frames wait in two queues, one for each direction, and move only
 * when a step takes them, so pages, messages and cuts can meet in many orders. After the steps,
 * each run reconnects, settles and pages back to the top before it compares.
 */
import type { ClientFrame, TalkMessage } from '@corvane/core/talk/frames'
import { randomFrom } from '@corvane/mascot/random'
import { fakeSockets } from '../testing/fakeSockets'
import { message, startTalk } from '../testing/fakeTalk'
import { useTalk } from './talkStore'

const PAGE = 3
const talk = useTalk.getState

/**
 * A hub with one conversation, "c1". What is sent to it, and what it sends, is on its way until the next step. Of two
 * pages, the later one may come first.
 */
function slowHub(random: () => number) {
  const said: TalkMessage[] = []
  let toHub: ClientFrame[] = []
  let toApp: Record<string, unknown>[] = []
  let isUp = true
  let readAt = 0
  const socket = () => fakeSockets.at(-1)!

  function answer(frame: ClientFrame): void {
    if (!('conversationId' in frame) || frame.conversationId !== 'c1') return
    // A read covers what has been said when the hub takes the frame, so a later message makes the
    // conversation unread again.
    if (frame.type === 'read') readAt = said.length
    if (frame.type !== 'history') return
    const { before = Number.POSITIVE_INFINITY, after } = frame
    const isNewer = after !== undefined
    const asked = said.filter(({ sentAt }) => (isNewer ? sentAt > after : sentAt < before))
    // Newer pages are cut from the front, so that the next one can go on from their last message.
    // With seven messages, the newest page holds the last three, and 3 < 7 sets "more".
    const messages = isNewer ? asked.slice(0, PAGE) : asked.slice(-PAGE)
    const edge = isNewer ? 'newer' : undefined
    toApp.push({
      type: 'history',
      conversationId: 'c1',
      messages,
      more: messages.length < asked.length,
      edge,
    })
  }

  const hub = {
    said,
    say() {
      said.push(message(said.length + 1))
      if (isUp) toApp.push({ type: 'message', message: said.at(-1) })
    },
    hear() {
      if (isUp) toHub.push(...(socket().frames as ClientFrame[]))
      // Emptied also while the hub is down: what the app writes then is lost.
      socket().sent.length = 0
      const frame = toHub.shift()
      if (frame) answer(frame)
      return frame !== undefined
    },
    deliver() {
      // Only two pages at the head of the queue can change places; a live message keeps its turn.
      const isPair = toApp.length > 1 && toApp.slice(0, 2).every(({ type }) => type === 'history')
      const [frame] = toApp.splice(isPair && random() < 0.5 ? 1 : 0, 1)
      if (frame) socket().say(frame)
      return frame !== undefined
    },
    drop() {
      if (!isUp) return
      isUp = false
      // What was under way in both directions is gone, but "said" stays, so the app has to ask for
      // it again.
      toHub = []
      toApp = []
      socket().drop()
    },
    restore() {
      if (isUp) return
      isUp = true
      jest.advanceTimersByTime(500)
      socket().open()
    },
    settle() {
      while (hub.hear() || hub.deliver());
    },
    isAllRead: () => readAt === said.length,
  }
  return hub
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('in whatever order messages, pages, cuts and steps come, a conversation has no hole and ends up read', () => {
  for (let seed = 0; seed < 300; seed++) {
    startTalk()
    const random = randomFrom(seed)
    const hub = slowHub(random)
    const one = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]
    const steps = [
      ...[hub.say, hub.hear, hub.hear, hub.deliver, hub.deliver, hub.settle, hub.drop, hub.restore],
      () => [1, 2, 3, 4].forEach(hub.say),
      () => talk().openConversation('c1'),
      () => talk().openConversation('c2'),
      () => talk().closeConversation(),
      () => talk().openId === 'c1' && talk().moreAbove.get('c1') && talk().loadEarlier(),
      () => talk().backToLatest(),
      () => {
        const hit = one(hub.said)
        if (hit) talk().jumpTo({ ...hit, messageId: hit.id, snippet: '' })
      },
    ]
    for (let n = 0; n < 40; n++) one(steps)!()

    if (talk().openId !== 'c1') talk().openConversation('c1')
    hub.restore()
    talk().backToLatest()
    hub.settle()
    // The bound ends the loop even if "moreAbove" stays true.
    for (let n = 0; n < hub.said.length && talk().moreAbove.get('c1'); n++) {
      talk().loadEarlier()
      hub.settle()
    }
    const shown = talk().messages.get('c1') ?? []
    // The seed stands in both lists so that a failure names the run to repeat.
    expect([seed, hub.isAllRead(), ...shown.map(({ sentAt }) => sentAt)]).toEqual([
      seed,
      true,
      ...hub.said.map(({ sentAt }) => sentAt),
    ])
  }
})
