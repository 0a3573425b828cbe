import { processorMs } from '../../src/packages/core/src/processorMs.ts'

/** What the work gave, how long it took, and the longest that it kept a timer waiting, in processor time. */
export async function timed(work) {
  const started = processorMs()
  let last = started
  let heldMs = 0
  const tick = () => {
    const now = processorMs()
    heldMs = Math.max(heldMs, now - last)
    last = now
  }
  const timer = setInterval(tick)
  const result = await work()
  tick()
  clearInterval(timer)
  return { result, ms: last - started, heldMs }
}

/** What such work usually holds the event loop: the middle one of some rounds, since the garbage collector falls into some. */
export async function usuallyHeldMs(work, rounds = 7) {
  const held = []
  for (let round = 0; round < rounds; round++) held.push((await timed(work)).heldMs)
  return held.sort((a, b) => a - b)[Math.floor(rounds / 2)]
}
