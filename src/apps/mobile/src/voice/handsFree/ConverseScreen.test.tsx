/*
 * Runs whole conversations on the screen, from the first press to the journal, with fake audio,
 * service, router and clock. A test sets the loudness that the recorder reports, lets time pass so
 * that the turn ends by itself, and then ends the fake readings so that the next piece can sound.
 * The mute and the journal outlive a screen and are cleared before each test, and the state of the
 * phone model is set at every start.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { localCompletion } from '../../models/localLLM'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import { draw } from '../../testing/draw'
import { setAppActive } from '../../testing/fakeActivity'
import { fakeAudio } from '../../testing/fakeAudio'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService, type Reply } from '../../testing/fakeService'
import { __resetPhoneMute, setPhoneMuted } from '../phoneMute'
import { ConverseScreen } from './ConverseScreen'
import { journalClear, journalRead } from './journal'

/**
 * The factory below is hoisted by Jest, which lets it use outer variables only if their names
 * begin with "mock". The phase is read at each call, so a test can change it midway.
 */
const mockModel = { phase: 'not_downloaded', active: true }
jest.mock('../../models/localLLM', () => ({
  useLocalLLM: () => ({ ...mockModel }),
  localLLMReady: () => mockModel.phase === 'ready',
  localCompletion: jest.fn(),
}))

const TURN = '/api/voice/turn'
const HEARD = { t: 'heard', text: ' Status? ', language: 'en' }
/**
 * The line end matters: it completes the event while the stream stays open.
 */
const LINE = new TextEncoder().encode(`${JSON.stringify(HEARD)}\n`)
const say = (index: number, text: string) => ({ t: 'say', index, text })
/**
 * Gives a function and not a response, because the body of a response can be read only once.
 */
const answer =
  (...events: object[]) =>
  () =>
    new Response(events.map((event) => JSON.stringify(event)).join('\n'))
const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))
const spoken = () => fakeAudio.readings.map(({ text }) => text)

async function press(name: string) {
  fireEvent.press(screen.getByRole('button', { name }))
  await pass()
}

/** What has just changed its place takes no press. */
const MOMENT_MS = 400

/**
 * At -20 dB the microphone hears speech for 600 ms. The 1,300 ms at -160 dB are a pause long
 * enough to end the turn and let the answer arrive.
 */
async function talk(reply: Reply) {
  fakeService.on(TURN, reply)
  fakeAudio.metering = -20
  await pass(600)
  fakeAudio.metering = -160
  await pass(1300)
}

async function hearOut() {
  // The length is read anew each round, since ending one reading may start the next.
  for (let n = 0; n < fakeAudio.readings.length; n++) {
    fakeAudio.readings[n]!.end('done')
    await pass()
  }
}

/**
 * The phase is set before drawing, so the screen starts with the right idea of who answers.
 */
async function start(phase = 'not_downloaded') {
  mockModel.phase = phase
  draw(<ConverseScreen />)
  await press('Start talking')
}

beforeEach(() => {
  jest.useFakeTimers()
  __resetPhoneMute()
  journalClear()
  signInAs()
})
afterEach(() => jest.useRealTimers())

test('a turn ends with a pause, is answered in order and journaled, and the phone listens again', async () => {
  await start()
  await talk(
    answer(HEARD, { t: 'filler', text: 'Hm.' }, say(1, 'Two.'), say(0, 'One.'), {
      t: 'done',
      ms: { firstSound: 812 },
    }),
  )
  screen.getByText('BOKO is talking')
  expect(screen.getAllByText('BOKO · cloud')).toHaveLength(2)
  // The microphone is free while BOKO talks, and the recording that was sent is gone from the
  // disk.
  expect(fakeAudio.recorders).toMatchObject([{ holdsMicrophone: false }])
  expect(fakeAudio.files.size).toBe(0)
  await hearOut()
  // The filler sounds first, then the pieces by index, although 1 arrived before 0. The journal
  // below keeps the pieces without the filler.
  expect(spoken()).toEqual(['Hm.', 'One.', 'Two.'])
  screen.getByText('Listening…')
  await press('Journal')
  screen.getByText('on the phone 0 · in the cloud 1 · canned 0')
  screen.getByText(/^\d\d:\d\d · cloud · en · 812 ms$/)
  screen.getByText('One. Two.')
  // -20 dB is a level of 10^(-20/20) = 0.1. The one word "Status?" in 0.5 s makes 2.0 words a
  // second.
  screen.getByText('0.5 s · level 0.100 (peak 0.100) · 2.0 words/s · pause before 100 ms')
  await press('Clear the journal')
  screen.getByText('No turns yet.')
})

