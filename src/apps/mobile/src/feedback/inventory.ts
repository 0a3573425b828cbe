/*
 * Collects facts about this install and posts them to the service once reports have paused. Each
 * report is merged into the fields held so far and starts the wait again; when it ends, the send
 * checks consent, builds the body and posts it unless its text equals the last one delivered. The
 * app's single reporter is made on the first reportInventory call and holds the merged fields and
 * that last text in memory.
 */
import type { Transport } from '@corvane/core/bridge'
import { readDiagnosticsChoice } from '../consent/consentClient'
import { pushState } from '../notify/push'
import { deviceModel, osVersion } from '../platform/device'
import { http } from '../platform/http'
import { appVersion, settings } from '../platform/settings'
import { servicePeer } from '../service/service'
import { ownerScope } from '../session/ownerScope'
import { type ReleaseChannel, releaseChannel } from './buildInfo'
import { installId } from './installId'

export const INVENTORY_PATH = '/api/phones/inventory'

const QUIET_MS = 2000
const MODEL_CHARS = 48

interface InventoryBase {
  platform: 'android'
  model: string
  osVersion: string | null
  appVersion: string
  build: string | null
  env: ReleaseChannel
}

/** Which phone, build and phone models an install has. */
export interface InventoryReport extends InventoryBase {
  installId: string
  push: boolean
  localModels?: { id: string; bytes?: number }[]
}

type Reported = Partial<InventoryReport> & Record<string, unknown>

interface ReporterDependencies {
  fetch: Transport
  /** Whether the person shares diagnostics; null when that is not known. */
  allowed(): Promise<boolean | null>
  installId(): Promise<string>
  push(): Promise<boolean>
  base(): InventoryBase
  /** Schedules, and returns the way to cancel. */
  later(work: () => void): () => void
}

const serviceOver = (transport: Transport) =>
  servicePeer({ transport, headers: { 'content-type': 'application/json' } })

/** Tells the service what this install has: only with consent, once for a burst, and never the same twice. */
export function createInventoryReporter(uses: ReporterDependencies) {
  let reported: Reported = {}
  let lastSent = ''
  let cancel: (() => void) | null = null
  let latest: Promise<boolean> | null = null

  async function send(): Promise<boolean> {
    // Taken before the first await, so that a change of person during the consent or id lookups
    // shows up as ended.
    const mine = ownerScope()
    if ((await uses.allowed()) !== true) return false
    // Reported fields come last and so win over the gathered ones of the same name.
    const body = { ...uses.base(), installId: await uses.installId(), push: await uses.push(), ...reported }
    // One person's consent does not count for the next.
    if (mine.ended) return false
    const text = JSON.stringify(body)
    // A failed post throws here and leaves lastSent alone, so the next report sends the same body
    // again.
    if (text !== lastSent) await serviceOver(uses.fetch).tell('POST', INVENTORY_PATH, { body })
    lastSent = text
    return true
  }

  function flush(): Promise<boolean> {
    // A direct flush also drops the scheduled one, which would otherwise run a second send.
    cancel?.()
    cancel = null
    // Failures end as false, since the timer that calls this has nobody to catch a rejection.
    latest = send().catch(() => false)
    return latest
  }

  return {
    report(fields: Reported = {}): void {
      reported = { ...reported, ...fields }
      cancel?.()
      cancel = uses.later(flush)
    },
    flush,
    current: (): Reported => ({ ...reported }),
    pending: () => latest,
  }
}

const appReporter = () =>
  createInventoryReporter({
    fetch: http,
    allowed: () => readDiagnosticsChoice(serviceOver(http)),
    installId,
    // A push state that cannot be read is reported as off and does not stop the report.
    push: () =>
      pushState().then(
        ({ enabled }) => enabled,
        () => false,
      ),
    base: () => ({
      platform: 'android',
      model: (deviceModel() ?? '').slice(0, MODEL_CHARS),
      osVersion: osVersion(),
      appVersion,
      build: settings.androidVersionCode ? String(settings.androidVersionCode) : null,
      env: releaseChannel(),
    }),
    later(work) {
      const timer = setTimeout(work, QUIET_MS)
      return () => clearTimeout(timer)
    },
  })

let reporter: ReturnType<typeof appReporter> | null = null

export function reportInventory(fields: Reported = {}): void {
  reporter ??= appReporter()
  reporter.report(fields)
}
