import { useBoko } from '../mascot/bokoStore'
import { touchBoko } from '../mascot/lifePhase'

/** The person touched the mascot on the pet tab. */
export function touchPulse(): void {
  touchBoko()
  useBoko.getState().touch()
}
