/*
 * Checks how clips are ordered, sounded one at a time, cut off and refused, with fake audio and
 * fake timers in place of the device. A fresh player is made for each test, while the mute is
 * shared module state and is reset. Playing goes on in promises, so a test has to let time pass,
 * even zero milliseconds, before it looks at what an audio clip has done.
 */
import { fakeAudio } from '../../testing/fakeAudio'
import { __resetPhoneMute, hushPhone, setPhoneMuted } from '../phoneMute'
import { readBokoVoiceActivity } from '../voiceActivity'
import { ClipOrder } from './clipOrder'
import { ClipPlayer, type VoiceClip } from './clipPlayer'

const audio = (voiceType: string | null = null): VoiceClip => ({
  text: '',
  voice: 'AQID',
  voiceType,
  language: null,
})
const words = (text: string): VoiceClip => ({ text, voice: null, voiceType: null, language: 'uk' })
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms)
const onIdle = jest.fn()
let player: ClipPlayer

beforeEach(() => {
  jest.useFakeTimers()
  __resetPhoneMute()
  player = new ClipPlayer({ onIdle: onIdle.mockClear() })
})
// The stopped loop still has a player to release and a file to delete, so it is given a turn
// before the real timers return.
afterEach(async () => {
  player.stop()
  await pass()
  jest.useRealTimers()
})

test('pieces are released in order, the later of two alike, and none twice', () => {
  const order = new ClipOrder()
  // Index 0 has already left when "0x" comes, so that piece is ignored. "3d" replaces the waiting
  // "3x", and "2c" then frees both 2 and 3.
  const released = ['1b', '0a', '0x', '3x', '3d', '2c'].map(([index, text = '']) => {
    order.push({ t: 'say', index: Number(index), text, voice: null, voiceType: null })
    return order
      .takeAll()
      .map((piece) => piece.text)
      .join('')
  })
  expect(released).toEqual(['', 'ab', '', '', '', 'cd'])
  expect(order.waiting).toBe(0)
})

test('clips sound in turn, each from a file that lasts only as long as it sounds', async () => {
  // The blank text is refused by the queue, so the Ukrainian word comes straight after the audio.
  for (const clip of [audio('audio/wav'), words(' '), words('Привіт')]) player.enqueue(clip)
  await pass()
  expect([...fakeAudio.files]).toEqual([
    [expect.stringMatching(/boko-clip-\d+-1\.wav$/), new Uint8Array([1, 2, 3])],
  ])
  expect(readBokoVoiceActivity().voice).toBe('Cloud voice')
  expect(fakeAudio.readings).toEqual([])
  fakeAudio.players[0]!.tell({ didJustFinish: true })
  await pass()
  expect(fakeAudio.files.size).toBe(0)
  expect(fakeAudio.readings).toMatchObject([{ text: 'Привіт', language: 'uk-UA' }])
  expect(readBokoVoiceActivity().voice).toBe('System voice')
  fakeAudio.readings[0]!.end('failed')
  await player.idle()
  expect(onIdle).toHaveBeenCalledTimes(1)
})

test.each([audio(), words('Hello')])('a clip that never ends gives way after 45 s', async (clip) => {
  player.enqueue(clip)
  // The limit is 45,000 ms for audio and for system speech alike: one millisecond earlier the clip
  // still holds the queue.
  await pass(44_999)
  expect(player.busy).toBe(true)
  await pass(1)
  expect(player.busy).toBe(false)
})

test.each([
  ['sounds', true],
  ['is being prepared', false],
])('a hush while a clip %s drops all, and later clips sound', async (_, sounds) => {
  player.enqueue(audio())
  player.enqueue(words('never'))
  // Without this pass the player is still waiting for the audio mode, and the abort has to be
  // noticed before a file is written.
  if (sounds) await pass()
  hushPhone()
  await player.idle()
  expect(fakeAudio.players.some(({ playing }) => playing)).toBe(false)
  player.enqueue(words('later'))
  // No pass is needed here, as a text clip reaches the system's voice within the enqueue call
  // itself.
  expect(fakeAudio.readings).toMatchObject([{ text: 'later' }])
})

test('a stop is final', async () => {
  player.enqueue(audio())
  await pass()
  const idle = player.idle()
  player.stop()
  player.enqueue(audio())
  // The stop resolves those who wait at once; the pass after it lets the cut-off clip release its
  // player.
  await idle
  await pass()
  expect(fakeAudio.players).toMatchObject([{ released: true }])
  expect(readBokoVoiceActivity().speaking).toBe(false)
})

test('a muted phone takes no clips', () => {
  setPhoneMuted(true)
  player.enqueue(audio())
  expect(player.busy).toBe(false)
})
