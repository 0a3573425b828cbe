// What opening the note composer costs at a time, without a JIT, with many notes kept on the device.
import { median } from '../browser.mjs'
import { openSignedIn } from '../hub.mjs'
import { launchWithoutJit, longestStretch } from '../stretches.mjs'
import { stretchRow } from '../stretchRow.mjs'

const [SMALL, LARGE] = [5, 500]
const ROUNDS = 3

/** Leaves so many notes on the device, of the person whose draft lies there. */
async function keepNotes({ count, most }) {
  const settle = (request) =>
    new Promise((resolve) => request.addEventListener('success', () => resolve(request.result)))
  const database = await settle(indexedDB.open('corvane'))
  const shelf = () => database.transaction('files', 'readwrite').objectStore('files')
  const folder = 'note-drafts/'
  let draft
  // The page saves its draft in its own time, so this reads the keys until one is there. What
  // stands between the folder and `.json` is the owner: `note-drafts/ann.json` gives `ann`.
  while (!draft) draft = (await settle(shelf().getAllKeys())).find((key) => key.startsWith(folder))
  const owner = draft.slice(folder.length, -'.json'.length)
  // One transaction serves all the writes; nothing is awaited inside the loop, so it stays open to
  // the end.
  const notes = shelf()
  for (let n = 0; n < most; n++) {
    const key = `${folder}${encodeURIComponent(`local:${owner}:note${n}`)}.json`
    const note = { id: `note${n}`, title: `Tea ${n}`, text: 'Green, with jam. '.repeat(20) }
    // Every round walks all 500 keys: with a count of 5 it writes notes 0 to 4 and removes 5 to
    // 499, which a larger round may have left. Deleting a missing key does nothing.
    if (n < count) notes.put(new Blob([JSON.stringify(note)]), key)
    else notes.delete(key)
  }
  // The page is loaded anew right after this, so the notes must be stored by then.
  await new Promise((resolve) => notes.transaction.addEventListener('complete', resolve))
}

export default async function notes() {
  const browser = await launchWithoutJit()
  const { url, page, devtools, close } = await openSignedIn(browser)
  const newNote = page.getByRole('button', { name: '＋ New note', exact: true })

  async function opening(count) {
    await page.evaluate(keepNotes, { count, most: LARGE })
    // A fresh load, so the app starts without what it held in memory from the round before.
    await page.goto(`${url}/library`)
    // The screen's script is loaded by the first of the two openings.
    for (const isMeasured of [false, true]) {
      await newNote.waitFor()
      await page.waitForTimeout(1500)
      const open = async () => {
        await newNote.click()
        // The count in the text tells that the composer has read all the notes that were kept, and
        // not only that it is open.
        await page.getByText(`On this device · ${count}`).waitFor()
        await page.waitForTimeout(500)
      }
      if (isMeasured) return longestStretch(devtools, open)
      await open()
      await page.getByRole('button', { name: '← Back' }).click()
    }
  }

  try {
    await page.goto(`${url}/note`)
    await page.getByRole('textbox', { name: 'Note title' }).fill('The draft tells whose notes they are.')
    const small = []
    const large = []
    // Each size is opened once a round, in turns, and the medians are compared.
    for (let round = 0; round < ROUNDS; round++) {
      small.push(await opening(SMALL))
      large.push(await opening(LARGE))
    }
    return [
      stretchRow(`The note composer opens over ${LARGE} notes of the device`, {
        small: median(small),
        large: median(large),
        smallName: `${SMALL} notes`,
      }),
    ]
  } finally {
    await close()
    await browser.close()
  }
}
