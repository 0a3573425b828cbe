// How the file browser takes a large tree and a large text, on a processor slowed four times.
import { lateInFling } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'
import { openingCells, timeToText } from '../timeToText.mjs'

const SLOWDOWN = 4
const ROUNDS = 5
const FRAMES = 500
const POINTS_A_FRAME = 40

/** Open folders of a hundred files each. */
const treeOf = (files) =>
  Array.from({ length: files / 100 }, (_, folder) => ({
    type: 'folder',
    name: `shelf${folder}`,
    open: true,
    children: Array.from({ length: 100 }, (_, n) => ({ type: 'file', path: `shelf${folder}/tea${n}.js` })),
  }))

/**
 * A line is padded to 49 characters and joined by a newline, so 5000 bytes are 100 lines and 500
 * 000 are 10 000.
 */
const textOf = (bytes) =>
  Array.from({ length: bytes / 50 }, (_, n) => `const price${n} = menu.priceOf('tea')`.padEnd(49)).join('\n')

export default async function files(browser) {
  const { url, page, devtools, close } = await openSignedIn(browser)
  // The routes read this at each request, so `openBoth` must fill it before it loads the page.
  const served = { project: '', text: '' }
  await page.route(/\/workspaces$/, (route) => route.fulfill({ json: [{ id: 'first' }, { id: 'second' }] }))
  await page.route(/\/first\/project/, (route) => route.fulfill({ json: { tree: [{ path: 'warm.js' }] } }))
  await page.route(/\/second\/project/, (route) => route.fulfill({ body: served.project }))
  await page.route(/\/second\/files\//, (route) => route.fulfill({ body: served.text }))
  const button = (name) => page.getByRole('button', { name, exact: true })

  async function openBoth(count, bytes) {
    served.project = JSON.stringify({ tree: treeOf(count) })
    served.text = textOf(bytes)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    await page.goto(`${url}/files`)
    // The one-file tree of the first workspace shows that the page is ready. Only then does the
    // slowdown begin, so loading the app counts in neither time.
    await button('warm.js').waitFor()
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    const tree = await button('second').evaluate(timeToText, 'tea9.js')
    // The space after `price9` keeps `price90` from matching. The awaited line is the tenth, in
    // the small text and the large one alike.
    return { tree, text: await button('tea0.js').evaluate(timeToText, 'price9 ') }
  }

  const small = []
  const large = []
  for (let round = 0; round < ROUNDS; round++) {
    small.push(await openBoth(200, 5000))
    // The large case ends each round, so after the loop its text is the one open for `textScroll`,
    // with its tree behind the Back button.
    large.push(await openBoth(20_000, 500_000))
  }
  const scroll = async (list) => {
    // Gives work left from the opening time to end before late frames are counted.
    await page.waitForTimeout(1500)
    return lateInFling(devtools, page.getByTestId(list), { frames: FRAMES, step: POINTS_A_FRAME })
  }
  const textScroll = await scroll('file-lines')
  await button('Back').click()
  const treeScroll = await scroll('files-tree')
  await close()

  return [
    [`A tree of 20 000 files opens, ${SLOWDOWN}× slower`, ...openingCells('tree', small, large)],
    ['… late frames while it scrolls', ...treeScroll],
    ['A text of 500 KB opens', ...openingCells('text', small, large)],
    ['… late frames while it scrolls', ...textScroll],
  ]
}
