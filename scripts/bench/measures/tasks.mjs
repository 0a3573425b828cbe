// How the task view takes a long thread, a long diff and a fast answer, on a processor slowed four times.
import { aimed } from '../aim.mjs'
import { lateInFling } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'
import { openingCells, timeToText } from '../timeToText.mjs'

const SLOWDOWN = 4
const ROUNDS = 5
const FRAMES = 500
const POINTS_A_FRAME = 40
const LIVE_LINES = 2000

/**
 * Goes through the five kinds in turn. The count must be a multiple of five, so that the last item
 * is an answer: with 50, item 49 says "49 adds up", the text that openBoth waits for.
 */
function transcriptOf(count) {
  const entries = [
    (n) => ({ kind: 'user', text: `Look at order ${n} once more` }),
    (n) => ({
      kind: 'tool',
      tool: 'Bash',
      text: JSON.stringify({ command: `node main.js orders/${n}.json` }),
    }),
    (n) => ({ kind: 'tool_result', tool: 'Bash', text: `total ${n}` }),
    (n) => ({
      kind: 'tool',
      tool: 'Edit',
      text: JSON.stringify({
        file_path: `orders/${n % 40}.json`,
        old_string: `a\n${n}`,
        new_string: `a\n${n + 1}`,
      }),
    }),
    (n) => ({
      kind: 'assistant',
      text: `Order **${n}** adds up now. The jam was counted twice in \`bill.js\`.`,
    }),
  ]
  const items = Array.from({ length: count }, (_, seq) => ({ seq, ...entries[seq % entries.length](seq) }))
  return { items, next: count }
}

/** Three files, the most that are all open at once. */
function diffOf(count) {
  // Lines repeat in fours: unchanged, added, removed, unchanged. The count is rounded up for each
  // file, so 200 gives 67 lines in each of three files, 201 in all.
  const line = (n) => `${' +- '[n % 4]}  const price${n} = menu.priceOf('tea number ${n}')`
  const lines = Array.from({ length: Math.ceil(count / 3) }, (_, n) => line(n)).join('\n')
  return ['bill', 'menu', 'till']
    .map((name) => `diff --git a/${name}.js b/${name}.js\n@@ -1 +1 @@\n${lines}\n`)
    .join('')
}

/** Counts the changes of the live answer, and the most of them that fell into one frame. */
function watchLiveAnswer() {
  const seen = { changes: 0, most: 0, inFrame: 0, length: 0 }
  window.liveAnswer = seen
  new MutationObserver(() => {
    const length = document.querySelector('[data-testid="task-live"]')?.textContent.length ?? 0
    // Only growth counts as a change. If the text grows from 4 to 8 and then to 12 characters
    // between two frames, that frame has two changes.
    if (length <= seen.length) return
    Object.assign(seen, { length, changes: seen.changes + 1, inFrame: seen.inFrame + 1 })
    seen.most = Math.max(seen.most, seen.inFrame)
  }).observe(document.body, { subtree: true, childList: true, characterData: true })
  // Sets the count back at each frame, for as long as the page lives.
  const nextFrame = () => {
    seen.inFrame = 0
    requestAnimationFrame(nextFrame)
  }
  nextFrame()
}

/** Makes the stream of a run bring one token every two milliseconds. */
function hurryRunStreams(count) {
  const { fetch } = window
  window.fetch = async (url, init) => {
    // Only the run with the id that the faked turn below hands out is replaced; other requests go
    // to the browser's own fetch.
    if (!/\/runs\/hurried\/events/.test(url)) return fetch(url, init)
    const delta = { type: 'text_delta', text: 'tea ' }
    const line = JSON.stringify({ type: 'stream_event', event: { type: 'content_block_delta', delta } })
    let sent = 0
    const pull = async (stream) => {
      await new Promise((resolve) => setTimeout(resolve, 2))
      // With a count of 2000, the calls that see 0 to 1999 send a token and the next one sends the
      // end of the run. The stream asks again only when the last promise has settled, so tokens
      // come one by one.
      const event = sent++ < count ? `line\ndata: ${line}` : 'done\ndata: succeeded'
      stream.enqueue(new TextEncoder().encode(`event: ${event}\n\n`))
    }
    return new Response(new ReadableStream({ pull }))
  }
}

