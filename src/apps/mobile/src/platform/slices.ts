import { yieldToEventLoop } from './eventLoop'

/** Long work that yields wherever it may be interrupted, and yields true where it must be. */
export type Steps<T> = Generator<boolean | undefined, T, void>

const SLICE_MS = 16

/** Does the work without holding the event loop for much longer than a frame. */
export async function inSlices<T>(steps: Steps<T>): Promise<T> {
  let sliceEnd = performance.now() + SLICE_MS
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    if (step.value || performance.now() >= sliceEnd) {
      await yieldToEventLoop()
      sliceEnd = performance.now() + SLICE_MS
    }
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
