/*
 * Checks which place answers a sent message, and what the turn then shows, by driving the real
 * chat store against a fake phone model, a fake computer and a fake cloud service. Each test sets
 * the target and the fakes, sends a message, and compares the last turn in a shortened form, often
 * together with the requests the service received. The fakes and stores are shared by the whole
 * file, so the setup before each test has to put them back to a known state.
 */
import { type ChatTarget, restoreChatExecution, useChatExecution } from '../../chatTarget/chatExecution'
import { useNodeStore } from '../../data/nodeStore'
import { useKnowledge } from '../../knowledge/knowledgeStore'
import { localLLMModel } from '../../models/localLLM'
import {
  cloudEvent,
  cloudSends,
  cloudText,
  computerIs,
  type FakeComputer,
  installServicePort,
  openStream,
  phoneWrites,
  runDone,
  runLine,
  settled,
} from '../../testing/fakeChat'
import { fakeModels } from '../../testing/fakeModels'
import { fakeService } from '../../testing/fakeService'
import { useChatStore } from '../chatStore'
import type { ChatTurn } from '../chatTurns'
import { forgetSubscriptionProbe } from './subscriptionProbe'

const CLOUD = 'POST /api/assistant/chat'
const PICTURE = { mime: 'image/png', data: 'AAAA', uri: 'file:///a.png' }
const chat = useChatStore.getState

/** A turn in short: "text:Hi", "error:no_answer". */
const told = (turn?: ChatTurn) =>
  turn?.who === 'mic'
    ? turn.els.map((one) => {
        // The other values are joined in key order, so an error with a message and a machine to
        // wake reads "error:machine_asleep:m1", and a nested object becomes "[object Object]".
        // Labels and source items are left out, which lets the cases compare the order of elements
        // alone.
        const { k, ...rest } = one
        if (one.k === 'via') return 'via'
        return one.k === 'sources' ? k : [k, ...Object.values(rest)].join(':')
      })
    : turn
const lastTurn = () => told(chat().thread.at(-1))

// The default world has an empty thread, machine m1 and a cloud that says "From cloud" in two
// pieces. With documents left in the library, `answer` would search them and could end a turn with
// an unexpected `sources` element.
beforeEach(async () => {
  installServicePort()
  chat().reset()
  forgetSubscriptionProbe()
  restoreChatExecution({ nodeId: 'm1' })
  useKnowledge.setState({ docs: [] })
  cloudSends(cloudText('From '), cloudText('cloud'))
  await settled()
})

/**
 * `canWake` is what puts the machine's id behind the message, in the route element of "auto" as
 * well as in the error of "node".
 */
const ASLEEP: FakeComputer = { node: { online: false, state: 'asleep', canWake: true }, workspaces: null }
const SAID = runLine({ type: 'text', text: 'From m1' })
const READ = runLine({ type: 'tool_use', name: 'Read', input: { file_path: 'a.ts' } })
const BROKEN = new Error('out of memory')

/**
 * What a case changes. Without `phone` there is no model to answer, without `computer` the machine
 * is ready but its run says nothing, and without `cloudStatus` the cloud answers as set up before
 * each test.
 */
interface World {
  phone?: (string | Error)[]
  computer?: FakeComputer
  cloudStatus?: number
  text?: string
}

