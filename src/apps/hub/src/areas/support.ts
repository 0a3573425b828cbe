/*
 * Holds each person's support conversations in memory and lets them list, open and continue them.
 * Both routes that take a message check it first and then store it through one function, which
 * also sets the status and moves the conversation to the end of the person's map. That order is
 * what the list and the team's command rely on to find the latest conversation.
 */
import type { Area } from '../area'
import { bodyOf, type Call, HttpError, textOf } from '../http'
import type { Hub } from '../hub'
import { type Owner, ownerOf, perPerson } from '../world'

interface Thread {
  id: string
  subject: string
  status: string
  messages: { id: string; from: 'you' | 'team'; at: string; body: string }[]
}

const MESSAGE_CHARS = 4000
const SUBJECT_CHARS = 80
const NO_TEAM = 'The local hub only pretends to have a team: nobody reads this.'

async function messageOf(call: Call): Promise<string> {
  // Trimming comes before both checks, so a message of blanks counts as empty and outer blanks
  // don't count towards the limit. Exactly 4000 characters still pass.
  const message = textOf((await bodyOf(call)).message).trim()
  if (!message) throw new HttpError(400, 'empty_message', 'Write something first.')
  if (message.length > MESSAGE_CHARS)
    throw new HttpError(400, 'long_message', 'That is too long for one message.')
  return message
}

/** Conversations with the service's team. The hub says that it has none; only a test answers for it. */
export function support(hub: Hub) {
  /** In the order of their last messages. */
  const threadsOf = perPerson(() => new Map<string, Thread>())

  function find(me: Owner, id = ''): Thread {
    const thread = threadsOf(me).get(id)
    if (!thread) throw new HttpError(404, 'thread_not_found', 'No such conversation.')
    return thread
  }

  function write(me: Owner, thread: Thread, from: 'you' | 'team', body: string, status: string): Thread {
    thread.messages.push({
      id: hub.makeId('message'),
      from,
      at: new Date(me.world.now()).toISOString(),
      body,
    })
    thread.status = status
    // Setting a key that a Map already holds keeps its old place. Deleting it first moves the
    // conversation to the end, which keeps the map in the order of last messages.
    threadsOf(me).delete(thread.id)
    threadsOf(me).set(thread.id, thread)
    return thread
  }

  return {
    routes: {
      'GET /api/support/threads/mine': (_call, me) =>
        Response.json({ threads: [...threadsOf(me).values()].reverse() }),
      'POST /api/support/threads': async (call, me) => {
        const message = await messageOf(call)
        // The message is trimmed, so its first line has text in it; a long one is cut to 80
        // characters.
        const subject = message.split('\n')[0]!.slice(0, SUBJECT_CHARS)
        const thread = { id: hub.makeId('thread'), subject, status: 'new', messages: [] }
        write(me, thread, 'you', message, 'new')
        return Response.json({ thread: write(me, thread, 'team', NO_TEAM, 'new') })
      },
      'POST /api/support/threads/:id/messages': async (call, me) => {
        const message = await messageOf(call)
        const thread = find(me, call.params.id)
        if (thread.status === 'closed')
          throw new HttpError(409, 'thread_closed', 'This conversation is closed.')
        // A new conversation stays new while the person adds to it; one with another status, such
        // as "waiting_user", goes to "assigned".
        return Response.json({
          thread: write(me, thread, 'you', message, thread.status === 'new' ? 'new' : 'assigned'),
        })
      },
    },
    commands: {
      /** The team answers in the conversation that was last written in. */
      answerSupport: (world, body: string, status: string = 'waiting_user') => {
        const me = ownerOf(world)
        // The last key is the conversation written in last. Without one the key is undefined, and
        // find answers with its 404.
        return write(me, find(me, [...threadsOf(me).keys()].at(-1)), 'team', body, status)
      },
    },
  } satisfies Area
}
