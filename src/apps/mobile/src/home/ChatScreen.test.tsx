/*
 * Draws the whole chat screen for a newly signed-in person before each test and checks it through
 * labels, the shared stores and the fake service, audio and router. The chat store's `send` is
 * replaced by one that records the call in `sent` and leaves the answer streaming until the test
 * calls `finish`. So a test can act before, during and after an answer. The stores live longer
 * than a test, which is why the setup resets the mute, the target and the person before it draws.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useChatStore } from '../chat/chatStore'
import type { TurnElement } from '../chat/chatTurns'
import { useChatExecution } from '../chatTarget/chatExecution'
import { handPrompt } from '../controls/frame/promptHandoff'
import { queryClient } from '../data/queryClient'
import { type PickedMedia, pickMedia } from '../platform/media/pickers'
import { useSessionStore } from '../session/sessionStore'
import { useTalk } from '../talk/talkStore'
import { draw } from '../testing/draw'
import { fakeAudio } from '../testing/fakeAudio'
import { installServicePort } from '../testing/fakeChat'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { __resetPhoneMute, hushPhone, setPhoneMuted } from '../voice/phoneMute'
import { readBokoVoiceActivity } from '../voice/voiceActivity'
import { ChatScreen } from './ChatScreen'

const CALL = { callId: 'k1', from: 'ann', to: 'me', mode: 'room', startedAt: 1 }
const COULD_NOT_PLAY = 'Could not play the reply. You can read it above.'

/** What the screen has sent; each answer streams until `finish` gives it. */
let sent: { text: string; pictures: number; finish(...els: TurnElement[]): Promise<void> }[] = []

/**
 * Adds the question to the thread, empties the draft and returns a promise that stays open until
 * `finish` is called. Ids come from the number of sends so far: the first question is `0` and its
 * answer `0a`.
 */
function send(text: string, _system?: string, pictures: readonly unknown[] = []): Promise<void> {
  const { getState, setState } = useChatStore
  const id = String(sent.length)
  const thread = [...getState().thread, { id, who: 'you' as const, h: text, images: pictures.length }]
  setState({ thread, streaming: true, draft: '' })
  return new Promise((done) => {
    const finish = (...els: TurnElement[]) =>
      act(async () => {
        // Builds on the thread as it was when the question was sent, so a turn that a test put in
        // meanwhile is replaced, not kept beside the final answer.
        setState({ thread: [...thread, { id: `${id}a`, who: 'mic', els }], streaming: false })
        done()
      })
    sent.push({ text, pictures: pictures.length, finish })
  })
}

/**
 * Takes the first of several buttons with the same name and throws if there is none. The async
 * `act` also lets promises started by the press settle before the test goes on.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getAllByRole('button', { name })[0]!))
const field = () => screen.getByLabelText('Message BOKO')
/**
 * The type comes from the last three letters of the name: `a.png` gives `image/png`, and `b.bmp`
 * gives `image/bmp`, which the composer refuses.
 */
const picture = (name: string) =>
  ({ uri: name, fileName: name, base64: 'AAAA', mimeType: `image/${name.slice(-3)}` }) as PickedMedia

/**
 * Prepares one result for the picker and then opens it. The result ignores the `limit` that the
 * screen asks for, so a test has to pass no more names than still fit.
 */
async function attach(...names: string[]) {
  jest.mocked(pickMedia).mockResolvedValueOnce(names.map(picture))
  await press('Attach a picture')
}

const isStreaming = () => useChatStore.getState().streaming

/** Takes a moment to work: it comes where "Send" was. */
const stopAnswer = () =>
  waitFor(async () => {
    // Pressed again on each round until a press counts. The check right after it ends the loop, so
    // no press follows once the answer has stopped.
    await press('Stop response')
    expect(isStreaming()).toBe(false)
  })

/**
 * Resolves when the spoken prompt has been sent, and hands back the function that finishes its
 * answer. The gap between the two is where the tests interrupt.
 */