// A row holds the name, the target, the world, the expected elements and whether the cloud is
// asked. The pairs mark the borders: a phone that breaks before its first word passes the question
// on, but one that breaks after "Hi" keeps the word and adds an error. Likewise a run that only
// used a tool is wiped in "auto", while one that had spoken stays.
test.each<[string, ChatTarget, World, string[], boolean]>([
  ['a ready phone answers talk', 'auto', { phone: ['H', 'i'] }, ['text:Hi', 'via'], false],
  [
    'work goes past the phone',
    'auto',
    { phone: ['Hi'], text: 'test on my Mac', computer: { run: [READ, SAID, runDone('succeeded')] } },
    ['tool:Read:Read · a.ts:true', 'text:From m1', 'via'],
    false,
  ],
  [
    'a phone that fails at once is passed over',
    'auto',
    { phone: [BROKEN], computer: { workspaces: [] } },
    ['text:From cloud'],
    true,
  ],
  [
    'a phone that fails midway is not',
    'auto',
    { phone: ['Hi', BROKEN] },
    ['text:Hi', 'error:local_generation_failed'],
    false,
  ],
  ['a silent phone has not answered', 'phone', { phone: [] }, ['error:no_answer', 'via'], false],
  ['without a model nothing leaves the phone', 'phone', {}, ['error:phone_model_unavailable'], false],
  [
    'a failed model stays on the phone',
    'phone',
    { phone: [BROKEN] },
    ['error:local_generation_failed'],
    false,
  ],
  [
    'a sleeping computer is named',
    'auto',
    { computer: ASLEEP },
    ['route:auto_machine_asleep:m1', 'text:From cloud'],
    true,
  ],
  ['a sleeping computer is the end', 'node', { computer: ASLEEP }, ['error:machine_asleep:m1'], false],
  [
    'a failed run leaves no trace',
    'auto',
    { computer: { run: [READ, runDone('failed')] } },
    ['text:From cloud'],
    true,
  ],
  [
    'a failed run is the end',
    'node',
    { computer: { run: [runDone('failed')] } },
    ['error:machine_generation_failed'],
    false,
  ],
  [
    'a broken run keeps its text',
    'auto',
    { computer: { run: [SAID] } },
    ['text:From m1', 'error:connection_lost'],
    false,
  ],
  ['a silent run has not answered', 'node', {}, ['error:no_answer', 'via'], false],
  [
    'the phone is the spare',
    'cloud',
    { phone: ['Hi'], cloudStatus: 429 },
    ['text:Hi', 'route:cloud_down_phone_answered', 'via'],
    true,
  ],
  [
    'a failed spare leaves no trace',
    'cloud',
    { phone: ['Hi', BROKEN], cloudStatus: 503 },
    ['error:SSE error (xhr 503)'],
    true,
  ],
  [
    'a missing spare is offered',
    'cloud',
    { cloudStatus: 503 },
    ['route:cloud_down_get_model', 'error:SSE error (xhr 503)'],
    true,
  ],
  [
    'a refusal calls for no spare',
    'cloud',
    { phone: ['Hi'], cloudStatus: 401 },
    ['error:SSE error (xhr 401)'],
    true,
  ],
])('%s on "%s"', async (_, target, { phone, computer, cloudStatus, text = 'hello' }, elements, asksCloud) => {
  useChatExecution.getState().setTarget(target)
  computerIs(computer)
  if (phone) await phoneWrites(...phone)
  if (cloudStatus) fakeService.on(CLOUD, { status: cloudStatus })
  await chat().send(text)
  expect(lastTurn()).toEqual(elements)
  // Requests are counted rather than words, so a cloud that refuses with 401 still counts as
  // asked.
  expect(fakeService.sent(CLOUD).length > 0).toBe(asksCloud)
  expect(chat().streaming).toBe(false)
})

const ARTIFACT = { title: 'Plan', media: 'text/markdown', text: '# Plan' }

// A document counts as an answer just as words do, so in both cases the phone must not step in and
// clear the turn.
test.each([
  ['words', cloudText('Half'), 'text:Half'],
  ['a document', cloudEvent({ type: 'artifact', artifact: ARTIFACT }), 'artifact:[object Object]'],
])(
  '%s that had come before the connection to the cloud broke stay, though the phone could answer',
  async (_, event, element) => {
    useChatExecution.getState().setTarget('cloud')
    await phoneWrites('From the phone')
    const body = new ReadableStream({
      start: (controller) => controller.enqueue(new TextEncoder().encode(`${event}\n\n`)),
      // A rejected pull makes the stream fail. The wait before it lets the event reach the turn
      // first; otherwise there would be no answer to keep, and the phone would be asked.
      pull: () => settled().then(() => Promise.reject(new TypeError('Network request failed: cut off'))),
    })
    fakeService.on(CLOUD, new Response(body))
    await chat().send('hello')
    expect(lastTurn()).toEqual([element, 'error:connection_lost'])
  },
)

