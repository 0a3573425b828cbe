interface Holder {
  end(): void
}

let latest: Holder | null = null

/**
 * One voice or microphone at a time. Whoever begins to sound or to listen takes the focus, and `onLoss` ends who had it;
 * so does what is only about to sound, such as an answer still awaited. Gives the function that returns the focus:
 * without it, `onLoss` may be called long after the end. Android settles this between apps, not within one.
 */
export function takeAudioFocus(onLoss: () => void): () => void {
  const before = latest
  const mine: Holder = { end: onLoss }
  latest = mine
  try {
    before?.end()
  } catch {
    // Its player or recorder is gone.
  }
  return () => {
    if (latest === mine) latest = null
  }
}
