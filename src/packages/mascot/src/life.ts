/** Two clock texts, "HH:MM": from `start` up to `end`, over midnight when `end` is the earlier one. */
export interface NightWindow {
  readonly start: string
  readonly end: string
}

export type LifePhase = 'asleep' | 'drowsy' | 'awake'

export interface LifeState {
  state: LifePhase
  reason: string
  inWindow: boolean
}

/** Without a touch for this long at night, the mascot falls asleep. */
export const IDLE_TO_SLEEP_MS = 30 * 60_000
/** For this long after a touch at night it is drowsy. */
export const DROWSY_MS = 10 * 60_000

const DAY_MINUTES = 24 * 60

/** The minute of the day of an instant, on the wall clock of a named zone or of the device. */
export function minutesOfDay(at: number, timeZone?: string): number {
  if (timeZone === undefined) {
    const local = new Date(at)
    return local.getHours() * 60 + local.getMinutes()
  }
  const parts = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  }).formatToParts(at)
  const read = (type: 'hour' | 'minute') => Number(parts.find((part) => part.type === type)?.value)
  // Some engines write midnight as 24.
  return ((read('hour') % 24) * 60 + read('minute')) % DAY_MINUTES
}

/** The minute of the day that a clock text names. */
export function clockMinutes(clock: string): number {
  const match = /^(\d{1,2}):(\d{2})$/.exec(clock.trim())
  const hour = Number(match?.[1])
  const minute = Number(match?.[2])
  if (!(hour <= 23 && minute <= 59)) throw new Error(`boko-life: bad clock "${clock}", want HH:MM`)
  return hour * 60 + minute
}

export function inNightWindow(at: number, window: NightWindow, timeZone?: string): boolean {
  const start = clockMinutes(window.start)
  const end = clockMinutes(window.end)
  const minute = minutesOfDay(at, timeZone)
  if (start <= end) return start <= minute && minute < end
  return minute >= start || minute < end
}

export interface LifeInput {
  now: number
  lastTouch: number
  window: NightWindow
  tz?: string
  /** When the mascot was told to sleep; a later touch wakes it. */
  manualSleepAt?: number
}

/** Whether the mascot sleeps, and why. */
export function lifeState({ now, lastTouch, window, tz, manualSleepAt }: LifeInput): LifeState {
  const inWindow = inNightWindow(now, window, tz)
  const idle = now - lastTouch
  const be = (state: LifePhase, reason: string): LifeState => ({ state, reason, inWindow })
  if (manualSleepAt !== undefined && manualSleepAt > lastTouch) return be('asleep', 'told to sleep')
  if (!inWindow) return be('awake', 'daytime')
  if (idle >= IDLE_TO_SLEEP_MS) return be('asleep', 'night and idle 30m')
  if (idle < DROWSY_MS) return be('drowsy', 'touched at night')
  return be('awake', 'night but active')
}