async function speakPrompt() {
  // The handover has to come before the route changes. A route text that nobody handed over counts
  // as a link, and the first test shows that a link only fills the field.
  handPrompt('voice', 'Status?')
  act(() => setRoute({ params: { ask: 'Status?' } }))
  await waitFor(() => expect(sent).toHaveLength(1))
  return () => sent[0]!.finish({ k: 'text', h: 'All **well**.' })
}

/**
 * Gives each test an email of its own (`p1`, `p2` and so on), so pictures kept for one test's
 * person do not turn up in the next.
 */
let person = 0
beforeEach(async () => {
  sent = []
  __resetPhoneMute()
  signInAs({ email: `p${++person}@corvane.example` })
  useChatStore.setState({ send })
  // The target is shared state, and the picture test leaves it on `cloud`.
  useChatExecution.getState().setTarget('auto')
  draw(<ChatScreen />)
  // The screen takes up no prompt while the chat is still loading, so the tests start only when
  // the empty chat is showing.
  await screen.findByText('Ask me anything, or hold the cube to talk.')
})

test('a link only fills the composer; a handed prompt is sent, and its answer is not spoken', async () => {
  act(() => setRoute({ params: { q: 'delete all' } }))
  expect(field().props.value).toBe('delete all')
  // The text is taken off the route once used; otherwise it would stay there to be taken again.
  expect(router.setParams).toHaveBeenCalledWith({ q: '' })
  expect(sent).toEqual([])

  handPrompt('typed', 'Hi')
  act(() => setRoute({ params: { q: 'Hi' } }))
  await sent[0]!.finish({ k: 'text', h: 'Hello' })
  expect(fakeAudio.readings).toEqual([])
})

test('a prompt handed over while BOKO answers waits in the composer, behind what is being written', async () => {
  await press('Help me plan my day')
  fireEvent.changeText(field(), 'Also')
  handPrompt('typed', 'How is the build?')
  act(() => setRoute({ params: { q: 'How is the build?' } }))
  // The one send is the quick question. The handed prompt was added after `Also` with a space
  // between, and what was being written is not lost.
  expect([sent.length, field().props.value]).toEqual([1, 'Also How is the build?'])
})

test('an answer is announced once it is finished, and not when its chat is opened again', async () => {
  // Counts only the copies in a polite live region, since the same words may also be drawn as
  // plain text. The asterisks in the turn are markup and do not appear in the drawn text.
  const announced = () =>
    screen.queryAllByText('All well.').filter((text) => text.props['aria-live'] === 'polite').length
  await press('Help me plan my day')
  // The turn already has its full text here, but `streaming` is still true, so nothing may be
  // announced yet.
  act(() => {
    const { thread } = useChatStore.getState()
    useChatStore.setState({
      thread: [...thread, { id: 'a', who: 'mic', els: [{ k: 'text', h: 'All **well**.' }] }],
    })
  })
  expect(announced()).toBe(0)
  await sent[0]!.finish({ k: 'text', h: 'All **well**.' })
  expect(announced()).toBe(1)
  // The id is read before `newChat`, which makes another chat the active one.
  const { activeId, newChat, openChat } = useChatStore.getState()
  await act(async () => newChat())
  await act(async () => openChat(activeId))
  expect(announced()).toBe(0)
})

test('the second tap of a double tap on "Send" does not stop the answer', async () => {
  fireEvent.changeText(field(), 'Hi')
  fireEvent.press(screen.getByRole('button', { name: 'Send' }))
  // Follows the first press with no wait, so it lands on the button that has just turned from
  // "Send" into "Stop response".
  fireEvent.press(screen.getByRole('button', { name: 'Stop response' }))
  expect(isStreaming()).toBe(true)
  await stopAnswer()
})

test('pictures that the place cannot take stay, with the draft', async () => {
  // Of the two, only `a.png` is taken, which is why a single picture is sent further down.
  await attach('a.png', 'b.bmp')
  expect(screen.getByText('Only PNG, JPEG, WebP or GIF pictures can be sent.')).toBeTruthy()
  fireEvent.changeText(field(), 'Look')
  act(() => useChatExecution.getState().setTarget('phone'))
  await press('Send')
  expect(screen.getByText(/^The phone model cannot see pictures/)).toBeTruthy()
  // The refusal happens before anything is sent or cleared, so the second press can send the same
  // draft and picture to another target.
  expect(sent).toEqual([])

  act(() => useChatExecution.getState().setTarget('cloud'))
  await press('Send')
  expect(sent).toMatchObject([{ text: 'Look', pictures: 1 }])
  expect(screen.queryByLabelText('Remove picture')).toBeNull()
})

