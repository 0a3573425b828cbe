/*
 * Checks what the voice doors send and how they read what comes back. Requests go either to a fake
 * service, which records them, or to a fetch given in the options, which answers with a prepared
 * response. The stream reader and the line parser are also called directly, for cuts, aborts and
 * odd fields that are easier to make by hand.
 */
import { ReadableStream } from 'node:stream/web'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { recordingContentType } from '../voiceService'
import { sceneDoor, speakDoor, type TurnInput, turnDoor } from './voiceDoors'
import { parseVoiceEvent, readVoiceStream, type VoiceEvent } from './voiceEvents'

const TURN: TurnInput = { brain: true, body: { kind: 'text', text: 'hi' } }
const typed = (body: string | null, type: string, status = 200) =>
  new Response(body, { status, headers: { 'content-type': type } })

test('a turn and a scene carry the token and no workspace', async () => {
  signInAs({ token: 'secret', orgId: 'org' })
  fakeService.on(/voice/, () => typed('', 'application/x-ndjson'))
  await turnDoor(TURN, () => {})
  // A null token is kept and not replaced by the session's, so this request has no authorization
  // header. The blank text is trimmed away and its key left out of the body.
  await sceneDoor({ language: 'ru', image: { mime: 'image/png', data: 'AA' }, text: ' ' }, () => {}, {
    token: null,
  })
  const headers = { accept: '*/*', 'content-type': 'application/json' }
  expect(
    fakeService.sent().map(({ line, headers, body, credentials }) => [line, headers, body, credentials]),
  ).toEqual([
    [
      'POST /api/voice/turn?conversation=boko&surface=phone&language=auto&say=1&brain=1',
      { ...headers, authorization: 'Bearer secret' },
      { text: 'hi' },
      'include',
    ],
    [
      'POST /api/voice/scene?conversation=boko&language=ru&say=1&surface=phone',
      headers,
      { image: { mime: 'image/png', data: 'AA' } },
      'include',
    ],
  ])
})

test.each([1, 7, 1000])('chunks of %i bytes may cut lines and characters', async (size) => {
  // The Cyrillic letters take two bytes each, so chunks of one byte cut every one of them. The
  // empty object, the plain word and the unknown kind yield no event, and the last line counts
  // although no line end follows it.
  const bytes = Buffer.from(
    '{"t":"scene","text":"чай"}\r\n\n{}\nplain\n{"t":"new"}\n{"t":"error","message":"ой"}',
  )
  const body = new ReadableStream({
    start(stream) {
      for (let at = 0; at < bytes.length; at += size)
        stream.enqueue(new Uint8Array(bytes.subarray(at, at + size)))
      stream.close()
    },
  })
  const events: VoiceEvent[] = []
  await readVoiceStream({ body } as unknown as Response, (event) => events.push(event))
  expect(events).toEqual([
    { t: 'scene', text: 'чай', language: null },
    { t: 'error', message: 'ой' },
  ])
})

test('an abort ends a stream that stays open', async () => {
  const cancel = jest.fn()
  const abort = new AbortController()
  const reading = readVoiceStream(
    { body: new ReadableStream({ cancel }) } as unknown as Response,
    () => {},
    abort.signal,
  )
  // Nothing was ever put into the stream, so the read is pending. Cancelling the reader settles it
  // as done, and the function returns without an error.
  abort.abort()
  await reading
  expect(cancel).toHaveBeenCalled()
})

// A field of the wrong type falls back by itself and does not spoil the event: 7 is no block of
// timings, so all four become 0, and the string "true" is not true.
test.each([
  [
    '{"t":"done","kind":"odd","ms":7}',
    { kind: 'thought', ms: { heard: 0, thought: 0, firstSound: 0, total: 0 } },
  ],
  ['{"t":"filler","voice":"","cached":"true","text":5}', { voice: null, cached: false, text: '' }],
  ['{"t":"say"}', { index: 0 }],
])('%s is read leniently', (line, event) => expect(parseVoiceEvent(line)).toMatchObject(event))

// A JSON body is read line by line too, so an event spread over three lines yields nothing. Only
// the refusal to hear is looked up in the body as a whole.
test.each([
  ['{"heard": false}', [{ t: 'heard', text: '', language: null, ms: 0 }]],
  ['{"t":"error","message":"no"}', [{ t: 'error', message: 'no' }]],
  ['{\n"t":"error"\n}', []],
])('the JSON answer %j', async (body, expected) => {
  const events: VoiceEvent[] = []
  await turnDoor(TURN, (event) => events.push(event), {
    doFetch: async () => typed(body, 'application/json'),
  })
  expect(events).toEqual(expected)
})

test.each([
  [429, '{"message":"Slow down."}', 'Slow down.'],
  [502, '<html>', 'voice door answered 502'],
])('a refusal with %i is put into words', (status, body, message) =>
  expect(turnDoor(TURN, () => {}, { doFetch: async () => typed(body, '', status) })).rejects.toThrow(message),
)

// A refusal throws inside the door and still comes out as null, like an answer of another type or
// without bytes.
test.each([
  [
    'audio',
    typed('a', 'audio/ogg; codecs=opus'),
    { bytes: new Uint8Array([97]), type: 'audio/ogg; codecs=opus' },
  ],
  ['JSON', typed('{}', 'application/json'), null],
  ['no bytes', typed('', 'audio/mpeg'), null],
  ['a refusal', typed('a', 'audio/mpeg', 500), null],
])('speech that is answered with %s', async (_, answer, audio) =>
  expect(await speakDoor('hi', null, { doFetch: async () => answer })).toEqual(audio),
)

// The ending is taken from the path alone, in either case: the query, the fragment and the dots of
// a host do not count. An address without an ending is taken for webm.
test.each([
  ['file:///a.b/ONE.M4A?x=.wav', 'audio/mp4'],
  ['one.mp3#t', 'audio/mpeg'],
  ['blob:http://127.0.0.1/17?.ogg', 'audio/webm'],
])('%s is sent as %s', (uri, type) => expect(recordingContentType(uri)).toBe(type))
