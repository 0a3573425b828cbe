import type { Transport } from '@corvane/core/bridge'
import { useEffect } from 'react'
import { byCookie, readDiagnosticsChoice } from '../consent/consentClient'
import { buildInfo } from '../feedback/buildInfo'
import { serialQueue } from '../platform/serialQueue'
import { ownerScope } from '../session/ownerScope'
import { type CrashRecord, crashReportText } from './crashRecord'
import { forgetCrash, lastCrash, rememberCrash } from './lastCrash'
import { sendReport } from './sendReport'

/** Whether the person shares crash diagnostics; null when the service does not tell. */
export const diagnosticsAllowed = (fetch?: Transport): Promise<boolean | null> =>
  readDiagnosticsChoice(byCookie(undefined, fetch))

interface Recall {
  read?: () => Promise<CrashRecord | null>
  /** False where the crash is still there. */
  forget?: (crash: CrashRecord) => Promise<unknown>
  send?: (text: string) => Promise<unknown>
  allowed?: () => Promise<boolean | null>
  currentBuild?: () => string
}

async function recall({
  read = lastCrash,
  forget = forgetCrash,
  send = sendReport,
  allowed = diagnosticsAllowed,
  currentBuild = () => buildInfo().id,
}: Recall): Promise<void> {
  const mine = ownerScope()
  const crash = await read()
  if (!crash) return
  const build = currentBuild()
  if (crash.build && build && crash.build !== build) {
    await forget(crash)
    return
  }
  const isAllowed = await allowed()
  // One person's consent does not count for the next.
  if (isAllowed === null || mine.ended) return
  // First, for one that cannot be deleted would be sent at every start.
  const isForgotten = (await forget(crash)) !== false
  if (!isAllowed || !isForgotten) return
  try {
    await send(crashReportText(crash))
  } catch (failure) {
    if (!(await read())) await rememberCrash(crash)
    throw failure
  }
}

/** Two recalls at once would send one crash twice. */
const inTurn = serialQueue()

/** Sends the last crash or forgets it, as the person has chosen. What could not be settled waits for the next start. */
export function CrashRecall({ read, forget, send, allowed, currentBuild }: Recall) {
  useEffect(() => {
    inTurn(() => recall({ read, forget, send, allowed, currentBuild })).catch(() => undefined)
  }, [read, forget, send, allowed, currentBuild])
  return null
}
