/**
 * Call it while a control is held. When the finger lifts, the browser clicks on whatever lies there by then, such as
 * the scrim of a sheet that the hold has opened: that click is dropped.
 */
export function dropClickOfHold(): void {
  const drop = (event: MouseEvent) => {
    // A key or a screen reader has clicked.
    if (event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
    stop()
  }
  // No click comes of a finger that has moved on. The next touch is a new one.
  const stop = () => {
    removeEventListener('click', drop, true)
    removeEventListener('pointerdown', stop, true)
  }
  addEventListener('click', drop, true)
  addEventListener('pointerdown', stop, true)
}