test('silence is dropped unsent; "Done" sends however little was said', async () => {
  await start()
  // Moves the clock without running the timers between, so the next 100 ms see 30 s of silence at
  // once.
  jest.setSystemTime(Date.now() + 30_000)
  await pass(100)
  expect(fakeService.sent(TURN)).toEqual([])
  // The first recording has been deleted and a second one is already running.
  expect([...fakeAudio.files.keys()]).toEqual(['file:///cache/recording-2.m4a'])
  await pass(MOMENT_MS)
  await press('Done')
  await pass(100)
  expect(fakeService.sent(TURN)).toHaveLength(1)
})

test('a tap on "Done" as the turn ends by itself does not stop the conversation', async () => {
  await start()
  await talk(answer(HEARD, say(0, 'One.'), { t: 'done' }))
  // This press falls within the moment after the button changed and is ignored; the same press
  // after 400 ms ends the conversation.
  await press('Stop')
  screen.getByText('BOKO is talking')
  await pass(MOMENT_MS)
  await press('Stop')
  screen.getByText('Start talking')
})

// The last column counts journal entries. An error before any words were heard leaves none, while
// one that follows the heard words leaves one.
test.each<[Reply, string, number]>([
  [
    () => Promise.reject(new TypeError('Network request failed')),
    'No connection. BOKO cannot hear without the cloud.',
    0,
  ],
  [{ status: 500 }, 'That turn did not go through. Listening again.', 0],
  [answer({ t: 'error' }), 'Did not catch words. Say it again.', 0],
  [answer(HEARD, { t: 'error' }), 'That turn did not go through. Listening again.', 1],
])('a turn that fails leaves its note until the next one (%#)', async (reply, note, journaled) => {
  await start()
  await talk(reply)
  screen.getByText(note)
  screen.getByText('Listening…')
  expect(journalRead()).toHaveLength(journaled)
  await talk(answer(HEARD))
  expect(screen.queryByText(note)).toBeNull()
})

test('a refused microphone stops the loop, and is named until it is allowed', async () => {
  fakeAudio.allowed = false
  await start()
  screen.getByText('Start talking')
  // The first round returns to the app with the microphone still refused, and the second round
  // begins by checking that the notice stayed. Only the return after permission removes it.
  for (const allowed of [false, true]) {
    screen.getByText(/^Microphone is off for Corvane/)
    fakeAudio.allowed = allowed
    setAppActive(false)
    setAppActive(true)
    await pass()
  }
  expect(screen.queryByText(/^Microphone is off/)).toBeNull()
})

test('a device without a microphone is told so', async () => {
  // NotFoundError is the name browsers give when no recording device exists, as distinct from a
  // refusal.
  fakeAudio.allowed = Promise.reject(new DOMException('', 'NotFoundError'))
  await start()
  screen.getByText(/^There is no microphone here/)
})

test('a turn that gets no answer, or only its beginning, is given up', async () => {
  await start()
  const [hang] = [() => new Promise<Response>(() => {})]
  // Sends the heard words and then neither goes on nor closes, so the screen gets as far as
  // thinking. The other reply never even gives a response.
  const begin = () => new Response(new ReadableStream({ start: (body) => body.enqueue(LINE) }))
  for (const reply of [hang, begin]) {
    await talk(reply)
    screen.getByText(reply === hang ? 'Hearing…' : 'Thinking…')
    // Longer than the 60 s for which the service may stay silent.
    await pass(65_000)
    screen.getByText('That turn did not go through. Listening again.')
    screen.getByText('Listening…')
  }
})

