/*
 * Serves team talk to signed-in people and lets commands act as their teammates. The routes and
 * the socket first settle which workspace the session is in, and the conversations are then
 * narrowed to those the person is a member of. Live traffic, stored conversations and calls belong
 * to the exchange, which the socket joins and the commands call into. The commands take a world
 * and no session, so they look people up by name in the whole world.
 */
import { MINUTE_MS } from '@corvane/core/durations'
import { TALK_CONNECT_PATH } from '@corvane/core/talk/frames'
import type { Area } from '../area'
import { bodyOf, HttpError } from '../http'
import type { Hub, Me } from '../hub'
import { blockRoutes } from '../talk/blocks'
import { directOf } from '../talk/conversations'
import { talkExchange } from '../talk/exchange'
import { roomPage } from '../talk/rooms'
import { searchIn } from '../talk/search'
import type { Person, Workspace, World } from '../world'

/** Team talk: the conversations of each workspace, who is on line, and who rings. */
export function talk(hub: Hub) {
  const { talkOf, callsOf, say, join } = talkExchange(hub)

  // Search and reports both go through this filter, so neither reaches a conversation of another
  // workspace or one without this person. Without a workspace it throws a 403.
  const conversationsOf = (me: Me) => {
    const { id } = needWorkspace(me)
    return talkOf(me.world).conversations.filter(
      ({ spaceId, members }) => spaceId === id && members.includes(me.person.id),
    )
  }

  return {
    open: { 'GET /m/:id': roomPage },

    routes: {
      ...blockRoutes,
      'GET /api/talk/search': ({ url }, me) =>
        Response.json(searchIn(conversationsOf(me), url.searchParams.get('q') ?? '')),
      'POST /api/talk/report': async (call, me) => {
        const { messageId } = await bodyOf(call)
        if (!conversationsOf(me).some(({ messages }) => messages.some(({ id }) => id === messageId)))
          throw new HttpError(404, 'no_such_message', 'None of your conversations holds this message.')
        return Response.json({ ok: true, note: 'This hub only pretends: nobody reads its reports.' })
      },
      'GET /api/talk/people': (_call, me) => {
        const { people } = needWorkspace(me)
        const answer = me.world.people
          .filter(({ id }) => people.includes(id))
          .map(({ id, name }) => ({ userId: id, name }))
        // The credential's secret goes into the cookie, which is sent to a paired device alone;
        // other sessions get no such header.
        const { kind, secret } = me.credential
        const cookie = `${hub.phoneCookieName}=${secret}; Path=/; HttpOnly; SameSite=Strict`
        // The app asks this beside its socket, which cannot carry a paired phone's token.
        return Response.json(
          { people: answer },
          { headers: kind === 'device' ? { 'set-cookie': cookie } : undefined },
        )
      },
      'GET /api/talk/calls/status': () => Response.json({ configured: true, relay: true, iceServers: [] }),
    },

    sockets: {
      [`GET ${TALK_CONNECT_PATH}`]: (_call, me) => {
        // The workspace is checked before the handlers are returned, so without one this throws
        // and the socket never joins.
        const { id } = needWorkspace(me)
        return { open: (socket) => join(me, id, socket) }
      },
    },

    commands: {
      /** Lets a person write to a group, by its title, or to another person. People go by address, name or first name. */
      say: (world, from: string, to: string, text: string) => {
        const { conversations } = talkOf(world)
        // A group's title is tried first, so it wins over a person of the same name. If no group
        // matches, the name must belong to a person, or findPerson throws a 404.
        const group = conversations.find(({ kind, title }) => kind === 'group' && title === to)
        const writer = findPerson(world, from)
        say(world, group ?? directOf(hub, world, conversations, writer, findPerson(world, to)), writer, text)
      },

      /** Puts so many earlier messages in front of a group's own, by its members in turn. */
      lengthen: (world, title: string, count: number) => {
        const group = talkOf(world).conversations.find((one) => one.title === title)
        if (!group) throw new HttpError(404, 'no_such_group', `No group is called "${title}".`)
        // The new messages must end before the oldest one there is, or before now if the
        // conversation is empty.
        const until = group.messages[0]?.sentAt ?? world.now()
        // They are a minute apart, oldest first: with a count of 3 they lie 3, 2 and 1 minutes
        // before that point. The remainder by 3 adds none, one or two extra sentences, so the
        // texts differ in length.
        const earlier = Array.from({ length: count }, (_, n) => ({
          id: hub.makeId('message'),
          conversationId: group.id,
          from: group.members[n % group.members.length] ?? '',
          text: `Take ${n + 1} is rendered.${' The light holds through the whole shot.'.repeat(n % 3)}`,
          sentAt: until - (count - n) * MINUTE_MS,
          replies: 0,
          reactions: [],
        }))
        group.messages = [...earlier, ...group.messages]
      },

      /** Lets a teammate call the account's person. */
      ring: (world, from: string) => {
        // The order matters to the call below: the caller comes first, then the world's first
        // person, who is the one being rung.
        const members = [findPerson(world, from).id, world.people[0].id] as const
        const space = world.workspaces.find(({ people }) => members.every((id) => people.includes(id)))
        if (!space) throw new HttpError(409, 'not_a_teammate', 'These two share no workspace.')
        callsOf(world).ring(space.id, ...members)
      },

      /** Ends every call. */
      hangUp: (world) => callsOf(world).endAll(),
    },
  } satisfies Area
}

/**
 * A session without a workspace and one whose workspace no longer exists in this world end in the
 * same 403.
 */
function needWorkspace({ world, spaceId }: Me): Workspace {
  const found = world.workspaces.find((one) => one.id === spaceId)
  if (found) return found
  throw new HttpError(403, 'calls_require_org', 'Talk belongs to a workspace. Choose one first.')
}

/** Finds a person by address, name or first name. */
function findPerson(world: World, who: string): Person {
  // The match is exact, capitals included. If two people share a first name, the earlier one in
  // the world's list is found.
  const found = world.people.find(({ email, name }) => [email, name, name.split(' ')[0]].includes(who))
  if (!found) throw new HttpError(404, 'no_such_person', `Nobody in this world is called "${who}".`)
  return found
}
