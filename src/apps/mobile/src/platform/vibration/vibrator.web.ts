/** A browser plays a pattern once, begins it with a vibration, and refuses a page that was never touched. */
export function keepVibrating(pattern: readonly number[]): () => void {
  const vibrate = (lengths: number[]) => {
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(lengths)
  }
  const play = () => vibrate([0, ...pattern])
  const periodMs = pattern.reduce((sum, ms) => sum + ms, 0)
  play()
  const timer = setInterval(play, periodMs)
  return () => {
    clearInterval(timer)
    vibrate([])
  }
}