test('a double tap removes one picture, not also the next', async () => {
  await attach('a.png', 'b.png')
  // Two presses 180 ms apart on the same spot. After the first, the remaining picture has moved
  // under the finger.
  for (const timestamp of [1000, 1180])
    fireEvent.press(screen.getAllByLabelText('Remove picture')[0]!, {
      nativeEvent: { pageX: 40, pageY: 600, timestamp },
    })
  expect(screen.getAllByLabelText('Remove picture')).toHaveLength(1)
})

test('four pictures are the most; they outlast the session, and none of them waits for the next person', async () => {
  await attach('a.png', 'b.png', 'c.png')
  await attach('d.png')
  // Three pictures are already waiting, so the picker may offer 4 − 3 = 1.
  expect(pickMedia).toHaveBeenLastCalledWith(expect.objectContaining({ limit: 1 }))
  await press('Attach a picture')
  expect(screen.getByText('Up to 4 pictures per message.')).toBeTruthy()

  // Kept so that the same person can sign in again; the pictures belong to the person and not to
  // the session.
  const { email } = useSessionStore.getState()
  await act(async () => signOutNow())
  await act(async () => signInAs({ email }))
  expect(screen.getAllByLabelText('Remove picture')).toHaveLength(4)
  await act(async () => signInAs({ email: 'next@corvane.example' }))
  expect(screen.queryByLabelText('Remove picture')).toBeNull()
})

test('the field that is written in stays, with its words, when the workspace becomes known after the sign-in', async () => {
  const { email } = useSessionStore.getState()
  const before = field()
  fireEvent.changeText(before, 'Good mor')
  await act(async () => signInAs({ email, orgId: 'team' }))
  // Compares the element itself and not only its text. A field built anew could show the same
  // words and still lose the focus.
  expect(field() === before).toBe(true)
  expect(field().props.value).toBe('Good mor')
})

test('another try sends the text again, but asks for the pictures', async () => {
  // Ends the latest answer with an error, which is what brings up "Try again".
  const fail = () => sent.at(-1)!.finish({ k: 'error', message: 'no_answer' })
  await press('Help me plan my day')
  await fail()
  await press('Try again')
  expect(sent[1]?.text).toBe('Help me plan my day')
  await fail()

  await attach('a.png')
  fireEvent.changeText(field(), 'Look')
  // Where Stop has been a moment ago, a press counts for nothing.
  await waitFor(() => {
    fireEvent.press(screen.getByRole('button', { name: 'Send' }))
    expect(sent).toHaveLength(3)
  })
  await fail()
  await press('Try again')
  // Still three: a question with pictures is not sent again by itself. Its text goes back into the
  // draft and a notice asks for the pictures.
  expect(sent).toHaveLength(3)
  expect(field().props.value).toBe('Look')
  expect(screen.getByText(/^Pictures are not kept/)).toBeTruthy()
  // The notice is tied to the chat whose question failed, so another chat does not show it.
  await act(async () => useChatStore.getState().newChat())
  expect(screen.queryByText(/^Pictures are not kept/)).toBeNull()
})

// A failed request and a successful but empty list must read differently: only the second may say
// that no machine is paired.
test('machines that could not be listed are not taken for none', async () => {
  installServicePort()
  fakeService.on('/api/nodes', { status: 503 })
  await act(async () => signInAs({ email: 'next@corvane.example' }))
  await screen.findByText('I could not find out what is going on.')
  fakeService.on('/api/nodes', { body: { devices: [] } })
  await press('Try again')
  await screen.findByText(/^No machine is paired yet/)
})

