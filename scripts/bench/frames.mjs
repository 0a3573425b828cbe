import { aimed } from './aim.mjs'
import { fling } from './fling.mjs'

/** Longer than this, and a frame of a 60 Hz screen has missed its turn. */
const LATE_MS = 25
/** Of all frames; a scrolling that keeps to it is felt as smooth. */
const LATE_SHARE_MAX = 0.01

/** The processor time of the page's main thread so far. Unlike the clock, it stands still while other programs run. */
export async function busyMs(devtools) {
  const { metrics } = await devtools.send('Performance.getMetrics')
  return 1000 * metrics.find(({ name }) => name === 'TaskDuration').value
}

/**
 * Runs `move`, which answers with the `times` of its frames, and adds the figure and the note for the table. Late
 * frames with little work in them tell of a busy computer; work near 16 ms a frame is the app's own.
 */
export async function lateFrames(devtools, move) {
  const before = await busyMs(devtools)
  const seen = await move()
  const { times } = seen
  const work = ((await busyMs(devtools)) - before) / times.length
  const late = times.filter((ms) => ms > LATE_MS).length
  const aim = { atMost: LATE_SHARE_MAX * times.length, unit: `of ${times.length}` }
  const [figure, note] = aimed(late, aim, `${work.toFixed(1)} ms of work a frame`)
  return { ...seen, figure, note }
}

/** The figure and the note for a fling of the list that holds this element. */
export async function lateInFling(devtools, element, options) {
  const { figure, note } = await lateFrames(devtools, () => element.evaluate(fling, options))
  return [figure, note]
}
