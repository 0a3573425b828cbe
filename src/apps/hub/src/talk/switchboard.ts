import type { Fields } from '@corvane/core/json'
import { callEndedNotice, MISSED_CALL_NOTICE } from '@corvane/core/talk/callNotice'
import type { HubFrame, TalkCall } from '@corvane/core/talk/frames'
import { textOf } from '../http'
import type { Hub } from '../hub'
import type { World } from '../world'
import { isBlockedBetween } from './blocks'
import { type Line, tell, tellPeople } from './lines'
import { PRETENDED_TICKET, type Room, Rooms } from './rooms'

const RING_MS = 45_000
/** How long a teammate whom the hub plays takes to pick up. */
const PICK_UP_MS = 3000
const LIMIT_MS = 10 * 60_000
const WARNING_MS = 60_000

interface Call {
  record: TalkCall
  spaceId: string
  /** The app with which each party placed or took the call. */
  apps: Map<string, Line>
  answeredAt: number | null
  /** Why it is over. */
  end: string | null
  /** The room in which the call goes on. */
  room: Room | null
  /** It calls somebody into a room that was there before. */
  isInvitation: boolean
  timer?: NodeJS.Timeout
}

interface Surroundings {
  lines: Set<Line>
  /** Whether the hub answers for a teammate who has no app open. */
  plays(personId: string): boolean
  /** Writes into the conversation of a call's two people. */
  note(call: TalkCall, text: string): void
  onBusyChange(spaceId: string): void
}

const partiesOf = ({ record }: Call) => [record.from, record.to]

/** The calls of one world. An app without direct media asks for a relay, which moves its call into a room. */
export class Switchboard {
  private readonly calls: Call[] = []
  private readonly rooms: Rooms

  constructor(
    private readonly hub: Hub,
    private readonly world: World,
    private readonly around: Surroundings,
  ) {
    this.rooms = new Rooms(hub, around.lines)
  }

  isBusy(personId: string): boolean {
    return Boolean(this.rooms.of(personId)) || this.going.some((call) => partiesOf(call).includes(personId))
  }

  /** Tells an app what it has missed: it may still take a call for ringing that has ended since. */
  greet(line: Line): void {
    const { id } = line.person
    for (const call of this.calls) {
      const { record, end, spaceId } = call
      if (spaceId !== line.spaceId || !partiesOf(call).includes(id)) continue
      // Always "hangup": the app would show a notice for the real reason, long after the call.
      if (end) tell(line, { type: 'ended', callId: record.callId, reason: 'hangup' })
      else if (call.answeredAt === null && record.to === id) tell(line, this.incoming(call))
    }
    const room = this.rooms.of(id)
    if (room) this.rooms.announce(room)
  }

  /** Takes a frame of calls or rooms; false for any other. */
  hear(line: Line, frame: Fields): boolean {
    const { person, spaceId } = line
    const refuse = (reason: string) => tell(line, { type: 'error', reason })
    const call = this.going.find(
      (one) => one.record.callId === frame.callId && partiesOf(one).includes(person.id),
    )
    const ringsHere = call?.answeredAt === null && call.record.to === person.id
    const isLive = call && call.answeredAt !== null
    const mine = this.rooms.of(person.id)
    const room = mine?.roomId === frame.roomId ? mine : undefined
    switch (frame.type) {
      case 'ring':
        this.dial(line, textOf(frame.to), null)
        break
      case 'accept':
        if (ringsHere) this.answer(call, line)
        else refuse('call_not_ringing')
        break
      case 'decline':
        if (ringsHere) this.decline(call, textOf(frame.reason))
        break
      case 'cancel':
      case 'leave':
        if (call) this.end(call, 'hangup')
        break
      case 'signal': {
        if (!isLive) break
        const other = partiesOf(call).filter((id) => id !== person.id)
        const { callId } = call.record
        this.tellApps(call, other, { type: 'signal', callId, from: person.id, signal: frame.signal })
        break
      }
      case 'callRelay':
        if (isLive) this.relay(call)
        else refuse('call_not_live')
        break
      case 'roomOpen':
        this.rooms.admit(mine ?? this.rooms.begin(spaceId, textOf(frame.title)), [person.id], [line])
        this.around.onBusyChange(spaceId)
        break
      case 'roomInvite':
        if (room) this.dial(line, textOf(frame.to), room)
        else refuse('room_gone')
        break
      case 'roomAsk':
        if (room) this.rooms.announce(room)
        else tell(line, { type: 'roomGone', roomId: textOf(frame.roomId) })
        break
      case 'roomLeave':
        if (room) this.leaveRoom(room, person.id)
        else tell(line, { type: 'roomLeft', roomId: textOf(frame.roomId) })
        break
      default:
        return false
    }
    return true
  }