test('pictures go to the cloud alone, with the chat so far and without their address', async () => {
  await phoneWrites('**Hi**')
  await chat().send('hello')
  await chat().send(' look ', 'Be kind', [PICTURE])
  // The pattern covers the computer's paths too, so a single body shows that only the cloud was
  // asked, and only for the second message. The earlier answer travels as plain "Hi" without its
  // asterisks, " look " is trimmed, and the picture loses its `uri`.
  expect(fakeService.sent(/nodes|assistant/).map(({ body }) => body)).toEqual([
    {
      system: 'Be kind',
      messages: [
        { role: 'user', content: 'hello' },
        { role: 'assistant', content: 'Hi' },
        {
          role: 'user',
          content: [
            { type: 'text', text: 'look' },
            { type: 'image', mime: 'image/png', data: 'AAAA' },
          ],
        },
      ],
      model: 'anthropic/claude-sonnet-5',
      accepts: ['suggest', 'choices', 'run', 'artifact', 'validation'],
    },
  ])
})

test('refused pictures change nothing', async () => {
  useChatExecution.getState().setTarget('node')
  chat().setDraft('look')
  await chat().send('look', '', [PICTURE])
  // The draft has to survive along with the empty thread, so that the person does not lose the
  // typed words.
  expect(chat()).toMatchObject({ draft: 'look', thread: [], streaming: false })
})

test('the machine of the demo is not probed', async () => {
  // Without a node id in the execution, `computerLane` falls back to the node selected in the
  // store, which is the one set next.
  restoreChatExecution({})
  useNodeStore.getState().select('demo-node')
  await chat().send('hi')
  expect(lastTurn()).toEqual(['text:From cloud'])
  expect(fakeService.sent(/nodes/)).toEqual([])
})

test('a note is saved without a model, and later answers draw on it', async () => {
  // With this target a note is recognised even though no model is ready; in "auto" a ready model
  // is required first.
  useChatExecution.getState().setTarget('phone')
  await chat().send('remember: the gate code is 4711')
  expect(lastTurn()).toEqual([
    'tool:save_note:save_note:true',
    'text:Saved to your knowledge on this phone: «the gate code is 4711».',
    'sources',
  ])
  // Passages are looked up for the cloud as well: the saved note goes into the system text, and
  // `sources` closes the turn because the answer has text.
  useChatExecution.getState().setTarget('cloud')
  await chat().send('gate code?')
  expect(lastTurn()).toEqual(['text:From cloud', 'sources'])
  expect(fakeService.sent(CLOUD)[0]?.body).toMatchObject({ system: expect.stringContaining('4711') })
})

test.each([
  [
    [{ title: 'A', url: 'https://a.example' }],
    'Hi\n\nSources (ddg):\n- [A](https://a.example)',
    'ddg search · local model',
  ],
  [[], 'Hi', 'web unavailable · stayed local'],
])('the phone tells what its web search gave: %j', async (results, h, label) => {
  await phoneWrites('Hi')
  fakeService.on('/api/search', { body: { provider: 'ddg', results } })
  await chat().send('search the web for tea')
  // An empty result is still a reply from the service, so the last label must end in "phone" and
  // not in "offline-ready".
  expect(chat().thread.at(-1)).toMatchObject({
    els: [{ h }, { label }, { label: expect.stringMatching(/ · phone$/) }],
  })
})

