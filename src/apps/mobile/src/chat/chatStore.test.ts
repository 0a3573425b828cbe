/*
 * Runs the real chat store against fake documents, a fake service and fake sign-ins. The usual
 * path is to sign in, let the history load, act, settle, and then compare the store with the JSON
 * that was kept. Signing in as a second person and back again stands for a restart, because it
 * makes the store read its files anew. Timing matters throughout: `settled()` lets pending work
 * finish, and `settled(600)` also outlasts the delay before typing is written.
 */
import { restoreChatExecution, useChatExecution } from '../chatTarget/chatExecution'
import { getSelectedNodeId } from '../data/nodeStore'
import { chooseNode } from '../data/preferredNode'
import { setAppActive } from '../testing/fakeActivity'
import {
  cloudEvent,
  cloudSends,
  cloudText,
  installServicePort,
  openStream,
  settled,
} from '../testing/fakeChat'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { fakeDocuments } from '../testing/fakeStores'
import { useChatStore } from './chatStore'

/**
 * The name carries a percent-encoded JSON pair of the owner's email and null, so another person's
 * chats do not land in this file.
 */
const FILE = 'corvane.chat.%5B%22anna%40example.com%22%2Cnull%5D.json'
/**
 * Each call takes a fresh snapshot. A state kept in a variable would not show later changes.
 */
const chat = useChatStore.getState
const titles = (history: { chats: { title: string }[] } = chat()) => history.chats.map(({ title }) => title)
const stored = () => JSON.parse(fakeDocuments.kept.get(FILE) ?? 'null')

/**
 * One stored chat with the draft `half`, and two projects. The second has a number for a title, so
 * loading must drop it.
 */
const history = (...thread: object[]) =>
  JSON.stringify({
    chats: [{ id: 'old', title: 'Old', updatedAt: '', draft: 'half', thread }],
    activeId: 'old',
    projects: [
      { id: 'p', title: 'Trip' },
      { id: 'q', title: 7 },
    ],
  })
const OLD_TURN = { id: '1', who: 'you', h: 'Old' }

async function signIn(email = 'anna@example.com') {
  signInAs({ email })
  await settled()
}

beforeEach(() => {
  installServicePort()
  restoreChatExecution({ target: 'cloud' })
  cloudSends(cloudText('Sure'))
})

// Signing out and settling lets late writes finish here and not in the next test.
afterEach(async () => {
  signOutNow()
  await settled()
})

test('chats come back with their project, draft and place, and only for their owner', async () => {
  await signIn()
  await chat().send('Plan it')
  const first = chat().activeId
  const projectId = chat().addProject(' Trip ')
  chat().moveToProject(projectId)
  chat().setDraft('and then')
  chat().newChat(null)
  // The second call finds a chat that is still empty, and the titles below show that no further
  // one is added.
  chat().newChat(null)
  // This target belongs to the new chat. Opening the first one later must bring `cloud` back.
  useChatExecution.getState().setTarget('phone')

  await signIn('boris@example.com')
  expect(chat()).toMatchObject({ chats: [], projects: [], thread: [], draft: '' })
  await signIn()
  expect(titles()).toEqual(['New chat', 'Plan it'])
  chat().openChat(first)
  expect(chat()).toMatchObject({
    projectId,
    draft: 'and then',
    thread: [{ h: 'Plan it' }, { els: [{ h: 'Sure' }] }],
  })
  expect(useChatExecution.getState().target).toBe('cloud')
  expect([...fakeDocuments.kept.keys()]).toEqual([FILE])
})

test.each([
  ['the open chat brings its machine back', null, 'old'],
  ['a machine chosen while the history is read, as by pairing, stays chosen', 'paired', 'paired'],
])('%s', async (_, chosen, expected) => {
  await signIn()
  restoreChatExecution({ target: 'cloud', nodeId: 'old' })
  await chat().send('Plan it')
  await signIn('boris@example.com')

  // Not settled on purpose: the choice on the next line has to fall while the history is still
  // being read.
  signInAs({ email: 'anna@example.com' })
  chooseNode(chosen)
  await settled()
  expect([getSelectedNodeId(), useChatExecution.getState().nodeId]).toEqual([expected, expected])
})

test('what is being written leaves the field when it is sent itself, and not with another prompt', async () => {
  chat().setDraft(' And the hotel ')
  await chat().send('Try that again')
  expect(chat().draft).toBe(' And the hotel ')
  await chat().send(chat().draft)
  expect(chat().draft).toBe('')
  chat().reset()
})

// `al` also occurs inside the stored `half`. Looking for the typed letters in the stored draft
// would therefore lose them; the right result is `half al`.
test('what is typed while the history is read stays, also where the stored draft has the same letters', async () => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN))
  const release = fakeDocuments.hold('read')
  await signIn()
  chat().setDraft('a')
  chat().setDraft('al')
  release()
  await settled()
  expect([chat().activeId, chat().draft]).toEqual(['old', 'half al'])
})

