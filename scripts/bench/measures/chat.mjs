/*
 * Measures the processor time of 500 streamed tokens twice, in an empty chat and at the end of a
 * 4000-token answer after 500 turns, and holds the second to 1.5 times the first. `instrument`
 * leaves `window.tell` and `window.writes` in the page, and `feed` uses them to write the answer
 * and to count. `answer` runs one stream from question to end. Between the two, `storeHistory`
 * replaces the stored chats and a reload makes the page read them.
 */
import { aimed } from '../aim.mjs'
import { askBoko } from '../askBoko.mjs'
import { busyMs } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'

const THROTTLE = 4
const TURNS = 500
const TOKENS = 4000
const MEASURED = 500
const TOKENS_A_FRAME = 4
const TIMES_MAX = 1.5

const PASSAGE =
  '## Step\n\nThe **till** reads each order with `readOrders` and prices its lines one by one, then rounds the sum and prints it.\n\n- first the *menu*\n- then the tax\n\n```js\nconst total = lines.reduce(add, 0)\n```\n\n'
/**
 * The split falls behind each space and keeps it, so the pieces joined give the passage again.
 */
const WORDS = PASSAGE.split(/(?<= )/)
/**
 * The words start over at the passage's end, and a range goes on where the one before it stopped:
 * `tokens(0, 3500)` and `tokens(3500, 4000)` join without a gap.
 */
const tokens = (from, to) => Array.from({ length: to - from }, (_, n) => WORDS[(from + n) % WORDS.length])

/** Gives the page an answer that `feed` writes, at a pace that no network disturbs, and counts what it stores. */
function instrument() {
  window.writes = 0
  const { put } = IDBObjectStore.prototype
  IDBObjectStore.prototype.put = function (value, key) {
    if (String(key).startsWith('corvane.chat.')) window.writes++
    return put.call(this, value, key)
  }
  const { fetch } = window
  window.fetch = async (url, init) => {
    if (!String(url).endsWith('/api/assistant/chat')) return fetch(url, init)
    // `start` runs while the stream is being built, so `window.tell` exists once the page has
    // asked, and not before.
    const start = (stream) => {
      window.tell = (event) => stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`))
    }
    return new Response(new ReadableStream({ start }), { headers: { 'content-type': 'text/event-stream' } })
  }
}

async function feed({ deltas, each }) {
  // Starting from minus the count so far leaves only the writes of this run: 12 before and 15
  // after give 3.
  const counts = { frames: 0, redraws: 0, writes: -window.writes }
  const changes = new MutationObserver(() => counts.redraws++)
  changes.observe(document.querySelector('[data-testid="chat-thread"]'), {
    subtree: true,
    childList: true,
    characterData: true,
  })
  // Each pass hands over the tokens of one frame: 500 at 4 a frame make 125 frames. Without deltas
  // nothing is written and the counts stay 0.
  for (let at = 0; at < deltas.length; at += each, counts.frames++) {
    for (const delta of deltas.slice(at, at + each)) window.tell({ type: 'text', delta })
    await new Promise(requestAnimationFrame)
  }
  changes.disconnect()
  return { ...counts, writes: counts.writes + window.writes }
}

/** Stores a history whose open chat has so many turns. */
async function storeHistory({ turns, text }) {
  const settle = (request) =>
    new Promise((resolve) => request.addEventListener('success', () => resolve(request.result)))
  const shelf = (await settle(indexedDB.open('corvane')))
    .transaction('documents', 'readwrite')
    .objectStore('documents')
  // Reading the keys and writing share one transaction, which closes itself when no request is
  // left, so nothing else may be awaited between them.
  const key = (await settle(shelf.getAllKeys())).find((name) => name.startsWith('corvane.chat.'))
  const thread = Array.from({ length: turns }, (_, n) =>
    n % 2
      ? { id: `t${n}`, who: 'mic', els: [{ k: 'text', h: text }] }
      : { id: `t${n}`, who: 'you', h: `Question ${n}` },
  )
  const chats = [{ id: 'long', title: 'Long', updatedAt: new Date().toISOString(), thread }]
  await settle(shelf.put(JSON.stringify({ chats, activeId: 'long', projects: [] }), key))
}

/** What a streaming answer costs at the start of a chat, and at the end of a long answer in a long chat. */
export default async function chat(browser) {
  const { url, control, page, devtools, close } = await openSignedIn(browser, { reducedMotion: 'reduce' })
  const field = page.getByRole('textbox', { name: 'Message BOKO' })
  const slow = (rate) => devtools.send('Emulation.setCPUThrottlingRate', { rate })

  // The `before` tokens go in at full speed, 100 a frame, and a pause lets the work they left
  // finish. `busyMs` is read on both sides of the measured stream, and the difference is the
  // result.
  async function answer(before) {
    await askBoko(page)
    await page.getByText('BOKO is working…').waitFor()
    await page.evaluate(feed, { deltas: tokens(0, before), each: 100 })
    await page.waitForTimeout(1000)
    await slow(THROTTLE)
    const started = await busyMs(devtools)
    const counts = await page.evaluate(feed, {
      deltas: tokens(before, before + MEASURED),
      each: TOKENS_A_FRAME,
    })
    const ms = (await busyMs(devtools)) - started
    await slow(1)
    await page.evaluate(() => {
      window.tell({ type: 'done' })
      delete window.tell
    })
    await page.waitForTimeout(1000)
    return { ms, ...counts }
  }

  try {
    await control.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })
    // Runs again at each load, so after the reload the answers are still fed by hand and `writes`
    // starts at 0.
    await page.addInitScript(instrument)
    await page.goto(url)
    // The engine compiles what runs often: both are measured once that has happened.
    await answer(TOKENS - MEASURED)
    await page.getByRole('button', { name: 'New chat' }).click()
    const first = await answer(0)
    await page.evaluate(storeHistory, { turns: TURNS, text: PASSAGE })
    await page.reload()
    // Even turns are the questions, so of 500 turns number 498 is the last one: seeing it tells
    // that the stored history is on screen.
    await page.getByText(`Question ${TURNS - 2}`).waitFor()
    const last = await answer(TOKENS - MEASURED)

    await page.getByTestId('chat-thread').evaluate((thread) => {
      window.changed = 0
      new MutationObserver(() => window.changed++).observe(thread, {
        subtree: true,
        childList: true,
        characterData: true,
      })
    })
    await field.pressSequentially('and what comes next')
    const changed = await page.evaluate(() => window.changed)

    return [
      [
        `The first ${MEASURED} tokens in an empty chat, ${THROTTLE}× slower`,
        `${first.ms.toFixed(0)} ms`,
        'processor time, with reduced motion: an animation would count as their cost',
      ],
      [
        `… the last of ${TOKENS} after ${TURNS} turns`,
        ...aimed(last.ms, { atMost: TIMES_MAX * first.ms, unit: 'ms' }),
      ],
      ['… redraws', ...aimed(last.redraws, { atMost: last.frames }, 'one a frame')],
      ['… writes of the history', ...aimed(last.writes, { atMost: MEASURED / 20 }, `for ${MEASURED} tokens`)],
      ['… changes to the thread while typing', ...aimed(changed, { atMost: 0 })],
    ]
  } finally {
    await close()
  }
}
