/*
 * Starts everything in the app that sounds or listens in a random but repeatable order, and checks
 * after each wait that at most one voice or microphone is on. `openAll` gives the ways to begin,
 * `chance` picks among them and draws the delays, and `active` reads the fakes to tell what is on.
 * Slow answers and overlapping starts are the point: a way that was overtaken must not come to
 * life later. At the end the test also checks that the different kinds of sound did occur.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { BLANK_CALL } from '../calls/callState'
import { useCall } from '../calls/callStore'
import { useChatStore } from '../chat/chatStore'
import type { ChatTurn } from '../chat/chatTurns'
import { spokenAnswers } from '../home/spokenAnswers'
import { createComposer } from '../notes/composer/composer'
import { VoicePlayer } from '../notes/media/VoicePlayer'
import { pause } from '../platform/pause'
import { openRoom } from '../talk/roomPage'
import { draw, drawHook } from '../testing/draw'
import { fakeAudio } from '../testing/fakeAudio'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { createDictation } from './dictation'
import { createConversation } from './handsFree/conversation'
import { createListening } from './listen/listening'
import { PhoneVoiceSync } from './PhoneVoiceSync'
import { __resetPhoneMute } from './phoneMute'
import type { ScenePhoto } from './show/scenePhoto'
import { useScene } from './show/useScene'

const STEPS = 120

/** What can be heard now, and which microphones are open. */
const active = () => [
  ...fakeAudio.players.filter(({ playing }) => playing).map(({ uri }) => uri),
  ...fakeAudio.readings.filter(({ isOver }) => !isOver).map(({ text }) => text),
  ...fakeAudio.recorders.filter(({ holdsMicrophone }) => holdsMicrophone).map(() => 'microphone'),
]

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

/**
 * A Lehmer generator: the same seed gives the same story, so a failure can be run again. Seed 2
 * starts at 15838 and first draws 764516098, so `below(4)` would give 2. The state must not be 0,
 * or it would stay 0; the products stay small enough to be exact.
 */
function chance(seed: number) {
  let state = seed * 7919
  const below = (count: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % count
  }
  return { below, of: <T,>(some: readonly T[]) => some[below(some.length)]! }
}

/** The service takes its time, and then answers with two clips, one of them without audio. */
function answerSlowly(path: string, below: (count: number) => number): void {
  // The delay is drawn anew for each request, up to 3999 ms, so an answer may arrive after several
  // other things have begun.
  fakeService.on(path, async () => {
    await pause(below(4000))
    // One event per line. The first sentence brings its own audio and plays as a clip; the second
    // has none and is read by the system's voice.
    const events = [
      { t: 'heard', text: 'Status?' },
      { t: 'say', index: 0, text: 'Read.', voice: 'AQID' },
      { t: 'say', index: 1, text: 'By the system.' },
      { t: 'done' },
    ]
    return new Response(events.map((event) => JSON.stringify(event)).join('\n'))
  })
}

/** All that sounds or listens in the app, each with its way to begin. */
async function openAll(below: (count: number) => number) {
  const turn = { who: 'mic', els: [{ k: 'text', h: 'All well.' }] } as unknown as ChatTurn
  // Stands in for the chat: the answer appears in the thread only after a delay, and `home` has to
  // decide then whether it may still be read.
  useChatStore.setState({
    async send() {
      await pause(below(4000))
      useChatStore.setState({ thread: [turn] })
    },
  })
  const home = spokenAnswers()
  const [conversation, dictation] = [createConversation(), createDictation()]
  const scene = drawHook(useScene).result
  const composer = createComposer({ owner: 'anna@example.com', local: false, t: String, onSavedToCloud() {} })
  composer.open()
  draw(
    <>
      <PhoneVoiceSync />
      <VoicePlayer uri="note 1" />
      <VoicePlayer uri="note 2" />
    </>,
  )
  await pass(0)
  // Looks the button up at the moment of the press, as its label changes between the two words. A
  // press may therefore also pause a note that is playing.
  const listenTo = (index: number) => () => fireEvent.press(screen.getAllByText(/Listen|Pause/)[index]!)
  const setCall = (phase: 'accepting' | 'idle') => useCall.setState({ call: { ...BLANK_CALL, phase } })
  // The names matter: the check in the test expects silence after those that start with "a call".
  return {
    'a spoken prompt': () => void home.send('Status?', ''),
    'a hands-free conversation': conversation.start,
    dictation: dictation.press,
    'holding to talk': () => void createListening().open(),
    'a photo to speak about': () => void scene.current.send({} as ScenePhoto, '', 'en'),
    'recording a note': () => void composer.recordVoice(),
    'the first voice note': listenTo(0),
    'the second voice note': listenTo(1),
    'a call': () => {
      // Goes back to idle at once, so that the next call is a beginning again and reaches
      // `onCallBegin`.
      setCall('accepting')
      setCall('idle')
    },
    'a call in its room': () => void openRoom('room', 'Anna', async () => undefined),
  }
}

// These stores are shared by the whole module, so one seed's story would otherwise run on into the
// next.
beforeEach(() => {
  jest.useFakeTimers()
  __resetPhoneMute()
  useCall.setState({ call: BLANK_CALL })
  signInAs()
  fakeService.on('/api/profile/voice', { body: {} })
  fakeService.on('/api/voice/transcribe', { body: { text: 'Status?' } })
})
afterEach(() => jest.useRealTimers())

test.each([2, 3, 4, 5])('whatever begins when, only one voice or microphone is on (%i)', async (seed) => {
  const { below, of } = chance(seed)
  for (const path of ['/api/voice/turn', '/api/voice/scene']) answerSlowly(path, below)
  const ways = Object.entries(await openAll(below))
  const story: string[] = []
  const heard = new Set<string>()
  for (let step = 0; step < STEPS; step++) {
    const [name, begin] = of(ways)
    story.push(name)
    fakeAudio.modeMs = of([0, 200])
    // What begins is not waited for, so that the next step can overtake it.
    act(() => void begin())
    // Gives one to four rounds, each with its own check.
    for (let waits = below(4); waits >= 0; waits--) {
      // -20 becomes a level of 0.1, which is loud, and -160 one near 0, which is quiet; a
      // hands-free turn can so begin and end by itself.
      fakeAudio.metering = of([-20, -160])
      await pass(below(1500))
      // After a call has begun, not even a late answer is read.
      if (active().length > (name.startsWith('a call') ? 0 : 1))
        throw new Error(`${active().join(' + ')} after ${story.slice(-4).join(', ')}`)
      // Takes the changing numbers out of a clip's name, so that all clips count as one entry.
      for (const one of active()) heard.add(one.replace(/\d+-\d+/, ''))
      // Two times in three the sounds play on; otherwise all that is playing ends by itself, which
      // may set off what comes next.
      if (below(3)) continue
      act(() => {
        for (const player of fakeAudio.players) if (player.playing) player.tell({ didJustFinish: true })
        for (const reading of fakeAudio.readings) reading.end('done')
      })
    }
  }
  // Guards against an empty success: if nothing ever sounded, the check for a single voice would
  // pass as well. "microphone" stands for several ways at once, so this does not show that each of
  // them got to record.
  expect([...heard].sort()).toEqual([
    'All well.',
    'By the system.',
    'file:///cache/boko-clip-.mp3',
    'microphone',
    'note 1',
    'note 2',
  ])
})
