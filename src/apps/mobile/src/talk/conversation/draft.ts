import type { HubFrame, TalkMessage } from '@corvane/core/talk/frames'
import { createStore } from 'zustand'
import { onOwnerChange } from '../../session/ownerScope'
import type { TalkPerson } from '../talkRequests'
import { onTalkFrame, useTalk } from '../talkStore'
import { insertMention, mentionsFor, mentionUnderCaret } from './mentions'

/** How long the hub may take to send a message back. */
const ECHO_LIMIT_MS = 12_000

interface Written {
  text: string
  /** Who was chosen from the list of mentions; a name that is only typed mentions nobody. */
  picked: readonly TalkPerson[]
}

interface Sent extends Written {
  /** The time of the conversation's last message when this one was sent: only a newer message can be this one. */
  after: number
  timer: ReturnType<typeof setTimeout>
  /** "lost" waits for an empty field, "returned" has been put into it. */
  state: 'waiting' | 'lost' | 'returned'
}

const BLANK: Written = { text: '', picked: [] }

/**
 * What is being written in a conversation. A socket can be dead and look open, so a sent text is kept until the hub
 * has sent it back; when that does not happen, it returns to the field as soon as nothing else stands there.
 * That holds also when the screen is left meanwhile: the text stands in the field at the next visit.
 */
function createDraft(conversationId: string) {
  const field = createStore(() => BLANK)
  let sent: Sent[] = []
  const echoed = new Set<string>()

  const write = (written: Written) => {
    const lost = written.text ? null : sent.find(({ state }) => state === 'lost')
    if (lost) lost.state = 'returned'
    const { text, picked } = lost ?? written
    field.setState({ text, picked })
  }

  const settle = ({ id, text, sentAt }: TalkMessage, isLive: boolean) => {
    // The hub may have trimmed the text or cut it short.
    const said = text.trim()
    const candidates = sent.filter((one) => isLive || sentAt > one.after)
    const own =
      candidates.find((one) => one.text.trim() === said) ??
      candidates.find((one) => one.text.trim().startsWith(said))
    if (!own || !said || echoed.has(id)) return
    echoed.add(id)
    clearTimeout(own.timer)
    sent = sent.filter((one) => one !== own)
    // It did arrive after all, and must not be sent twice.
    if (own.state === 'returned' && field.getState().text === own.text) write(BLANK)
  }

  const hear = (frame: HubFrame) => {
    if (sent.length === 0) return
    const messages =
      frame.type === 'message' ? [frame.message] : frame.type === 'history' ? frame.messages : []
    const { selfId } = useTalk.getState()
    for (const message of messages) {
      if (message.from === selfId && message.conversationId === conversationId)
        settle(message, frame.type === 'message')
    }
  }

  const stopHearing = onTalkFrame(hear)
  let screens = 0

  return {
    field,
    type: (text: string) => write({ ...field.getState(), text }),

    /** Completes the mention at the end of the text. */
    pick(person: TalkPerson) {
      const { text, picked } = field.getState()
      const mention = mentionUnderCaret(text, text.length)
      if (!mention) return
      const others = picked.filter(({ userId }) => userId !== person.userId)
      write({ text: insertMention(text, text.length, mention, person).text, picked: [...others, person] })
    },

    /** Whether the text has left the field. */
    send(): boolean {
      const { text, picked } = field.getState()
      const { say, conversations } = useTalk.getState()
      if (!say(text, conversationId, mentionsFor(text, picked))) return false
      const giveUp = () => {
        own.state = 'lost'
        useTalk.setState({ lastNotice: { kind: 'unreachable' } })
        write(field.getState())
      }
      const after = conversations.get(conversationId)?.lastAt ?? 0
      const own: Sent = { text, picked, after, state: 'waiting', timer: setTimeout(giveUp, ECHO_LIMIT_MS) }
      sent = [...sent.filter(({ state }) => state !== 'returned'), own]
      write(BLANK)
      return true
    },

    /** A notification can lay a second screen of the conversation over the first. */
    enter() {
      screens += 1
      return () => {
        screens -= 1
      }
    },

    /** The person goes back: drops what was typed, but keeps an unsent text that came back and was not edited. */
    leave() {
      if (screens > 1) return
      const { text } = field.getState()
      sent = sent.filter((one) => one.state !== 'returned' || one.text === text)
      if (!sent.some(({ state }) => state === 'returned')) write(BLANK)
    },

    end() {
      stopHearing()
      for (const { timer } of sent) clearTimeout(timer)
    },
  }
}

const drafts = new Map<string, ReturnType<typeof createDraft>>()

export function draftOf(conversationId: string) {
  const draft = drafts.get(conversationId) ?? createDraft(conversationId)
  drafts.set(conversationId, draft)
  return draft
}

onOwnerChange(() => {
  for (const draft of drafts.values()) draft.end()
  drafts.clear()
})
