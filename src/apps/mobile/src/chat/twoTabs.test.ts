/*
 * Opens several copies of the app in one process and checks that their chats survive each other's
 * writes. Each copy has its own module registry, while the fake documents and service are common
 * to all. The tests interleave sends, drafts and closings through the tabs' chat stores, let
 * pending work settle, and then read the stored document. Writes that ask to be alone pass through
 * one queue.
 */
import { serialQueue } from '../platform/serialQueue'
import { cloudSends, cloudText, openStream, settled } from '../testing/fakeChat'
import { fakeService } from '../testing/fakeService'
import { fakeDocuments } from '../testing/fakeStores'
import type { useChatStore } from './chatStore'

type Chat = ReturnType<typeof useChatStore.getState>

interface Tab {
  chat(): Chat
  close(): void
}

/**
 * Never reset between tests, so a later tab skips more ids: the first draws none, the second 1000,
 * the third 2000.
 */
let tabsOpened = 0

/** The app once more: its own stores and session, over the same device and service. */
function openTab(): Tab {
  let tab!: Tab
  // The modules have to be required in here: an import at the top would give every tab the same
  // store. The callback runs at once, so `tab` is set before it is returned.
  jest.isolateModules(() => {
    const { installServicePort } = require('../testing/fakeChat')
    const { signInAs } = require('../testing/fakePerson')
    const { restoreChatExecution } = require('../chatTarget/chatExecution')
    const { useChatStore, setChatOwner } = require('./chatStore')
    const { nextTurnId } = require('./chatTurns')
    // Ids hold the time and a count; people are slower than this test, and never meet in both.
    for (let n = 0; n < 1000 * tabsOpened; n++) nextTurnId()
    tabsOpened += 1
    installServicePort()
    restoreChatExecution({ target: 'cloud' })
    signInAs()
    tab = { chat: useChatStore.getState, close: () => setChatOwner(null) }
  })
  return tab
}

/** What the chats hold, each turn in short. */
const storedThreads = (): string[][] => {
  const name = [...fakeDocuments.kept.keys()].find((key) => key.startsWith('corvane.chat.'))
  const { chats } = JSON.parse(fakeDocuments.kept.get(name ?? '') ?? '{"chats":[]}')
  // A question gives its own text, an answer the texts of its elements joined by commas.
  return chats.map(({ thread }: { thread: { h?: string; els?: { h: string }[] }[] }) =>
    thread.map(({ h, els }) => h ?? els?.map((element) => element.h).join() ?? ''),
  )
}

// As a browser does it for the tabs of one address.
const enqueue = serialQueue()
Object.assign(fakeDocuments, { alone: (_key: string, work: () => Promise<unknown>) => enqueue(work) })

beforeEach(() => cloudSends(cloudText('Sure')))

test('an exchange in one tab outlives whatever another tab with the same chat does', async () => {
  const first = openTab()
  await first.chat().send('One')
  await settled()
  const second = openTab()
  await settled()

  await first.chat().send('Two')
  await first.chat().send('Three')
  await settled()
  // This tab was opened before "Two" and "Three", so its own state must not replace the longer
  // stored thread.
  second.chat().setDraft('a')
  second.close()
  await settled()
  expect(storedThreads()).toEqual([['One', 'Sure', 'Two', 'Sure', 'Three', 'Sure']])
})

test('an answer that comes late stays with its question, and both tabs end with the same chat', async () => {
  const first = openTab()
  await first.chat().send('One')
  await settled()
  const second = openTab()
  await settled()

  const stream = openStream()
  fakeService.on('/api/assistant/chat', stream.response)
  const waiting = first.chat().send('Slow')
  await settled()
  // The slow request already holds its open stream, so this reply is for the other tab's question.
  cloudSends(cloudText('Quick'))
  await second.chat().send('Fast')
  await settled()
  stream.push(cloudText('Late'))
  stream.end()
  await waiting
  await settled()
  expect(storedThreads()).toEqual([['One', 'Sure', 'Slow', 'Late', 'Fast', 'Quick']])
  // Answers become false, so this compares the questions and their alternation with answers.
  expect(first.chat().thread.map((turn) => turn.who === 'you' && turn.h)).toEqual([
    'One',
    false,
    'Slow',
    false,
    'Fast',
    false,
  ])
})

test('in any order of sending, typing, opening and closing, no tab loses a word of the other', async () => {
  let seed = 7
  // A fixed seed repeats the same acts on each run. The first step turns 7 into 337897, so
  // `random(3)` would give 1. Products stay below 2^53 and are therefore exact.
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  const tabs = [openTab(), openTab(), openTab()]
  await settled()
  const asked: string[] = []
  const sending: Promise<void>[] = []
  const acts: ((chat: Chat) => unknown)[] = [
    (chat) => {
      // A tab that is still answering is passed over, so `asked` holds only questions that were
      // really sent, each with its own number.
      if (chat.streaming) return
      asked.push(`Question ${asked.length}`)
      sending.push(chat.send(asked.at(-1)!))
    },
    (chat) => chat.setDraft(`draft ${random(9)}`),
    (chat) => chat.newChat(),
    (chat) => chat.openChat(chat.chats[random(chat.chats.length || 1)]?.id ?? ''),
    (chat) => chat.closeChat(chat.activeId),
    (chat) => chat.addProject('Trip'),
    () => fakeDocuments.failing.add('write'),
    () => fakeDocuments.failing.clear(),
  ]
  for (let round = 0; round < 200; round++) {
    // Two times in three this sends or types, otherwise it takes any of the eight acts; sending
    // thus comes up in about 3 of 8 rounds.
    acts[random(3) ? random(2) : random(acts.length)]!(tabs[random(tabs.length)]!.chat())
    // About half the rounds go on without a pause, so acts also meet unfinished writes.
    if (random(2)) await settled(random(4))
  }
  await Promise.all(sending)
  // Writes must work again before the tabs close, or the last changes could not be stored.
  fakeDocuments.failing.clear()
  for (const tab of tabs) tab.close()
  await settled(20)
  const words = storedThreads().flat()
  // Sorted, since the questions are spread over several chats; comparing whole lists also catches
  // one stored twice.
  expect(words.filter((word) => word.startsWith('Question')).sort()).toEqual([...asked].sort())
})

test('a change made while another tab is being merged in does not undo what that tab added', async () => {
  const first = openTab()
  await first.chat().send('One')
  await settled()
  const second = openTab()
  await settled()
  await second.chat().send('Two')
  await settled()

  const release = fakeDocuments.hold('write')
  first.chat().addProject('Trip')
  await settled()
  // Comes while the write for the first project is held back.
  first.chat().addProject('Home')
  release()
  await settled()
  expect(storedThreads()).toEqual([['One', 'Sure', 'Two', 'Sure']])
})
