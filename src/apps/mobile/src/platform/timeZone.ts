import { reloadAppAsync } from 'expo'
import { onAppReturn } from './activity'

function phoneZone(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone
  } catch {
    return ''
  }
}

const zoneAtStart = phoneZone()

/**
 * The engine keeps the time zone in which the app was started: after a flight, all hours and days would be those of the
 * place that was left. So the app's JavaScript begins anew when the person returns to the app in another zone. That is
 * put off to the next return while `isBusy`.
 */
export const restartInNewZone = (isBusy: () => boolean): (() => void) =>
  onAppReturn(() => {
    if (phoneZone() !== zoneAtStart && !isBusy()) void reloadAppAsync('The time zone has changed.')
  })