  /** Rings every app of the callee. */
  ring(spaceId: string, from: string, to: string, room: Room | null = null): Call {
    const mode = room ? 'room' : 'p2p'
    const call: Call = {
      record: { callId: this.hub.makeId('call'), from, to, mode, startedAt: this.world.now() },
      spaceId,
      apps: new Map(),
      answeredAt: null,
      end: null,
      room,
      isInvitation: room !== null,
    }
    this.calls.push(call)
    tellPeople(this.around.lines, spaceId, [to], this.incoming(call))
    if (this.around.plays(to)) this.after(call, PICK_UP_MS, () => this.answer(call))
    else this.after(call, RING_MS, () => this.end(call, 'no-answer'))
    this.around.onBusyChange(spaceId)
    return call
  }

  endAll(): void {
    for (const call of this.going) this.end(call, 'hangup')
  }

  private get going(): Call[] {
    return this.calls.filter(({ end }) => end === null)
  }

  private dial(line: Line, to: string, room: Room | null) {
    const { person, spaceId } = line
    const team = this.world.workspaces.find(({ id }) => id === spaceId)?.people ?? []
    if (to === person.id) return tell(line, { type: 'error', reason: 'cannot_call_yourself' })
    if (!team.includes(to)) return tell(line, { type: 'error', reason: 'not_a_teammate' })
    if (isBlockedBetween(this.world, [person.id, to])) return tell(line, { type: 'error', reason: 'blocked' })
    if (this.isBusy(to) || (!room && this.isBusy(person.id))) {
      return tell(line, { type: 'declined', callId: this.hub.makeId('call'), reason: 'busy' })
    }
    const call = this.ring(spaceId, person.id, to, room)
    if (room) return
    call.apps.set(person.id, line)
    tell(line, { type: 'ringing', call: call.record })
  }

  private answer(call: Call, line?: Line): void {
    const { record, room, spaceId } = call
    call.answeredAt = this.world.now()
    if (line) call.apps.set(record.to, line)
    const joined: HubFrame = { type: 'joined', call: record, join: PRETENDED_TICKET }
    // The callee's other apps learn from it that they may stop ringing.
    tellPeople(this.around.lines, spaceId, [record.to], joined)
    if (room) {
      clearTimeout(call.timer)
      this.rooms.admit(room, [record.to], line ? [line] : [])
      return
    }
    this.tellApps(call, [record.from], joined)
    this.after(call, LIMIT_MS - WARNING_MS, () => {
      this.tellApps(call, partiesOf(call), { type: 'callEnding', callId: record.callId, inMs: WARNING_MS })
      this.after(call, WARNING_MS, () => this.end(call, 'limit'))
    })
  }

  private decline(call: Call, reason: string): void {
    this.tellApps(call, [call.record.from], { type: 'declined', callId: call.record.callId, reason })
    this.end(call, 'declined')
  }

  /** The apps of both parties ask for this; the first request moves both into a room. */
  private relay(call: Call): void {
    if (call.room) return
    call.room = this.rooms.begin(call.spaceId)
    call.record = { ...call.record, mode: 'room' }
    const parties = partiesOf(call)
    this.rooms.admit(call.room, parties, this.appsOf(call, parties))
    this.tellApps(call, parties, { type: 'joined', call: call.record, join: PRETENDED_TICKET })
  }

  private leaveRoom(room: Room, personId: string): void {
    this.rooms.leave(room, personId)
    const isDeserted = room.people.every((id) => this.around.plays(id))
    for (const call of this.going.filter((one) => one.room === room)) {
      if (isDeserted || !call.isInvitation || call.record.to === personId) this.end(call, 'hangup')
    }
    if (isDeserted) this.rooms.close(room)
    this.around.onBusyChange(room.spaceId)
  }

  private end(call: Call, reason: string): void {
    const { record, spaceId, room, answeredAt } = call
    clearTimeout(call.timer)
    call.end = reason
    const told = call.isInvitation ? [record.to] : partiesOf(call)
    if (!call.isInvitation) {
      if (room) this.rooms.close(room)
      const text = answeredAt === null ? MISSED_CALL_NOTICE : callEndedNotice(this.world.now() - answeredAt)
      if (reason !== 'declined') this.around.note(record, text)
    }
    tellPeople(this.around.lines, spaceId, told, { type: 'ended', callId: record.callId, reason })
    this.around.onBusyChange(spaceId)
  }

  private incoming({ record }: Call): HubFrame {
    const fromName = this.world.people.find(({ id }) => id === record.from)?.name ?? ''
    return { type: 'incoming', call: record, fromName }
  }

  /** The apps that are in a call. When a party's app has connected anew since, all apps of that person count. */
  private appsOf({ apps, spaceId }: Call, people: string[]): Line[] {
    const { lines } = this.around
    return [...lines].filter((line) => {
      const own = apps.get(line.person.id)
      const isChosen = own && lines.has(own) ? own === line : line.spaceId === spaceId
      return people.includes(line.person.id) && isChosen
    })
  }

  private tellApps(call: Call, people: string[], frame: HubFrame): void {
    for (const app of this.appsOf(call, people)) tell(app, frame)
  }

  /** Each call has one timer: what it waits for next replaces what it waited for. */
  private after(call: Call, ms: number, action: () => void): void {
    clearTimeout(call.timer)
    call.timer = setTimeout(action, ms).unref()
  }
}
