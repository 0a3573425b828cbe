/*
 * Builds the requests below a workspace's `/hub` door and shapes what comes back. `get` and `post`
 * put the path behind the workspace id and pass the call through `freshDoor`; the reads then go
 * through a reader that names the expected fields and leaves list entries as the runner sent them,
 * while the two posts hand on the answer unread.
 */
import { encoded } from '../../http'
import { block, field, isTrue, number, or } from '../../read'
import { freshDoor, type RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given, sentRows } from './shapes'

export interface RoundtableRequest {
  room: string
  question: string
  seats: unknown[]
  rounds?: number
  summarist?: string
  paths?: string[]
}

const links = block({
  present: isTrue,
  agents: sentRows,
  links: sentRows,
  model: isTrue,
  unclaimed: or(number, 0),
})

/** The rooms in which the agents of a workspace talk. */
export function roomDoors({ call }: RunnerRequests) {
  const get = (id: string, path: string) => freshDoor(call('GET', doorOf(id, `/hub${path}`)))
  const post = (id: string, path: string, body: object) =>
    freshDoor(call('POST', doorOf(id, `/hub${path}`), { body }))
  return {
    listHubRooms: (id: string) => get(id, '/rooms').then(block({ present: isTrue, rooms: sentRows })),
    hubThread: (id: string, room: string) =>
      get(id, encoded`/rooms/${room}`).then(field('messages', sentRows)),
    hubSay: (id: string, room: string, text: string, kind?: string) =>
      post(id, encoded`/rooms/${room}`, { text, kind: given(kind) }),
    hubLinks: (id: string) => get(id, '/links').then(links),
    hubSeats: (id: string) =>
      get(id, '/seats').then(block({ seats: sentRows, broken: sentRows, suggest: sentRows })),
    // `seats` goes out even when it is empty, but `rounds: 0` or `paths: []` becomes undefined
    // through `given`, so neither can be used to ask for "none".
    startRoundtable: (id: string, { room, question, seats, rounds, summarist, paths }: RoundtableRequest) =>
      post(id, '/roundtable', {
        room,
        question,
        seats,
        rounds: given(rounds),
        summarist: given(summarist),
        paths: given(paths),
      }),
  }
}
