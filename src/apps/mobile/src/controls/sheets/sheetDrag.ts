/** A longer or a faster drag downwards closes a sheet; the speed is in units per second. */
export const DISMISS_DISTANCE = 120
export const DISMISS_VELOCITY = 800
/** A touch that moves less is no drag. */
export const DRAG_FROM = 6
export const RETURN_MS = 180

/** Whether a drag that ends like this closes the sheet. Runs beside the app's event loop. */
export function closesSheet(distance: number, velocity: number): boolean {
  'worklet'
  return distance > DISMISS_DISTANCE || velocity > DISMISS_VELOCITY
}
