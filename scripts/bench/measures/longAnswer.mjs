/*
 * Compares answers of 500 and 50 000 characters, as text, list and table, by the longest stretch
 * of work they cause in a browser without a JIT. `storeChats` writes all finished answers to the
 * page's database at once, and after a reload `opening` finds each by its title. `streaming` needs
 * no stored chat: it starts a new one, and `answerByHand`, put in before the page's scripts, gives
 * it `window.tell` to write with. Stored chats need a key that the page itself has made, so a
 * draft is typed first.
 */
import { askBoko } from '../askBoko.mjs'
import { median } from '../browser.mjs'
import { openSignedIn } from '../hub.mjs'
import { launchWithoutJit, longestStretch } from '../stretches.mjs'
import { stretchRow } from '../stretchRow.mjs'

const [SMALL, LARGE] = [500, 50_000]
const ROUNDS = 3
const STREAMED_FRAMES = 20

const PASSAGE =
  '## Step\n\nThe **till** reads each order with `readOrders` and prices its lines one by one, then rounds the sum and prints it.\n\n- first the *menu*\n- then the tax\n\n```js\nconst total = lines.reduce(add, 0)\n```\n\n'
const SHAPES = {
  text: ['', PASSAGE],
  list: ['', '- Green **tea** costs 12.50, best with `jam`\n'],
  table: ['| Tea | Price | Note |\n|-|-|-|\n', '| Green **tea** | 12.50 | best with `jam` |\n'],
}

/**
 * Whole lines only, so the answer may run a little over: a list line has 45 characters, and 500
 * asked for become 12 lines, or 540. The head of a table comes once.
 */
const answerOf = ([head, line], length) => head + line.repeat(Math.ceil(length / line.length))

/** Stores chats of one question and one answer each, under their titles. */
async function storeChats(answers) {
  const settle = (request) =>
    new Promise((resolve) => request.addEventListener('success', () => resolve(request.result)))
  const database = await settle(indexedDB.open('corvane'))
  // A new transaction for each use, as one closes itself while the loop below waits between its
  // tries.
  const shelf = () => database.transaction('documents', 'readwrite').objectStore('documents')
  const findKey = async () =>
    (await settle(shelf().getAllKeys())).find((name) => name.startsWith('corvane.chat.'))
  let key = await findKey()
  // The page writes the key in its own time after the draft is typed; 50 tries of 200 ms give it
  // about ten seconds.
  for (let tries = 0; !key && tries < 50; tries++) {
    await new Promise((resolve) => setTimeout(resolve, 200))
    key = await findKey()
  }
  const chats = Object.entries(answers).map(([title, h]) => ({
    id: title,
    title,
    updatedAt: new Date().toISOString(),
    thread: [
      { id: `${title}-q`, who: 'you', h: title },
      { id: `${title}-a`, who: 'mic', els: [{ k: 'text', h: `${h}\n\nThe end of ${title}.` }] },
    ],
  }))
  await settle(shelf().put(JSON.stringify({ chats, activeId: 'first', projects: [] }), key))
}

/** Gives the page an answer that `tell` writes. */
function answerByHand() {
  const { fetch } = window
  window.fetch = async (url, init) => {
    if (!String(url).endsWith('/api/assistant/chat')) return fetch(url, init)
    const start = (stream) => {
      // Takes bare text and wraps it as a `text` event. No event ends the answer, so `streaming`
      // stops it with the page's button.
      window.tell = (delta) =>
        stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify({ type: 'text', delta })}\n\n`))
    }
    return new Response(new ReadableStream({ start }), { headers: { 'content-type': 'text/event-stream' } })
  }
}

async function streamLines({ line, frames }) {
  for (let n = 0; n < frames; n++) {
    window.tell(line)
    await new Promise(requestAnimationFrame)
  }
}

/** What one long answer costs at a time, without a JIT: to open its chat, and a frame while it is still written. */
export default async function longAnswer() {
  const browser = await launchWithoutJit()
  const { url, control, page, devtools, close } = await openSignedIn(browser)
  const button = (name) => page.getByRole('button', { name, exact: true })
  const field = page.getByRole('textbox', { name: 'Message BOKO' })

  async function opening(title) {
    await button('Projects and chats').click()
    const dialog = page.getByRole('dialog')
    await dialog.getByRole('textbox').fill(title)
    const entry = dialog.getByText(title, { exact: true })
    await entry.waitFor()
    await page.waitForTimeout(500)
    // The search is over before the measurement starts, so only the click and what follows count.
    // The closing sentence that `storeChats` adds shows that the answer is drawn to its end, and
    // the last second catches work that comes after it.
    return longestStretch(devtools, async () => {
      await entry.click()
      await page.getByText(`The end of ${title}.`).waitFor()
      await page.waitForTimeout(1000)
    })
  }

  async function streaming([head, line], length) {
    await button('New chat').click()
    await askBoko(page)
    // The whole length goes in as one piece, and two seconds let the page deal with it. The
    // measured frames then add one `line` each, which continues the same list or table, since the
    // answer ends with a newline.
    await page.evaluate((text) => window.tell(text), answerOf([head, line], length))
    await page.waitForTimeout(2000)
    const longest = await longestStretch(devtools, () =>
      page.evaluate(streamLines, { line, frames: STREAMED_FRAMES }),
    )
    await button('Stop response').click()
    await page.evaluate(() => delete window.tell)
    return longest
  }

  const row = (name, small, large) => stretchRow(name, { small, large, smallName: `${SMALL} characters` })
  const rows = []
  try {
    await control.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })
    await page.addInitScript(answerByHand)
    await page.goto(url)
    // Long enough for the history to be stored where long documents are.
    await field.fill('A draft. '.repeat(400))
    const answers = { first: 'Hello' }
    for (const [name, shape] of Object.entries(SHAPES)) {
      answers[`small ${name}`] = answerOf(shape, SMALL)
      answers[`large ${name}`] = answerOf(shape, LARGE)
    }
    await page.evaluate(storeChats, answers)
    await page.reload()
    await page.getByText('The end of first.').waitFor()
    for (const [name, shape] of Object.entries(SHAPES)) {
      const small = []
      const large = []
      // Small and large take turns, so the chat to open is never the one already on screen, and
      // the median of three rounds drops a single outlier.
      for (let round = 0; round < ROUNDS; round++) {
        small.push(await opening(`small ${name}`))
        large.push(await opening(`large ${name}`))
      }
      rows.push(row(`An answer of ${LARGE / 1000} KB opens as a ${name}`, median(small), median(large)))
      rows.push(
        row('… a frame while it is written', await streaming(shape, SMALL), await streaming(shape, LARGE)),
      )
    }
    return rows
  } finally {
    // The browser was launched here and not handed in, so it is closed here too.
    await close()
    await browser.close()
  }
}
