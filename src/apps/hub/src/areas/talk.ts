import { fieldsOf, parseJson } from '@corvane/core/json'
import { filled, number, rows } from '@corvane/core/read'
import {
  type HubFrame,
  TALK_CONNECT_PATH,
  TALK_PAGE,
  TALK_PING,
  TALK_PONG,
  type TalkCall,
  type TalkConversation,
  type TalkMessage,
} from '@corvane/core/talk/frames'
import type { WebSocket } from 'ws'
import type { Area } from '../area'
import { Refusal } from '../http'
import type { Hub, Me } from '../hub'
import { type Person, perWorld, type Workspace, type World } from '../world'

interface Conversation {
  id: string
  kind: TalkConversation['kind']
  title: string
  members: string[]
  spaceId: string
  /** Oldest first, no two at the same time: pages are asked for by time. */
  messages: TalkMessage[]
  /** Up to when each member has read. */
  readAt: Map<string, number>
}

/** A person's app that is on line, in the workspace it looks at. */
interface Line {
  person: Person
  spaceId: string
  socket: WebSocket
}

interface Call extends TalkCall {
  isOver: boolean
}

interface Talk {
  conversations: Conversation[]
  lines: Set<Line>
  /** Teammates who are on line without an app of their own. */
  around: Person[]
  calls: Call[]
}

const MINUTE_MS = 60_000

