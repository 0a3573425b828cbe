/*
 * Tests team talk from the outside, over real sockets to one hub that all the tests share. A test
 * signs in an account, dials with its headers, sends frames and awaits the answers by their type,
 * while the hub's control plays the teammates. The tests cover unread counts, membership, paging,
 * ringing, rooms and who may connect.
 */
import { once } from 'node:events'
import type { HubFrame } from '@corvane/core/talk/frames'
import { WebSocket } from 'ws'
import { asCookie, startTestHub, type TestHub } from '../testHub'

let hub: TestHub
beforeAll(async () => {
  hub = await startTestHub()
})
afterAll(() => hub.close())

const workspace = 'Northlight Studio'

/** A socket to the talk hub; `next` gives the next frame of a kind. */
async function dial(headers: Record<string, string>) {
  const socket = new WebSocket(`${hub.url.replace('http', 'ws')}/api/talk/connect`, { headers })
  // Frames are kept from before the socket opens, so a test can ask for one that arrived earlier.
  const seen: HubFrame[] = []
  socket.on('message', (data) => seen.push(JSON.parse(String(data))))
  await once(socket, 'open')
  const send = (frame: object) => socket.send(JSON.stringify(frame))
  send({ type: 'hello', surface: 'mobile', deviceId: 'm-1' })
  return {
    socket,
    send,
    // Takes the oldest kept frame of the type out of the list and leaves the other types for later
    // calls. Each frame is thus given once, and two calls for "message" give two messages. If no
    // such frame comes, the promise stays pending and the test runs into its time limit.
    next: async <Type extends HubFrame['type']>(type: Type): Promise<Extract<HubFrame, { type: Type }>> => {
      for (;;) {
        const at = seen.findIndex((frame) => frame.type === type)
        if (at >= 0) return seen.splice(at, 1)[0] as Extract<HubFrame, { type: Type }>
        // The listener that fills the list was added first, so it has stored the new frame by the
        // time this wait ends and the search runs again.
        await once(socket, 'message')
      }
    },
  }
}

/**
 * The tests that call this each pass another name, so they work with different accounts on the
 * shared hub.
 */
async function account(name: string) {
  const control = hub.control(`${name}@corvane.example`)
  const headers = asCookie(await control.signIn({ workspace }))
  return { control, headers, line: await dial(headers) }
}

test('what a teammate writes is unread until the person has read it, on every device', async () => {
  const { control, headers, line } = await account('reader')
  const other = await dial(headers)
  line.send({ type: 'conversations' })
  const { conversations } = await line.next('conversations')
  // The count before is kept because the conversation may already have unread messages; the test
  // then checks for one more, not for a fixed number.
  const before = conversations.find(({ title }) => title === 'Northlight film')!

  await control.say('Mira', 'Northlight film', 'Dailies at four?')
  expect((await line.next('message')).message).toMatchObject({
    text: 'Dailies at four?',
    conversationId: before.id,
  })
  expect((await line.next('conversation')).conversation).toMatchObject({
    id: before.id,
    unread: before.unread + 1,
  })
  // The first socket marks the conversation as read, and the second one of the same person must
  // hear of it.
  line.send({ type: 'read', conversationId: before.id })
  expect(await other.next('read')).toMatchObject({ conversationId: before.id, unread: 0 })
  // Asking again shows that the count of 0 is also in the list, and not just in the frame.
  line.send({ type: 'conversations' })
  expect((await line.next('conversations')).conversations).toContainEqual(
    expect.objectContaining({ id: before.id, unread: 0 }),
  )
})

test('two people of a workspace talk, and nobody else hears them', async () => {
  const { control, line } = await account('writer')
  // The first person is the account's own, so it is skipped here.
  const [, mira, tomas] = await control.people()
  const asMate = async (email: string) => dial(asCookie(await control.signIn({ workspace, email })))
  const [miraLine, tomasLine] = [await asMate(mira!.email), await asMate(tomas!.email)]
  line.send({ type: 'conversations' })
  const { conversations } = await line.next('conversations')
  const { id } = conversations.find(({ kind, members }) => kind === 'dm' && members.includes(mira!.id))!

  // Tomas is no member of this direct conversation, so the hub must refuse his message even though
  // he knows its id.
  tomasLine.send({ type: 'say', conversationId: id, text: 'May I?' })
  expect(await tomasLine.next('error')).toEqual({ type: 'error', reason: 'bad_message' })
  line.send({ type: 'say', conversationId: id, text: 'On my way' })
  expect((await miraLine.next('message')).message.text).toBe('On my way')
  // The history is read after a message that did arrive, and must not hold the refused one.
  miraLine.send({ type: 'history', conversationId: id })
  expect((await miraLine.next('history')).messages.map(({ text }) => text)).not.toContain('May I?')
})

test('a feed comes in pages', async () => {
  const { control, line } = await account('pages')
  for (let count = 1; count <= 60; count += 1) await control.say('Hana', control.account, `${count}`)
  // Any of the 60 messages would do here: the frame is needed for its conversation id.
  const { conversationId } = (await line.next('message')).message
  const ask = async (range: object) => {
    line.send({ type: 'history', conversationId, ...range })
    const { messages, more, edge } = await line.next('history')
    return { first: messages[0]!, last: messages.at(-1)!, more, edge }
  }
  // With no range the newest 50 of the 60 come, from 11 to 60, and ten older ones remain.
  const newest = await ask({})
  expect(newest).toMatchObject({ first: { text: '11' }, last: { text: '60' }, more: true })
  // The bound itself is left out: before message 11 come 1 to 10, and nothing is older.
  const oldest = await ask({ before: newest.first.sentAt })
  expect(oldest).toMatchObject({ first: { text: '1' }, last: { text: '10' }, more: false })
  // After message 1 come the next 50, from 2 to 51. Here "more" speaks of the newer side, where 52
  // to 60 remain.
  expect(await ask({ after: oldest.first.sentAt })).toMatchObject({
    first: { text: '2' },
    last: { text: '51' },
    more: true,
    edge: 'newer',
  })
})