test('closing the active chat opens the next of its project, or a new one', async () => {
  await chat().send('One')
  chat().newChat()
  await chat().send('Two')
  chat().closeChat(chat().activeId)
  expect(chat().thread[0]).toMatchObject({ h: 'One' })
  chat().closeChat(chat().activeId)
  // Closed chats stay in the list as archived. The one unarchived entry is the new chat opened
  // after the last was closed.
  expect(chat().chats.map(({ archived }) => archived)).toEqual([false, true, true])
  chat().reset()
})

// The text arrives only after the tap, so reopening the active chat must neither stop the stream
// nor detach the answer from its turn.
test('the open chat, tapped in the list, goes on with its answer', async () => {
  const stream = openStream()
  fakeService.on('/api/assistant/chat', stream.response)
  const sending = chat().send('Hi')
  await settled()
  chat().openChat(chat().activeId)
  stream.push(cloudText('All of it'))
  stream.push(cloudEvent({ type: 'done' }))
  await sending
  expect(chat().thread[1]).toMatchObject({ els: [{ h: 'All of it' }] })
  chat().reset()
})

test('an answer is written when it starts and ends, and stays with its owner when they leave in its middle', async () => {
  await signIn()
  const stream = openStream()
  fakeService.on('/api/assistant/chat', stream.response)
  const write = jest.spyOn(fakeDocuments, 'write')
  const sending = chat().send('Hi')
  for (const word of ['a', 'b', 'c']) {
    stream.push(cloudText(word))
    await settled(20)
  }
  // Three pieces have arrived, yet only the write at the start has happened. Streaming itself does
  // not write.
  expect(write).toHaveBeenCalledTimes(1)
  await signIn('boris@example.com')
  stream.push(cloudEvent({ type: 'done' }))
  await sending
  expect(chat().thread).toEqual([])
  // The kept file belongs to the first person and holds the three pieces as one text, although
  // they left before `done`.
  expect(stored().chats[0].thread[1].els).toEqual([{ k: 'text', h: 'abc' }])
  write.mockRestore()
})

test.each([
  ['a moment later', () => settled(600)],
  ['when the app leaves the screen', () => setAppActive(false)],
  ['when the person leaves', signOutNow],
])('typing is written in one go, %s', async (_, then) => {
  await signIn()
  const write = jest.spyOn(fakeDocuments, 'write')
  for (const draft of ['a', 'ab', 'abc']) {
    chat().setDraft(draft)
    await settled()
  }
  await then()
  await settled()
  expect([write.mock.calls.length, stored().chats[0].draft]).toEqual([1, 'abc'])
  write.mockRestore()
  setAppActive(true)
})

test('what the device still does for one person who has left meets nothing of the next', async () => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN))
  await signIn()
  const { write } = fakeDocuments
  // Does nothing until a draft write begins and replaces it, so the wait of 600 below must come
  // before it is called.
  let refuseDraft = () => {}
  const writing = jest.spyOn(fakeDocuments, 'write').mockImplementation((name, text) =>
    name.startsWith('corvane.draft.')
      ? new Promise((_, reject) => {
          refuseDraft = () => reject(new Error('no room'))
        })
      : write.call(fakeDocuments, name, text),
  )
  chat().setDraft('half a thought')
  await settled(600)
  const byAnotherTab = { id: 'other', title: 'Other', updatedAt: '', draft: '', thread: [OLD_TURN] }
  // Adds a chat to the file behind the store's back. The write made on leaving must merge with it
  // and not replace it.
  fakeDocuments.kept.set(FILE, JSON.stringify({ ...stored(), chats: [...stored().chats, byAnotherTab] }))

  await signIn('boris@example.com')
  expect([titles(), titles(stored())]).toEqual([[], ['Old', 'Other']])
  await chat().send('Mine')
  // The first person's write fails while the second has a chat open. Handling that failure must
  // not put `Mine` into the first person's file.
  refuseDraft()
  await settled()
  expect(titles(stored())).toEqual(['Old', 'Other'])
  writing.mockRestore()
})

// A turn with an empty `els` is an answer that had no content yet, so loading leaves it out and
// keeps the turn before it.
test('an answer that never began is not shown after a restart', async () => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN, { id: '2', who: 'mic', els: [] }))
  await signIn()
  expect(chat().thread).toEqual([OLD_TURN])
})

// Nothing is awaited after the sign-out: the thread must be empty at once, and no document may
// ever have been written.
test('what a token session said is gone after it', async () => {
  signInAs({ email: null, mode: 'token', token: 'secret' })
  await chat().send('Hi')
  signOutNow()
  expect([chat().thread, fakeDocuments.kept.size]).toEqual([[], 0])
})

test('a damaged history is not loaded, and is set aside before anything is written', async () => {
  // One turn without an id makes the whole history count as damaged. The exact text must survive
  // under the `.bad` name.
  const damaged = history(OLD_TURN, { who: 'you', h: 'no id' })
  fakeDocuments.kept.set(FILE, damaged)
  await signIn()
  expect(chat()).toMatchObject({ chats: [], storageError: true })
  await chat().send('New')
  await settled()
  expect([fakeDocuments.kept.get(`${FILE}.bad`), titles(stored()), chat().storageError]).toEqual([
    damaged,
    ['New'],
    false,
  ])
})