/** Team talk: the conversations of each workspace, who is on line, and who rings. */
export function talk(hub: Hub) {
  const talkOf = perWorld((world) => beginTalk(hub, world))

  const tell = (line: Line, frame: HubFrame) => line.socket.send(JSON.stringify(frame))

  const tellPresence = (world: World, spaceId: string) => {
    const { lines, around } = talkOf(world)
    const here = [...lines].filter((one) => one.spaceId === spaceId)
    const members = world.workspaces.find((one) => one.id === spaceId)?.people ?? []
    const online = new Set([...here.map(({ person }) => person), ...around])
    const people = [...online]
      .filter(({ id }) => members.includes(id))
      .map(({ id, name }) => ({ userId: id, name, busy: false }))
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

  const tellCallee = (world: World, call: Call) => {
    for (const line of talkOf(world).lines) {
      if (line.person.id === call.to) tell(line, callFrame(world, call))
    }
  }

  const say = (
    world: World,
    conversation: Conversation,
    from: Person,
    text: string,
    mentions: string[] = [],
  ) => {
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
    conversation.messages.push(message)
    tellMembers(world, conversation, () => ({ type: 'message', message }))
    tellMembers(world, conversation, (person) => ({
      type: 'conversation',
      conversation: describe(conversation, person),
    }))
  }

  const hear = (world: World, line: Line, text: string) => {
    if (text === TALK_PING) return line.socket.send(TALK_PONG)
    const { person, spaceId } = line
    const { conversations, lines, calls } = talkOf(world)
    const mine = conversations.filter((one) => one.spaceId === spaceId && one.members.includes(person.id))
    const frame = fieldsOf(parseJson(text))
    const conversation = mine.find((one) => one.id === frame.conversationId)
    switch (frame.type) {
      case 'hello':
        tell(line, { type: 'you', userId: person.id })
        // An app that was away may still take a call for ringing that has ended since.
        for (const call of calls) if (call.to === person.id) tell(line, callFrame(world, call))
        return
      case 'conversations':
        tell(line, { type: 'conversations', conversations: mine.map((one) => describe(one, person)) })
        return
      case 'history':
        if (!conversation) break
        tell(line, pageOf(conversation, number(frame.before), number(frame.after)))
        return
      case 'read':
        if (!conversation) break
        conversation.readAt.set(person.id, conversation.messages.at(-1)?.sentAt ?? 0)
        // The person's other devices count anew as well.
        for (const one of lines) {
          if (one.person === person) tell(one, { type: 'read', conversationId: conversation.id, unread: 0 })
        }
        return
      case 'say': {
        const said = filled(frame.text)?.trim()
        if (!conversation || !said) break
        say(world, conversation, person, said, rows(filled)(frame.mentions))
        return
      }
    }
    tell(line, { type: 'error', reason: 'bad_message' })
  }

  const join = ({ world, person }: Me, spaceId: string, socket: WebSocket) => {
    const { lines } = talkOf(world)
    const line = { person, spaceId, socket }
    lines.add(line)
    socket.on('message', (data, isBinary) => {
      if (!isBinary) hear(world, line, String(data))
    })
    socket.on('close', () => {
      lines.delete(line)
      tellPresence(world, spaceId)
    })
    tellPresence(world, spaceId)
  }

  return {
    routes: {
      'GET /api/talk/people': (_call, me) => {
        const { people } = needWorkspace(me)
        const answer = me.world.people
          .filter(({ id }) => people.includes(id))
          .map(({ id, name }) => ({ userId: id, name }))
        const { kind, secret } = me.credential
        const cookie = `${hub.phoneCookieName}=${secret}; Path=/; HttpOnly; SameSite=Strict`
        // The app asks this beside its socket, which cannot carry a paired phone's token.
        return Response.json(
          { people: answer },
          { headers: kind === 'device' ? { 'set-cookie': cookie } : undefined },
        )
      },
      'GET /api/talk/calls/status': () => Response.json({ configured: true, relay: false, iceServers: [] }),
    },

    sockets: {
      [`GET ${TALK_CONNECT_PATH}`]: (_call, me) => {
        const { id } = needWorkspace(me)
        return { open: (socket) => join(me, id, socket) }
      },
    },

    commands: {
      /** Lets a person write to a group, by its title, or to another person. People go by address, name or first name. */
      say: (world, from: string, to: string, text: string) => {
        const { conversations } = talkOf(world)
        const group = conversations.find(({ kind, title }) => kind === 'group' && title === to)
        const writer = findPerson(world, from)
        say(world, group ?? directOf(hub, world, conversations, writer, findPerson(world, to)), writer, text)
      },

      /** Lets a teammate call the account's person. */
      ring: (world, from: string) => {
        const call: Call = {
          callId: hub.makeId('call'),
          from: findPerson(world, from).id,
          to: world.people[0].id,
          mode: 'p2p',
          startedAt: world.now(),
          isOver: false,
        }
        talkOf(world).calls.push(call)
        tellCallee(world, call)
      },

      /** Ends every call that rings. */
      hangUp: (world) => {
        for (const call of talkOf(world).calls.filter(({ isOver }) => !isOver)) {
          call.isOver = true
          tellCallee(world, call)
        }
      },
    },
  } satisfies Area
}

function needWorkspace({ world, spaceId }: Me): Workspace {
  const found = world.workspaces.find((one) => one.id === spaceId)
  if (found) return found
  throw new Refusal(403, 'calls_require_org', 'Talk belongs to a workspace. Choose one first.')
}

/** Finds a person by address, name or first name. */
function findPerson(world: World, who: string): Person {
  const found = world.people.find(({ email, name }) => [email, name, name.split(' ')[0]].includes(who))
  if (!found) throw new Refusal(404, 'no_such_person', `Nobody in this world is called "${who}".`)
  return found
}

function callFrame(world: World, { isOver, ...call }: Call): HubFrame {
  if (isOver) return { type: 'ended', callId: call.callId, reason: 'hangup' }
  const fromName = world.people.find(({ id }) => id === call.from)?.name ?? ''
  return { type: 'incoming', call, fromName }
}

/** The conversation of two people, which begins with the first message. */
function directOf(hub: Hub, world: World, known: Conversation[], one: Person, other: Person): Conversation {
  const members = [one.id, other.id]
  const found = known.find((talk) => talk.kind === 'dm' && members.every((id) => talk.members.includes(id)))
  if (found) return found
  const space = world.workspaces.find(({ people }) => members.every((id) => people.includes(id)))
  if (!space || one === other) throw new Refusal(409, 'not_a_teammate', 'These two share no workspace.')
  const made = conversationOf(hub, { kind: 'dm', members, spaceId: space.id })
  known.push(made)
  return made
}

function conversationOf(
  hub: Hub,
  fields: Pick<Conversation, 'kind' | 'members' | 'spaceId'> & { title?: string },
): Conversation {
  return { id: hub.makeId('talk'), title: '', messages: [], readAt: new Map(), ...fields }
}

/** The conversation as one of its members sees it. */
function describe(
  { id, kind, title, members, messages, readAt }: Conversation,
  person: Person,
): TalkConversation {
  const last = messages.at(-1)
  const since = readAt.get(person.id) ?? 0
  const unread = messages.filter(({ from, sentAt }) => sentAt > since && from !== person.id)
  return {
    id,
    kind,
    title,
    members,
    lastText: last?.text ?? '',
    lastFrom: last?.from ?? '',
    lastAt: last?.sentAt ?? 0,
    unread: unread.length,
    mentions: unread.filter(({ mentions }) => mentions?.includes(person.id)).length,
  }
}

/** The first messages after a time, or the last ones before one or of all. */
function pageOf({ id, messages }: Conversation, before?: number, after?: number): HubFrame {
  if (after !== undefined) {
    const newer = messages.filter(({ sentAt }) => sentAt > after)
    const page = newer.slice(0, TALK_PAGE)
    return {
      type: 'history',
      conversationId: id,
      messages: page,
      more: page.length < newer.length,
      edge: 'newer',
    }
  }
  const older = before === undefined ? messages : messages.filter(({ sentAt }) => sentAt < before)
  const page = older.slice(-TALK_PAGE)
  return { type: 'history', conversationId: id, messages: page, more: page.length < older.length }
}

/** What was said before the world began: who wrote, how many minutes ago, and what. */
type Script = [from: Person, minutesAgo: number, text: string][]

function beginTalk(hub: Hub, world: World): Talk {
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
    conversation.readAt.set(owner.id, conversation.messages.at(-1 - unread)?.sentAt ?? 0)
    return conversation
  }

  return {
    lines: new Set(),
    around: [mira, hana, daniel],
    calls: [],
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
