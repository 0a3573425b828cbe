import type { TalkRoom } from '@corvane/core/talk/frames'
import { ROOM_CODE_ALPHABET, ROOM_CODE_LENGTH } from '@corvane/core/talk/limits'
import type { Call } from '../http'
import type { Hub } from '../hub'
import { escaped, page } from '../page'
import { type Line, tell, tellPeople } from './lines'

export interface Room {
  roomId: string
  title: string
  spaceId: string
  people: string[]
}

/** There is no media server behind this hub for a ticket to admit to. */
export const PRETENDED_TICKET = { pretended: true }

const describe = ({ roomId, title, people }: Room): TalkRoom => ({
  roomId,
  title,
  participants: people.map((userId) => ({ userId })),
})

/** The open rooms of one world, and who is in them. */
export class Rooms {
  private readonly open = new Set<Room>()

  constructor(
    private readonly hub: Hub,
    private readonly lines: Set<Line>,
  ) {}

  /** The room that a person is in. */
  of(personId: string): Room | undefined {
    return [...this.open].find(({ people }) => people.includes(personId))
  }

  begin(spaceId: string, title = ''): Room {
    const roomId = this.hub.makeCode(ROOM_CODE_LENGTH, ROOM_CODE_ALPHABET)
    const room = { roomId, title, spaceId, people: [] }
    this.open.add(room)
    return room
  }

  /** Only the given apps get a ticket, and open the room's page by it. */
  admit(room: Room, people: string[], apps: Line[]): void {
    room.people = [...new Set([...room.people, ...people])]
    for (const app of apps) tell(app, { type: 'roomJoined', room: describe(room), join: PRETENDED_TICKET })
    this.announce(room)
  }

  leave(room: Room, personId: string): void {
    room.people = room.people.filter((id) => id !== personId)
    tellPeople(this.lines, room.spaceId, [personId], { type: 'roomLeft', roomId: room.roomId })
    this.announce(room)
  }

  close(room: Room): void {
    if (!this.open.delete(room)) return
    tellPeople(this.lines, room.spaceId, room.people, { type: 'roomGone', roomId: room.roomId })
  }

  announce(room: Room): void {
    tellPeople(this.lines, room.spaceId, room.people, { type: 'room', room: describe(room) })
  }
}

export function roomPage({ params, url }: Call): Response {
  const name = url.searchParams.get('n')
  return page(
    'In a room',
    `<p>This is room <strong>${escaped(params.id ?? '')}</strong>${name ? `, which you enter as <strong>${escaped(name)}</strong>` : ''}.</p>
<p>This hub only pretends: its rooms carry no sound and no picture. Go back to the app to leave the room.</p>`,
  )
}