test('an app that comes later hears of a ring, and of its end', async () => {
  const { control, headers, line } = await account('callee')
  await control.ring('Mira')
  const { call, fromName } = await line.next('incoming')
  expect(fromName).toBe('Mira Lindqvist')
  // This socket opens while the call is ringing, and must be told of it without asking.
  const late = await dial(headers)
  expect((await late.next('incoming')).call).toEqual(call)
  late.socket.close()
  await control.hangUp()
  const ended = { type: 'ended', callId: call.callId, reason: 'hangup' }
  expect(await line.next('ended')).toEqual(ended)
  // A socket that opens after the call has ended still gets its end, so an app that was away can
  // stop ringing.
  expect(await (await dial(headers)).next('ended')).toEqual(ended)
})

test('two people ring each other into a room, which closes when one leaves; nobody else, and no frame, disturbs them', async () => {
  const { control, line } = await account('caller')
  const [me, mira, tomas] = await control.people()
  const asMate = async (email: string) => dial(asCookie(await control.signIn({ workspace, email })))
  const [miraLine, tomasLine] = [await asMate(mira!.email), await asMate(tomas!.email)]
  line.send({ type: 'ring', to: mira!.id })
  const { callId } = (await miraLine.next('incoming')).call
  // Tomas is not part of this call, so accepting it by its id must fail.
  tomasLine.send({ type: 'accept', callId })
  expect((await tomasLine.next('error')).reason).toBe('call_not_ringing')
  // Mira is already being rung, so a second caller hears that she is busy.
  tomasLine.send({ type: 'ring', to: mira!.id })
  expect((await tomasLine.next('declined')).reason).toBe('busy')

  miraLine.send({ type: 'accept', callId })
  expect((await line.next('joined')).call.mode).toBe('p2p')
  line.send({ type: 'signal', callId, signal: { kind: 'offer' } })
  expect(await miraLine.next('signal')).toMatchObject({ from: me!.id, signal: { kind: 'offer' } })

  // The frame is put together as text, with 10,000 arrays inside each other. The hub must answer
  // with an error and keep the socket and the call, which the steps below go on using.
  const levels = 10_000
  const deep = `${'['.repeat(levels)}${']'.repeat(levels)}`
  line.socket.send(`{ "type": "signal", "callId": "${callId}", "signal": ${deep} }`)
  expect((await line.next('error')).reason).toBe('bad_message')

  // Both parties ask for the relay and must land in the same room, after which the call's mode is
  // "room" and no longer "p2p".
  for (const party of [line, miraLine]) party.send({ type: 'callRelay', callId })
  const { room } = await line.next('roomJoined')
  expect((await miraLine.next('roomJoined')).room).toEqual(room)
  expect((await line.next('joined')).call.mode).toBe('room')
  // The query holds "<b>" in encoded form. The page must show it as text, so its brackets have to
  // come back as character references.
  expect((await hub.ask(`/m/${room.roomId}?n=%3Cb%3E`)).text).toContain('&#60;b&#62;')
  // One party leaving is enough: the other hears that the room is gone and the call has ended, and
  // finds a line with its length in the conversation.
  line.send({ type: 'roomLeave', roomId: room.roomId })
  await miraLine.next('roomGone')
  expect(await miraLine.next('ended')).toMatchObject({ callId })
  expect((await miraLine.next('message')).message.text).toMatch(/Call · \d+ sec/)
})

test('only people of a workspace get in; a paired phone does by its cookie', async () => {
  const control = hub.control('door@corvane.example')
  const refused = async (headers: Record<string, string>) => {
    const socket = new WebSocket(`${hub.url.replace('http', 'ws')}/api/talk/connect`, { headers })
    // The event passes the request and then the response, and the status is read from the second.
    const [, answer] = await once(socket, 'unexpected-response')
    return answer.statusCode
  }
  const signedIn = asCookie(await control.signIn({ workspace }))
  // No session gives 401. A session gives 403 when the request comes from a foreign origin, or
  // when no workspace was chosen.
  expect(await refused({})).toBe(401)
  expect(await refused({ ...signedIn, origin: 'https://evil.example' })).toBe(403)
  expect(await refused(asCookie(await control.signIn()))).toBe(403)

  const headers = { authorization: `Bearer ${await control.token('device', { workspace })}` }
  const people = await hub.ask('/api/talk/people', { headers })
  expect(JSON.parse(people.text).people).toHaveLength(4)
  // The part before the first semicolon is the name and value, which is what a client sends back.
  const cookie = String(people.headers['set-cookie']).split(';')[0]!
  const { socket } = await dial({ cookie })
  // The cookie opens the talk socket, but on another route it does not stand in for the token.
  expect((await hub.ask('/api/nodes', { headers: { cookie } })).status).toBe(401)
  socket.close()
})
