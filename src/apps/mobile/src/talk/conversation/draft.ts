import { block, filled, number, oneOf, or, record, rows, text } from '@corvane/core/read'
import type { HubFrame, TalkMessage } from '@corvane/core/talk/frames'
import { randomId } from '../../platform/random'
import { onOwnerChange } from '../../session/ownerScope'
import { typedPlace } from '../../session/typed'
import { ANSWER_LIMIT_MS } from '../mobileTalkClient'
import { type TalkPerson, talkPerson } from '../talkRequests'
import { onTalkFrame, useTalk } from '../talkStore'
import { insertMention, mentionsFor, mentionUnderCaret } from './mentions'

/** A hub may cut a long text short. The beginning of a shorter one is another message. */
const LONG_CHARS = 500
/** For these reasons only a call or a room is refused. */
const OF_CALLS = /call|room|relay|provider/

interface Written {
  text: string
  /** Who was chosen from the list of mentions; a name that is only typed mentions nobody. */
  picked: readonly TalkPerson[]
}

interface Sent extends Written {
  id: string
  /** The time of the conversation's last message when this one was sent: only a newer message can be this one. */
  after: number
  /** "lost" waits for an empty field, "returned" has been put into it. */
  state: 'waiting' | 'lost' | 'returned'
}

interface Draft extends Written {
  sent: readonly Sent[]
}

const BLANK: Draft = { text: '', picked: [], sent: [] }

const written = { text: or(text, ''), picked: rows(talkPerson) }
const readSent = record({
  ...written,
  id: filled,
  after: number,
  state: oneOf('waiting', 'lost', 'returned'),
})
const readDraft = block({ ...written, sent: rows(readSent) })

/** A lost text returns to the field as soon as nothing else stands there. */
function withLost(draft: Draft): Draft {
  const lost = draft.text ? undefined : draft.sent.find(({ state }) => state === 'lost')
  if (!lost) return draft
  const sent = draft.sent.map((one) => (one === lost ? { ...one, state: 'returned' as const } : one))
  return { text: lost.text, picked: lost.picked, sent }
}

function isSame(said: string, written: string): boolean {
  const own = written.trim()
  return own === said || (said.length >= LONG_CHARS && own.startsWith(said))
}

/**
 * What is being written in a conversation. A socket can be dead and look open, so a sent text is kept until the hub
 * has sent it back; when that does not happen, it returns to the field. That holds also when the screen is left or the
 * app ends meanwhile: the text stands in the field at the next visit.
 */
function createDraft(conversationId: string) {
  const { get, set, subscribe } = typedPlace<Draft>(`talk ${conversationId}`, BLANK, readDraft)
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const echoed = new Set<string>()

  const update = (change: Partial<Draft>) => {
    const next = withLost({ ...get(), ...change })
    set(next.text || next.sent.length > 0 ? next : BLANK)
  }

  const lose = (id: string) =>
    update({ sent: get().sent.map((one) => (one.id === id ? { ...one, state: 'lost' } : one)) })

  const giveUp = (id: string) => {
    useTalk.setState({ lastNotice: { kind: 'unreachable' } })
    lose(id)
  }

  /** Each text that waits for the hub has a timer, also one that was sent before the app was started anew. */
  const keepTimers = () => {
    const waiting = get().sent.filter(({ state }) => state === 'waiting')
    for (const [id, timer] of timers) {
      if (waiting.some((one) => one.id === id)) continue
      clearTimeout(timer)
      timers.delete(id)
    }
    for (const { id } of waiting) {
      if (!timers.has(id)) timers.set(id, setTimeout(giveUp, ANSWER_LIMIT_MS, id))
    }
  }

  const settle = ({ id, text, sentAt }: TalkMessage, isLive: boolean) => {
    const said = text.trim()
    const { sent, text: inField } = get()
    const own = sent.find((one) => (isLive || sentAt > one.after) && isSame(said, one.text))
    if (!own || !said || echoed.has(id)) return
    echoed.add(id)
    const others = sent.filter((one) => one !== own)
    // One that did arrive after all must not be sent twice.
    const isBack = own.state === 'returned' && inField === own.text
    update(isBack ? { ...BLANK, sent: others } : { sent: others })
  }

  const hear = (frame: HubFrame) => {
    if (get().sent.length === 0) return
    if (frame.type === 'error' && !OF_CALLS.test(frame.reason)) {
      // The hub does not say what it has refused. A text that it did take comes back from it, and leaves the field again.
      const oldest = get().sent.find(({ state }) => state === 'waiting')
      if (oldest) lose(oldest.id)
    }
    // A new socket: the text may have arrived over the old one. The feed asks only for what it shows.
    if (frame.type === 'conversations') useTalk.getState().repeatLatest(conversationId)
    const messages =
      frame.type === 'message' ? [frame.message] : frame.type === 'history' ? frame.messages : []
    const { selfId } = useTalk.getState()
    for (const message of messages) {
      if (message.from === selfId && message.conversationId === conversationId)
        settle(message, frame.type === 'message')
    }
  }

  const stops = [onTalkFrame(hear), subscribe(keepTimers)]
  keepTimers()
  let screens = 0

  return {
    get,
    subscribe,
    type: (text: string) => update({ text }),

    /** Completes the mention at the end of the text. */
    pick(person: TalkPerson) {
      const { text, picked } = get()
      const mention = mentionUnderCaret(text, text.length)
      if (!mention) return
      const others = picked.filter(({ userId }) => userId !== person.userId)
      update({ text: insertMention(text, text.length, mention, person).text, picked: [...others, person] })
    },

    /** Whether the text has left the field. */
    send(): boolean {
      const { text, picked, sent } = get()
      const { say, conversations } = useTalk.getState()
      if (!say(text, conversationId, mentionsFor(text, picked))) return false
      const after = conversations.get(conversationId)?.lastAt ?? 0
      const own: Sent = { id: randomId(), text, picked, after, state: 'waiting' }
      update({ ...BLANK, sent: [...sent.filter(({ state }) => state !== 'returned'), own] })
      return true
    },

    /** A notice can lead to a second screen of the conversation above the first. */
    enter() {
      screens += 1
      return () => {
        screens -= 1
      }
    },

    /** The person goes back: drops what was typed, but keeps an unsent text that came back and was not edited. */
    leave() {
      if (screens > 1) return
      const { text, sent } = get()
      const kept = sent.filter((one) => one.state !== 'returned' || one.text === text)
      const isUnsent = kept.some(({ state }) => state === 'returned')
      update(isUnsent ? { sent: kept } : { ...BLANK, sent: kept })
    },

    end() {
      for (const stop of stops) stop()
      for (const timer of timers.values()) clearTimeout(timer)
    },
  }
}

const drafts = new Map<string, ReturnType<typeof createDraft>>()

export function draftOf(conversationId: string) {
  const draft = drafts.get(conversationId) ?? createDraft(conversationId)
  drafts.set(conversationId, draft)
  return draft
}

// What was written stays with its writer.
onOwnerChange(() => {
  for (const draft of drafts.values()) draft.end()
  drafts.clear()
})
