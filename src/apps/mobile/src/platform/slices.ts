import { yieldToEventLoop } from './eventLoop'

/** Long work that yields wherever it may be interrupted, and yields true where it must be. */
export type Steps<T> = Generator<boolean | undefined, T, void>

const SLICE_MS = 16

/**
 * For long work that also waits for something: await the returned function after each small step, and the event
 * loop is not held for much longer than a frame.
 */
export function createPace(): (mustYield?: boolean) => Promise<void> | undefined {
  let sliceEnd = performance.now() + SLICE_MS
  const giveWay = async () => {
    await yieldToEventLoop()
    sliceEnd = performance.now() + SLICE_MS
  }
  return (mustYield = false) => (mustYield || performance.now() >= sliceEnd ? giveWay() : undefined)
}

/** Does the work without holding the event loop for much longer than a frame. */
export async function inSlices<T>(steps: Steps<T>): Promise<T> {
  const pace = createPace()
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    const pause = pace(step.value)
    if (pause) await pause
  }
}

function* eachSteps<T>(items: Iterable<T>, handle: (item: T) => void): Steps<void> {
  for (const item of items) {
    handle(item)
    yield
  }
}

export const eachInSlices = <T>(items: Iterable<T>, handle: (item: T) => void): Promise<void> =>
  inSlices(eachSteps(items, handle))

/** The same work as a plain function, which does it all at once. */
export function atOnce<Args extends unknown[], T>(work: (...args: Args) => Steps<T>): (...args: Args) => T {
  return (...args) => {
    const steps = work(...args)
    for (;;) {
      const step = steps.next()
      if (step.done) return step.value
    }
  }
}