test('the phone gets the newest messages that fit its context', async () => {
  await phoneWrites()
  const answer = jest.spyOn(fakeModels, 'answer')
  // Each of these messages has about 203 characters, which the estimate counts as 203 / 3 + 6, or
  // nearly 74 tokens. All 200 together are meant to exceed the context, so that the oldest must
  // go.
  const thread = Array.from(
    { length: 200 },
    (_, n): ChatTurn => ({ id: `${n}`, who: 'you', h: `${'word '.repeat(40)}${n}` }),
  )
  useChatStore.setState({ thread })
  await chat().send('and now?', 'Be kind')
  const texts = answer.mock.calls[0]![0].messages.map(({ content }) => content)
  expect(texts[0]).toMatch(/^Be kind\nYou are running locally/)
  expect(texts.slice(-2)).toEqual([expect.stringMatching(/199$/), 'and now?'])
  // Three characters a token, and six tokens around each message.
  const tokens = texts.map(({ length }) => length / 3 + 6)
  // The 384 tokens are the part of the context that the phone lane keeps free for the answer.
  const free = localLLMModel().nCtx - 384 - tokens.reduce((sum, one) => sum + one)
  expect(free).toBeGreaterThanOrEqual(0)
  // The upper bound catches a history cut too short: what is left over must be less than the
  // oldest kept message takes.
  expect(free).toBeLessThan(tokens[1]!)
})

test('a prompt that interrupts the phone waits for it, and the old answer stops growing', async () => {
  useChatExecution.getState().setTarget('phone')
  await phoneWrites('Second')
  // Only the first call is replaced; the second falls back to the fake that writes "Second". The
  // late token arrives after the abort, when `patch` no longer changes the turn.
  jest.spyOn(fakeModels, 'answer').mockImplementationOnce(async (_, onToken) => {
    onToken?.('First')
    await settled(40)
    onToken?.(' too late')
    return 'First too late'
  })
  const first = chat().send('one')
  await settled()
  await Promise.all([chat().send('two'), first])
  // The interrupted turn has no `via` element, since the phone lane returns on an abort before it
  // adds its labels.
  expect([told(chat().thread[1]), lastTurn()]).toEqual([['text:First'], ['text:Second', 'via']])
})

test('a replaced send takes its empty turn away and leaves streaming to the newer one', async () => {
  useChatExecution.getState().setTarget('cloud')
  const newer = openStream()
  // The first stream stays open without a word, so only the second send can end the first one.
  fakeService.on(CLOUD, openStream().response, newer.response)
  const first = chat().send('one')
  await settled()
  const second = chat().send('two')
  await first
  // The first send has finished by now, and its cleanup must not switch off the flag that belongs
  // to the second.
  expect(chat().streaming).toBe(true)
  newer.push(cloudEvent({ type: 'done' }))
  await second
  expect(chat().thread.map(({ who }) => who)).toEqual(['you', 'you', 'mic'])
  expect(lastTurn()).toEqual(['error:no_answer'])
})

test('tokens are shown once a frame, and a stop keeps those that were not shown yet', async () => {
  useChatExecution.getState().setTarget('cloud')
  // The callback is never run, so nothing reaches the thread by way of a frame. The returned 1
  // stands for a pending frame and keeps `patch` from asking for another.
  const frame = jest.spyOn(globalThis, 'requestAnimationFrame').mockImplementation(() => 1)
  const stream = openStream(cloudText('a'), cloudText('b'), cloudText('c'))
  fakeService.on(CLOUD, stream.response)
  const sending = chat().send('hi')
  await settled(20)
  // Three pieces have arrived, yet the turn is still empty and one frame was requested for all of
  // them.
  expect([lastTurn(), frame.mock.calls.length]).toEqual([[], 1])
  // The abort flushes "abc" at once, while "d", pushed afterwards, is dropped.
  chat().stop()
  stream.push(cloudText('d'))
  await sending
  expect(lastTurn()).toEqual(['text:abc'])
  frame.mockRestore()
})
