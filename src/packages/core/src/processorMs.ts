/**
 * The processor time of this process in milliseconds, for measurements: what else the computer does has next to no part
 * in it. The phone's engine knows only the time that has passed.
 */
export function processorMs(): number {
  const { process } = globalThis as { process?: { cpuUsage?(): { user: number; system: number } } }
  const spent = process?.cpuUsage?.()
  return spent ? (spent.user + spent.system) / 1000 : performance.now()
}
