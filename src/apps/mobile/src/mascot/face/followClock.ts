/** No timer is shorter than a frame. */
const SHORTEST_MS = 16

/**
 * Hands on the value of each moment from now on, and sleeps until the value next changes.
 * Returns the function that ends it.
 */
export function followClock<T>(
  valueAt: (elapsed: number) => T,
  untilChange: (elapsed: number) => number,
  onValue: (value: T) => void,
): () => void {
  const start = Date.now()
  let timer: ReturnType<typeof setTimeout>
  const step = () => {
    const elapsed = Date.now() - start
    onValue(valueAt(elapsed))
    timer = setTimeout(step, Math.max(SHORTEST_MS, untilChange(elapsed)))
  }
  step()
  return () => clearTimeout(timer)
}