/**
 * The session is a real one in the hub, but its transcript, diff and turn are answered here, so
 * their size is known exactly. The openings are timed first; scrolling and the live answer then
 * use the page that the last large round left open.
 */
export default async function tasks(browser) {
  const { url, control, page, devtools, close } = await openSignedIn(browser)
  const [machine] = await control.machines()
  await control.on(machine.id).addSession({ title: 'Long talk' })
  // The routes read this object at each request, so openBoth can change the data without setting
  // up new routes.
  const served = { transcript: '', diff: '' }
  await page.route(/\/transcript\/events/, (route) => route.fulfill({ status: 404 }))
  // The whole transcript goes only to the request that starts from 0. Later ones get an empty
  // object, so no items are sent twice.
  await page.route(/\/transcript\?/, (route) =>
    route.fulfill({ body: route.request().url().endsWith('after=0') ? served.transcript : '{}' }),
  )
  await page.route(/\/git\/diff/, (route) => route.fulfill({ body: served.diff }))
  await page.route(/\/turn$/, (route) => route.fulfill({ json: { runId: 'hurried' } }))
  await page.addInitScript(hurryRunStreams, LIVE_LINES)
  const button = (name) => page.getByRole('button', { name })

  /** Opens the conversation and then its working tree, in a page that has already loaded their code. */
  async function openBoth(items, lines) {
    served.transcript = JSON.stringify(transcriptOf(items))
    served.diff = JSON.stringify({ diff: diffOf(lines) })
    // The first visit runs at full speed and is not timed. The slowdown has to come after goBack,
    // or loading the code would be slowed too.
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    await page.goto(`${url}/tasks`)
    await button('Long talk').click()
    await page.getByText(`${items - 1} adds up`).waitFor()
    await page.goBack()
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    const thread = await button('Long talk').evaluate(timeToText, `${items - 1} adds up`)
    await button(/^Diff/).click()
    return { thread, diff: await button('Working tree').evaluate(timeToText, 'tea number 9') }
  }

  const small = []
  const large = []
  for (let round = 0; round < ROUNDS; round++) {
    small.push(await openBoth(50, 200))
    // Large comes after small in each round, so that the loop ends with the 20 000 lines open for
    // the scrolling below.
    large.push(await openBoth(5000, 20_000))
  }
  const scroll = async (list, step) => {
    await page.waitForTimeout(1500)
    return lateInFling(devtools, page.getByTestId(list), { frames: FRAMES, step })
  }
  // The diff goes first because it is already on the screen; the thread needs a click on Chat. The
  // thread is flung the other way, hence the minus.
  const diffScroll = await scroll('task-diff', POINTS_A_FRAME)
  await button('Chat').click()
  const threadScroll = await scroll('task-thread', -POINTS_A_FRAME)

  await page.evaluate(watchLiveAnswer)
  await page.getByRole('textbox').last().fill('Go on')
  await button('Send').click()
  // Stop must be seen first: a Send button still there from before the click would otherwise pass
  // for the end of the answer. The end may take up to three minutes on the slowed processor.
  await button('Stop').waitFor()
  await button('Send').waitFor({ timeout: 180_000 })
  const live = await page.evaluate(() => window.liveAnswer)
  await close()

  return [
    [`A thread of 5000 items opens, ${SLOWDOWN}× slower`, ...openingCells('thread', small, large)],
    ['… late frames while it scrolls', ...threadScroll],
    ['A diff of 20 000 lines opens', ...openingCells('diff', small, large)],
    ['… late frames while it scrolls', ...diffScroll],
    [
      'Redraws of a live answer in one frame',
      ...aimed(live.most, { atMost: 1 }, `${live.changes} for ${LIVE_LINES} tokens`),
    ],
  ]
}
