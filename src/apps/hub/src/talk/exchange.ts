/*
 * Keeps the talk of each world in memory and answers the frames that arrive on its sockets. A
 * joined socket becomes a line, and its text frames go first to the Switchboard, then to the cases
 * for conversations, which change a conversation and tell the lines concerned. The Switchboard
 * shares the same set of lines and writes its call notices back as ordinary messages. Presence is
 * sent anew when a line comes or goes and when the Switchboard reports that someone's busy state
 * may have changed.
 */
import { MINUTE_MS } from '@corvane/core/durations'
import { fieldsOf } from '@corvane/core/json'
import { filled, number, rows } from '@corvane/core/read'
import { type HubFrame, TALK_PING, TALK_PONG, type TalkMessage } from '@corvane/core/talk/frames'
import { MAX_GROUP_MEMBERS } from '@corvane/core/talk/limits'
import { isReactionFace } from '@corvane/core/talk/reactionFaces'
import type { WebSocket } from 'ws'
import { parseShallow, textOf } from '../http'
import type { Hub, Me } from '../hub'
import { hearMessages } from '../messages'
import { type Person, perWorld, type Workspace, type World } from '../world'
import { isBlockedBetween } from './blocks'
import {
  type Conversation,
  conversationOf,
  describe,
  directOf,
  pageOf,
  reactionsOf,
  toggleReaction,
} from './conversations'
import { type Line, tell } from './lines'
import { Switchboard } from './switchboard'

/**
 * Conversations and lines of all the world's workspaces lie together here, so a lookup meant for
 * one workspace has to compare spaceId.
 */
interface Talk {
  conversations: Conversation[]
  lines: Set<Line>
  /** Teammates who are on line without an app of their own. */
  around: Person[]
}

