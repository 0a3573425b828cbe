// Run by measures/chatHistory.mjs; prints what it measured as JSON.
import { useChatStore } from '../../src/apps/mobile/src/chat/chatStore.ts'
import { documents } from '../../src/apps/mobile/src/platform/storage/documents.ts'
import { signInAs, signOutNow } from '../../src/apps/mobile/src/testing/fakePerson.ts'
import { device, leaveApp } from './chatDevice.mjs'
import { timed, usuallyHeldMs } from './heldLoop.mjs'

const KEYS = 25
const TURNS = 50
const ANSWER = 'Hello, this is an answer. **See** the file `a.ts`, then a table. '.repeat(10)
const RUSSIAN = 'Привет, это ответ. **Смотри** файл `a.ts`, а потом таблицу. '.repeat(10)

const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))
const chat = useChatStore.getState

/**
 * Builds a stored history of about this many bytes by dividing the target by the size of one chat.
 * A chat takes about 23 000 bytes, so 50 000 make two chats and 5 000 000 more than two hundred.
 * There is at least one, since `activeId` names c0.
 */
function historyOf(bytes) {
  const thread = (chatId) =>
    Array.from({ length: TURNS }, (_, n) => {
      const id = `${chatId}-${n}`
      // Odd turns are answers, in Russian and English by turns: n = 1 is Russian, n = 3 is
      // English.
      return n % 2
        ? { id, who: 'mic', els: [{ k: 'text', h: n % 4 > 1 ? ANSWER : RUSSIAN }] }
        : { id, who: 'you', h: `Question ${n}` }
    })
  const one = (n) => ({
    id: `c${n}`,
    title: 'Question 0',
    projectId: null,
    draft: '',
    archived: false,
    updatedAt: '2026-01-01T00:00:00.000Z',
    thread: thread(`c${n}`),
  })
  const count = Math.max(1, Math.round(bytes / Buffer.byteLength(JSON.stringify(one(0)))))
  return JSON.stringify({
    chats: Array.from({ length: count }, (_, n) => one(n)),
    activeId: 'c0',
    projects: [],
  })
}

/**
 * The bytes are counted from zero for each piece of work, so a save that comes late has to fall
 * within the waiting at the end of `work`, or it is counted nowhere.
 */
async function measured(work) {
  device.written = 0
  const { heldMs } = await timed(work)
  return { heldMs, written: device.written }
}

/** Times the app for a person who has this many bytes of chats. */
async function withChats(bytes) {
  const email = `${bytes}@example.com`
  const owner = encodeURIComponent(JSON.stringify([email, null]))
  await documents.write(`corvane.chat.${owner}.json`, historyOf(bytes))

  device.written = 0
  const openingMs = await usuallyHeldMs(async () => {
    // The wait below relies on `loading` being set by the time this returns; otherwise the round
    // would end before the chats are read.
    signInAs({ email })
    while (chat().loading) await pause(5)
    signOutNow()
  })
  // The time is the middle one of the rounds, but the bytes are the sum of all of them.
  const opening = { heldMs: openingMs, written: device.written }
  signInAs({ email })
  while (chat().loading) await pause(5)
  const typing = await measured(async () => {
    // Each key takes the draft fresh from the store, as it stands after the key before.
    for (let n = 0; n < KEYS; n++) {
      chat().setDraft(`${chat().draft}a`)
      await pause(100)
    }
    await pause(600)
  })
  const leaving = await measured(async () => {
    leaveApp()
    await pause(2000)
  })
  // Figures for a draft that never reached the file would mean nothing, so the 25 typed letters
  // must be found in the first chat.
  const kept = JSON.parse(await documents.read(`corvane.chat.${owner}.json`))
  if (kept.chats[0].draft.length !== KEYS) throw new Error('the draft was not kept')
  return { opening, typing, leaving }
}

// The two sizes run one after the other, because they share the byte counter and the signed-in
// person.
console.log(JSON.stringify([await withChats(50_000), await withChats(5_000_000)]))
process.exit(0)