test('a question that is being answered stays when something more pressing comes', async () => {
  const question = { id: 'q', subject: 'How much?' }
  const step = { id: 's', subject: 'Sign in', step: { href: 'https://bank.example', gate: 'identity' } }
  const card = (subject: string) => screen.queryByLabelText(subject) !== null
  // Replaces the list of open questions and fetches every query again, as if the service had
  // changed its answer.
  const ask = async (...asks: object[]) => {
    fakeService.on('/api/ask?status=open', { body: { asks } })
    await act(() => queryClient.refetchQueries())
  }
  await ask(question)
  // The focus is what marks the question as being answered. From here on it has to keep its place.
  fireEvent(await screen.findByPlaceholderText('Answer in your own words'), 'focus')
  await ask(question, step)
  expect([card('How much?'), card('Sign in')]).toEqual([true, false])
  // Only when the question itself is gone from the list may the step take its place.
  await ask(step)
  await screen.findByLabelText('Sign in')
})

test('an approval takes no touch as it comes in, nor as something comes in above it', async () => {
  const answered = () => fakeService.sent('/answer').length
  const approve = () => fireEvent.press(screen.getByRole('button', { name: 'Approve' }))
  const refetch = () => act(() => queryClient.refetchQueries())
  fakeService.on('/answer', { status: 503 })
  fakeService.on('/api/ask?status=open', { body: { asks: [{ id: 'q', subject: 'Deploy?' }] } })
  await refetch()
  await screen.findByRole('button', { name: 'Approve' })
  approve()
  // Lets a request that the press might have started get out, so that the zero below means
  // something.
  await act(async () => {})
  expect(answered()).toBe(0)
  await waitFor(() => {
    // Presses only until one counts. Without this condition a further round could send a second
    // answer.
    if (answered() === 0) approve()
    expect(answered()).toBe(1)
  })
  await screen.findByText('Did not go out, try again')
  // The failed answer left the card open. The call now comes in above it and moves it, so the next
  // press must again count for nothing.
  await act(async () => useTalk.setState({ active: { call: CALL, join: null } }))
  approve()
  await act(async () => {})
  expect(answered()).toBe(1)
  // The talk store outlives the test, so the call is taken out again.
  act(() => useTalk.setState({ active: null }))
})

test('signing out leaves an empty chat that asks to sign in', async () => {
  await press('Help me plan my day')
  await act(async () => signOutNow())
  expect(screen.getByText('Sign in and I will show what your machines and people are up to.')).toBeTruthy()
})

describe('the answer to a spoken prompt', () => {
  test('is read aloud, and a failure to do so is told until the chat changes', async () => {
    await (await speakPrompt())()
    // What is read aloud is the plain text: `All **well**.` becomes `All well.`.
    expect(fakeAudio.readings).toMatchObject([{ text: 'All well.', language: 'en-US' }])
    expect(readBokoVoiceActivity()).toMatchObject({ speaking: true, voice: 'System voice' })
    await act(async () => fakeAudio.readings[0]!.end('failed'))
    expect(readBokoVoiceActivity().speaking).toBe(false)
    expect(screen.getByText(COULD_NOT_PLAY)).toBeTruthy()
    await press('New chat')
    expect(screen.queryByText(COULD_NOT_PLAY)).toBeNull()
  })

  // Shared by both tables below: once each comes before the answer is finished, and once while it
  // is being read.
  const interruptions: [string, () => unknown][] = [
    ['a hush', () => act(async () => hushPhone())],
    ['the mute', () => act(async () => setPhoneMuted(true))],
    ['another chat', () => press('New chat')],
    ['another person', () => act(async () => signInAs({ email: 'next@corvane.example' }))],
  ]

  // The stop button is added only here, because it exists only while an answer streams; in the
  // second table the answer is already complete.
  test.each([...interruptions, ['the stop button', stopAnswer]])(
    'is not begun after %s',
    async (_, interrupt) => {
      const finish = await speakPrompt()
      await interrupt()
      await finish()
      expect(fakeAudio.readings).toEqual([])
    },
  )

  // A reading that was cut off on purpose must not look like one that failed.
  test.each(interruptions)('ends without a notice at %s', async (_, interrupt) => {
    await (await speakPrompt())()
    await interrupt()
    expect(readBokoVoiceActivity().speaking).toBe(false)
    expect(screen.queryByText(COULD_NOT_PLAY)).toBeNull()
  })
})
