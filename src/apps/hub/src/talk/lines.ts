import type { HubFrame } from '@corvane/core/talk/frames'
import type { WebSocket } from 'ws'
import type { Person } from '../world'

/** A person's app that is on line, in the workspace it looks at. */
export interface Line {
  person: Person
  spaceId: string
  socket: WebSocket
}

export const tell = (line: Line, frame: HubFrame) => line.socket.send(JSON.stringify(frame))

/** Tells each app that these people have open in a workspace. */
export function tellPeople(lines: Set<Line>, spaceId: string, people: string[], frame: HubFrame): void {
  for (const line of lines) {
    if (line.spaceId === spaceId && people.includes(line.person.id)) tell(line, frame)
  }
}
