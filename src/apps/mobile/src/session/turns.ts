/** Runs what it is given one after the other, whether or not the one before succeeded. */
export function makeTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return function inTurn<T>(run: () => Promise<T>): Promise<T> {
    const turn = last.then(run, run)
    last = turn
    return turn
  }
}