/** Hears the frames of each line of team talk, and tells the others what follows from them. */
export function talkExchange(hub: Hub) {
  // The same Talk must come back on each call for a world, since lines and conversations are added
  // to it in place.
  const talkOf = perWorld((world) => beginTalk(hub, world))

  // A line in any workspace takes a person off this list, so the hub stops playing them everywhere
  // until their last app closes.
  const playedIn = (world: World) => {
    const { lines, around } = talkOf(world)
    return around.filter(({ id }) => ![...lines].some(({ person }) => person.id === id))
  }

  const callsOf = perWorld((world): Switchboard => {
    const { lines, conversations } = talkOf(world)
    return new Switchboard(hub, world, {
      lines,
      plays: (id) => playedIn(world).some((one) => one.id === id),
      note({ from, to }, text) {
        // The caller comes first and so becomes the writer of the notice. If either id is unknown
        // in this world, nothing is written.
        const [caller, callee] = [from, to].map((id) => world.people.find((one) => one.id === id))
        if (caller && callee) say(world, directOf(hub, world, conversations, caller, callee), caller, text)
      },
      onBusyChange: (spaceId) => tellPresence(world, spaceId),
    })
  })

  const tellPresence = (world: World, spaceId: string) => {
    const { lines, around } = talkOf(world)
    const here = [...lines].filter((one) => one.spaceId === spaceId)
    const members = world.workspaces.find((one) => one.id === spaceId)?.people ?? []
    // The set compares person objects, so somebody with two apps open, or with an app and a place
    // in around, is listed once.
    const online = new Set([...here.map(({ person }) => person), ...around])
    const people = [...online]
      .filter(({ id }) => members.includes(id))
      .map(({ id, name }) => ({ userId: id, name, busy: callsOf(world).isBusy(id) }))
    for (const line of here) tell(line, { type: 'presence', people })
  }

  /** Tells the members what has changed, each in their own words. */
  const tellMembers = (
    world: World,
    { members, spaceId }: Conversation,
    frameFor: (person: Person) => HubFrame,
  ) => {
    for (const line of talkOf(world).lines) {
      if (line.spaceId === spaceId && members.includes(line.person.id)) tell(line, frameFor(line.person))
    }
  }

  const say = (
    world: World,
    conversation: Conversation,
    from: Person,
    text: string,
    mentions: string[] = [],
  ) => {
    // Each new message is at least one millisecond later than the last, even if the clock stands
    // still or steps back: with the last at 1000 and the clock at 990, sentAt becomes 1001. Read
    // marks and history pages go by these times. Mentions of people outside the conversation are
    // dropped.
    const message: TalkMessage = {
      id: hub.makeId('message'),
      conversationId: conversation.id,
      from: from.id,
      text,
      sentAt: Math.max(world.now(), (conversation.messages.at(-1)?.sentAt ?? 0) + 1),
      mentions: mentions.filter((id) => conversation.members.includes(id)),
      replies: 0,
      reactions: [],
    }
    // The message has to be in the conversation before announce runs, because that describes the
    // conversation as it stands for each reader.
    conversation.messages.push(message)
    tellMembers(world, conversation, () => ({ type: 'message', message }))
    announce(world, conversation)
  }

  /** A teammate who only seems to be on line says so, once, rather than leave the writer waiting. */
  const ownUp = (world: World, conversation: Conversation) => {
    // The writer has a line, so the one found here is the other person. Groups get no such answer.
    const mate = playedIn(world).find(({ id }) => conversation.members.includes(id))
    if (!mate || conversation.kind !== 'dm') return
    const text = `The local hub only plays me. Sign in as ${mate.email} in another browser to answer in my place.`
    // Having said it once is recognised by the text itself, looked up in the whole conversation,
    // so no separate flag is kept.
    if (!conversation.messages.some((one) => one.text === text)) say(world, conversation, mate, text)
  }

  const announce = (world: World, conversation: Conversation) =>
    tellMembers(world, conversation, (person) => ({
      type: 'conversation',
      conversation: describe(conversation, person),
    }))

  /** Begins a group, or finds or begins the conversation with one person. */
  const begin = (world: World, line: Line, others: string[], title: string | null) => {
    const { person, spaceId } = line
    // The person's own id is added and duplicates fall away, so opening a conversation with
    // oneself leaves one member and is refused below. The group limit counts the person too.
    const members = [...new Set([person.id, ...others])]
    const team = world.workspaces.find(({ id }) => id === spaceId)?.people ?? []
    // A null title asks for a conversation of two, any other title for a group, and an empty one
    // is refused.
    if (title === '' || members.length < 2 || members.length > MAX_GROUP_MEMBERS)
      return tell(line, { type: 'error', reason: 'bad_message' })
    if (!members.every((id) => team.includes(id)))
      return tell(line, { type: 'error', reason: 'not_a_teammate' })
    // Blocks are checked only for a conversation of two; a group may hold people who have blocked
    // each other.
    if (title === null && isBlockedBetween(world, members))
      return tell(line, { type: 'error', reason: 'blocked' })
    const { conversations } = talkOf(world)
    // With a null title there are exactly two members, so holding both means being their
    // conversation. For a group the result goes unused, and a new one is made each time.
    const held = conversations.find(
      (one) =>
        one.kind === 'dm' && one.spaceId === spaceId && members.every((id) => one.members.includes(id)),
    )
    if (held && title === null) return announce(world, held)
    const made = conversationOf(hub, { kind: title ? 'group' : 'dm', title: title ?? '', members, spaceId })
    conversations.push(made)
    announce(world, made)
  }

  const hear = (world: World, line: Line, text: string) => {
    // Pings are plain text, answered before any parsing.
    if (text === TALK_PING) return line.socket.send(TALK_PONG)
    const { person, spaceId } = line
    const { conversations, lines } = talkOf(world)
    // Later lookups go through this list, so an id from another workspace, or from a conversation
    // the person is not in, counts as unknown.
    const mine = conversations.filter((one) => one.spaceId === spaceId && one.members.includes(person.id))
    const frame = fieldsOf(parseShallow(text))
    const conversation = mine.find((one) => one.id === frame.conversationId)
    // The Switchboard returns true for each frame type it knows, even when it refuses the request,
    // so such a frame must not go on to the switch and get a second answer.
    if (callsOf(world).hear(line, frame)) return
    // A case that returns has dealt with the frame; one that breaks falls through to the
    // bad_message answer at the end, as an unknown type does.
    switch (frame.type) {
      case 'hello':
        tell(line, { type: 'you', userId: person.id })
        callsOf(world).greet(line)
        return
      case 'conversations':
        tell(line, { type: 'conversations', conversations: mine.map((one) => describe(one, person)) })
        return
      case 'history':
        if (!conversation) break
        tell(line, pageOf(conversation, person, number(frame.before), number(frame.after)))
        return
      case 'read':
        if (!conversation) break
        // Reading moves the mark to the last message's own time rather than to the clock, or to 0
        // while the conversation is empty.
        conversation.readAt.set(person.id, conversation.messages.at(-1)?.sentAt ?? 0)
        // The person's other devices count anew as well.
        for (const one of lines) {
          if (one.person === person) tell(one, { type: 'read', conversationId: conversation.id, unread: 0 })
        }
        return
      case 'say': {
        // Text of nothing but spaces trims to an empty string and is refused.
        const said = filled(frame.text)?.trim()
        if (!conversation || !said) break
        if (conversation.kind === 'dm' && isBlockedBetween(world, conversation.members))
          return tell(line, { type: 'error', reason: 'blocked' })
        say(world, conversation, person, said, rows(filled)(frame.mentions))
        // Comes after the writer's message is stored, so the played teammate's answer follows it
        // in order.
        return ownUp(world, conversation)
      }
      case 'openDm':
        return begin(world, line, [textOf(frame.with)], null)
      case 'createGroup':
        return begin(world, line, rows(filled)(frame.members), textOf(frame.title).trim())
      case 'react': {
        const messageId = textOf(frame.messageId)
        // The frame needs no conversationId: the message id is looked for in the person's own
        // conversations of this workspace.
        const home = mine.find(({ messages }) => messages.some(({ id }) => id === messageId))
        if (!home || !isReactionFace(frame.face)) break
        toggleReaction(home, messageId, frame.face, person)
        // Reactions are worked out for each reader, so one shared frame would not do.
        return tellMembers(world, home, (reader) => ({
          type: 'reactions',
          messageId,
          reactions: reactionsOf(home, messageId, reader),
        }))
      }
      case 'watchAsk':
        // Nothing is ever watched together here.
        if (!conversation) break
        return tell(line, { type: 'watch', conversationId: conversation.id })
    }
    tell(line, { type: 'error', reason: 'bad_message' })
  }

  const join = ({ world, person }: Me, spaceId: string, socket: WebSocket) => {
    const { lines } = talkOf(world)
    // Each socket gets its own object, and closing removes just that one, so a person's other apps
    // stay on line.
    const line = { person, spaceId, socket }
    lines.add(line)
    hearMessages(socket, (data, isBinary) => {
      if (!isBinary) hear(world, line, String(data))
    })
    socket.on('close', () => {
      // The line must be gone before presence is worked out, or the person would still be listed
      // through it.
      lines.delete(line)
      tellPresence(world, spaceId)
    })
    tellPresence(world, spaceId)
  }

  return { talkOf, callsOf, say, join }
}

