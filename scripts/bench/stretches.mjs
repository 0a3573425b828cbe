import { chromium } from '@playwright/test'
import { findChromium } from '../tools.mjs'

/** A browser whose scripts run without a JIT, as on the phone. */
export const launchWithoutJit = async () =>
  chromium.launch({ executablePath: (await findChromium()) || undefined, args: ['--js-flags=--jitless'] })

/** Work of the browser itself, such as layout. It does not count: on the phone, other threads do it. */
const NOT_SCRIPT = new Set([
  'UpdateLayoutTree',
  'Layout',
  'PrePaint',
  'Paint',
  'Layerize',
  'Commit',
  'HitTest',
])

/** The longest stretch of script on the page's main thread during `act`, in milliseconds of processor time. */
export async function longestStretch(devtools, act) {
  const events = []
  const collect = ({ value }) => events.push(...value)
  const includedCategories = ['devtools.timeline', 'disabled-by-default-devtools.timeline', '__metadata']
  devtools.on('Tracing.dataCollected', collect)
  const complete = new Promise((resolve) => devtools.once('Tracing.tracingComplete', resolve))
  await devtools.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig: { includedCategories } })
  await act()
  await devtools.send('Tracing.end')
  await complete
  devtools.off('Tracing.dataCollected', collect)

  const main = events.find(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  const ofPage = events
    .filter(({ ph, pid, tid }) => ph === 'X' && pid === main.pid && tid === main.tid)
    .sort((a, b) => a.ts - b.ts || b.dur - a.dur)
  const stretches = []
  let taskEnd = 0
  let ownEnd = 0
  for (const { name, ts, dur, tdur = 0 } of ofPage) {
    if (name === 'RunTask' && ts >= taskEnd) {
      stretches.push(tdur)
      taskEnd = ts + dur
    } else if (NOT_SCRIPT.has(name) && ts < taskEnd && ts >= ownEnd) {
      stretches[stretches.length - 1] -= tdur
      ownEnd = ts + dur
    }
  }
  return Math.max(0, ...stretches) / 1000
}
