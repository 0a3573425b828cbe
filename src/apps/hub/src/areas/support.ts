import type { Area } from '../area'
import { type Call, fieldsOf, Refusal, textOf } from '../http'
import type { Hub } from '../hub'
import { perWorld, type World } from '../world'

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
  const message = textOf((await fieldsOf(call)).message).trim()
  if (!message) throw new Refusal(400, 'empty_message', 'Write something first.')
  if (message.length > MESSAGE_CHARS)
    throw new Refusal(400, 'long_message', 'That is too long for one message.')
  return message
}

/** Conversations with the service's team. The hub says that it has none; only a test answers for it. */
export function support(hub: Hub) {
  /** In the order of their last messages. */
  const threadsOf = perWorld(() => new Map<string, Thread>())

  function find(world: World, id = ''): Thread {
    const thread = threadsOf(world).get(id)
    if (!thread) throw new Refusal(404, 'thread_not_found', 'No such conversation.')
    return thread
  }

  function write(world: World, thread: Thread, from: 'you' | 'team', body: string, status: string): Thread {
    thread.messages.push({ id: hub.makeId('message'), from, at: new Date(world.now()).toISOString(), body })
    thread.status = status
    threadsOf(world).delete(thread.id)
    threadsOf(world).set(thread.id, thread)
    return thread
  }

  return {
    routes: {
      'GET /api/support/threads/mine': (_call, { world }) =>
        Response.json({ threads: [...threadsOf(world).values()].reverse() }),
      'POST /api/support/threads': async (call, { world }) => {
        const message = await messageOf(call)
        const subject = message.split('\n')[0]!.slice(0, SUBJECT_CHARS)
        const thread = { id: hub.makeId('thread'), subject, status: 'new', messages: [] }
        write(world, thread, 'you', message, 'new')
        return Response.json({ thread: write(world, thread, 'team', NO_TEAM, 'new') })
      },
      'POST /api/support/threads/:id/messages': async (call, { world }) => {
        const message = await messageOf(call)
        const thread = find(world, call.params.id)
        if (thread.status === 'closed')
          throw new Refusal(409, 'thread_closed', 'This conversation is closed.')
        return Response.json({
          thread: write(world, thread, 'you', message, thread.status === 'new' ? 'new' : 'assigned'),
        })
      },
    },
    commands: {
      /** The team answers in the conversation that was last written in. */
      answerSupport: (world, body: string, status: string = 'waiting_user') =>
        write(world, find(world, [...threadsOf(world).keys()].at(-1)), 'team', body, status),
    },
  } satisfies Area
}