// A known kind with a wrong field is dropped, while an unknown kind passes through unchanged, so a
// history from a newer app does not lose it.
test('an element that could not be drawn is left out, and one of a newer kind is kept', async () => {
  fakeDocuments.kept.set(
    FILE,
    history({
      id: '2',
      who: 'mic',
      els: [
        { k: 'text', h: 5 },
        { k: 'poll', of: 1 },
      ],
    }),
  )
  await signIn()
  expect(chat()).toMatchObject({ thread: [{ els: [{ k: 'poll', of: 1 }] }], projects: [{ id: 'p' }] })
})

test('a history that could not be read is not written over, and joins the list once it can', async () => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN))
  fakeDocuments.failing.add('read')
  await signIn()
  await chat().send('New')
  await settled()
  expect([chat().storageError, titles(stored())]).toEqual([true, ['Old']])
  fakeDocuments.failing.clear()
  // Leaving the screen makes the store try again. It now reads the old chats, puts them behind the
  // new one and writes both.
  setAppActive(false)
  await settled()
  expect([chat().storageError, titles(), titles(stored())]).toEqual([false, ['New', 'Old'], ['New', 'Old']])
})

// Typed words join the stored draft, `half` and `more` giving `half more`. A sent message opens a
// chat of its own, so the old draft stays with the old chat.
test.each([
  ['typed', () => chat().setDraft('more'), ['Old'], 'half more'],
  ['sent', () => chat().send('New'), ['New', 'Old'], ''],
])('what is %s while the history is read is kept', async (_, act, chats, draft) => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN))
  const release = fakeDocuments.hold('read')
  await signIn()
  await act()
  release()
  await settled()
  expect([titles(), titles(stored()), chat().draft]).toEqual([chats, chats, draft])
})

test('typing in a stored chat writes a small file, from which the words come back when the app was ended', async () => {
  fakeDocuments.kept.set(FILE, history(OLD_TURN))
  await signIn()
  const write = jest.spyOn(fakeDocuments, 'write')
  chat().setDraft('half a thought')
  await settled(600)
  expect(write.mock.calls.map(([name]) => name)).toEqual([expect.not.stringContaining('corvane.chat.')])

  // Nobody told the store that the app ends, and the next start reads what is there.
  const device = new Map(fakeDocuments.kept)
  await signIn('boris@example.com')
  for (const [name, text] of device) fakeDocuments.kept.set(name, text)
  await signIn()
  expect(chat().draft).toBe('half a thought')

  // Leaving the screen is what moves the draft from the small file into the history.
  setAppActive(false)
  await settled()
  expect(stored().chats[0].draft).toBe('half a thought')
  write.mockRestore()
})

test('what was typed in two chats comes back in both, though the app ended before the history was written', async () => {
  const other =
    '{"id":"other","title":"Other","updatedAt":"","draft":"","thread":[{"id":"1","who":"you","h":"Hi"}]}'
  fakeDocuments.kept.set(FILE, history(OLD_TURN).replace('"chats":[', `"chats":[${other},`))
  await signIn()
  const { write } = fakeDocuments
  const writing = jest.spyOn(fakeDocuments, 'write').mockImplementation(async (name, text) => {
    // History writes fail, so the words can come back only from the draft file, which has to hold
    // both chats at once.
    if (name === FILE) throw new Error('the app has ended')
    await write(name, text)
  })
  for (const id of ['old', 'other']) {
    chat().openChat(id)
    chat().setDraft(`in ${id}`)
    await settled(600)
  }

  const device = new Map(fakeDocuments.kept)
  await signIn('boris@example.com')
  writing.mockRestore()
  for (const [name, text] of device) fakeDocuments.kept.set(name, text)
  await signIn()
  expect(Object.fromEntries(chat().chats.map(({ id, draft }) => [id, draft]))).toEqual({
    old: 'in old',
    other: 'in other',
  })
})

test.each([
  ['what was sent does not come back as a draft', () => chat().send('half a thought'), ''],
  ['what was typed last comes back', () => chat().setDraft('a whole thought'), 'a whole thought'],
])('after the clock was put back, %s', async (_, act, draft) => {
  // Both times lie far ahead of the clock, with the draft five seconds newer than its chat, so it
  // is restored at first. Whatever is done next gets an earlier clock time and must still win over
  // it.
  const [saved, typed] = ['2999-01-01T00:00:00.000Z', '2999-01-01T00:00:05.000Z']
  fakeDocuments.kept.set(FILE, history(OLD_TURN).replace('"updatedAt":""', `"updatedAt":"${saved}"`))
  fakeDocuments.kept.set(
    FILE.replace('chat', 'draft'),
    JSON.stringify([{ chatId: 'old', draft: 'half a thought', updatedAt: typed }]),
  )
  await signIn()
  expect(chat().draft).toBe('half a thought')
  await act()
  await settled(600)

  // Nobody told the store that the app ends, and the next start reads what is there.
  const device = new Map(fakeDocuments.kept)
  await signIn('boris@example.com')
  for (const [name, text] of device) fakeDocuments.kept.set(name, text)
  await signIn()
  expect(chat().draft).toBe(draft)
})