/** What was said before the world began: who wrote, how many minutes ago, and what. */
type Script = [from: Person, minutesAgo: number, text: string][]

function beginTalk(hub: Hub, world: World): Talk {
  // People and workspaces are taken by position, so the world has to list at least these five and
  // two, in this order.
  const [owner, mira, tomas, hana, daniel] = world.people as [Person, Person, Person, Person, Person]
  const [studio, garden] = world.workspaces as [Workspace, Workspace]
  const now = world.now()

  const begin = (space: Workspace, members: Person[], unread: number, script: Script, title = '') => {
    const conversation = conversationOf(hub, {
      kind: title ? 'group' : 'dm',
      title,
      members: members.map(({ id }) => id),
      spaceId: space.id,
    })
    // Scripts run from oldest to newest, since the last entry is taken as the latest message.
    conversation.messages = script.map(([from, minutesAgo, text]) => ({
      id: hub.makeId('message'),
      conversationId: conversation.id,
      from: from.id,
      text,
      sentAt: now - minutesAgo * MINUTE_MS,
      replies: 0,
      reactions: [],
    }))
    for (const { id } of members) conversation.readAt.set(id, now)
    // Replaces the mark just set for the owner, so that the last `unread` messages come after it.
    // With four messages and 2 unread, at(-3) is the one from 184 minutes ago, leaving those from
    // 52 and 41 unread. With one message and 1 unread, at(-2) finds nothing and the mark is 0.
    conversation.readAt.set(owner.id, conversation.messages.at(-1 - unread)?.sentAt ?? 0)
    return conversation
  }

  // Tomas is not among those around, so he shows as on line only while he has an app open, and the
  // hub never answers for him.
  return {
    lines: new Set(),
    around: [mira, hana, daniel],
    conversations: [
      begin(
        studio,
        [owner, mira, tomas, hana],
        2,
        [
          [tomas, 190, 'The render farm is free from noon, if anyone wants it.'],
          [owner, 184, 'I take it for the harbour scene.'],
          [mira, 52, 'Colours of the second act are in the shared folder.'],
          [hana, 41, 'Looking at them now. The dusk one is lovely.'],
        ],
        'Northlight film',
      ),
      begin(studio, [owner, mira], 1, [
        [owner, 75, 'Did the build go through on your side?'],
        [mira, 71, 'Yes, after I cleared the cache.'],
        [mira, 12, 'Can you look at my change before lunch?'],
      ]),
      begin(studio, [owner, tomas], 0, [
        [tomas, 1500, 'Thanks for the review!'],
        [owner, 1490, 'Any time.'],
      ]),
      begin(garden, [owner, daniel], 1, [[daniel, 300, 'The pump is back on line. Tomatoes are saved.']]),
    ],
  }
}