test('a recorder that breaks stops the loop', async () => {
  await start()
  // Unlike a turn that fails, this ends the loop, so the screen offers to start again.
  act(() => fakeAudio.recorders[0]!.events.onError!(new Error('The media server has crashed')))
  await pass(1000)
  screen.getByText('That turn did not go through. Listening again.')
  screen.getByText('Start talking')
  expect(fakeAudio.recorders).toMatchObject([{ holdsMicrophone: false }])
})

// Five ways to leave, each tried while listening and while answering. Afterwards the microphone,
// the audio mode, the files, the voice and the journal must be as if nothing had run.
describe.each([
  [
    '"Stop"',
    async () => {
      // The button has only just appeared, so an earlier press would be ignored.
      await pass(MOMENT_MS)
      await press('Stop')
    },
  ],
  ['closing the screen', () => screen.unmount()],
  ['another screen over it', () => act(() => setRoute({ focused: false }))],
  ['another sound', () => act(() => takeAudioFocus(() => undefined))],
  ['signing out', () => act(signOutNow)],
])('%s', (_, leave) => {
  test.each(['listening', 'answering'])('while %s leaves nothing behind', async (when) => {
    await start()
    if (when === 'answering') await talk(answer(HEARD, say(0, 'One.'), say(1, 'Two.'), { t: 'done' }))
    await leave()
    await pass(1000)
    // Ends the reading that was cut off, if there was one. A queue that had survived would now go
    // on to "Two." and be caught.
    await hearOut()
    expect(fakeAudio.recorders).toMatchObject([{ holdsMicrophone: false }])
    expect(fakeAudio.mode.allowsRecording).toBe(false)
    expect(fakeAudio.files.size).toBe(0)
    expect(spoken()).not.toContain('Two.')
    expect(journalRead()).toEqual([])
  })
})

test('the phone model speaks its first sentence while it writes the rest', async () => {
  let finish = () => {}
  jest.mocked(localCompletion).mockImplementation(async (_, onToken) => {
    mockModel.phase = 'generating'
    // The first sentence is complete and can be spoken, without its asterisks, while "Noth" waits
    // for the rest of its own.
    onToken('All **green**. Noth')
    // Holds the completion open until the test calls finish, so what is spoken before then cannot
    // come from the whole text.
    await new Promise<void>((resolve) => (finish = resolve))
    onToken('ing waits')
    mockModel.phase = 'ready'
    return ''
  })
  await start('ready')
  await talk(answer(HEARD, { t: 'done', kind: 'heard' }))
  // The service is asked only to hear, since the phone model is ready to answer.
  expect(fakeService.sent(TURN)[0]!.url.searchParams.get('brain')).toBe('0')
  expect(spoken()).toEqual(['All green.'])
  screen.getByText('All green.')
  screen.getByText('The local model answers; the cloud only hears.')
  finish()
  await pass()
  await hearOut()
  expect(journalRead()).toMatchObject([{ source: 'phone', said: 'All green. Nothing waits' }])
  await talk(answer({ ...HEARD, text: 'Sure?' }, { t: 'done', kind: 'heard' }))
  // The first message is left out of the comparison. Each sentence of the earlier answer stands as
  // a message of its own, and the heard words have lost the spaces around them.
  expect(jest.mocked(localCompletion).mock.lastCall![0].slice(1)).toEqual([
    { role: 'user', content: 'Status?' },
    { role: 'assistant', content: 'All green.' },
    { role: 'assistant', content: 'Nothing waits' },
    { role: 'user', content: 'Sure?' },
  ])
})

test('a demo goes on after the clip that the service played; muted, it is only shown', async () => {
  const demo = ['k1', 'k2', 'k3', 'k4']
  fakeService.on('/api/voice/clips?language=en', {
    body: { demo, clips: demo.map((key) => ({ key, text: key })) },
  })
  setPhoneMuted(true)
  await start()
  // The service has played k2, so k3 and k4 follow and k1 is not made up for. The journal records
  // both although the muted phone speaks neither.
  await talk(answer(HEARD, { t: 'done', kind: 'canned', canned: 'k2', demo: true }))
  expect(screen.getAllByText('BOKO · canned')).toHaveLength(2)
  expect(journalRead()).toMatchObject([{ source: 'canned', said: 'k3 k4' }])
  expect(spoken()).toEqual([])
})
