/*
 * Decides what the signed-in account sees about its terms: nothing, a strip or the full sheet.
 * ConsentGate reports the verdict while there is no cookie session; with one, accountConsent
 * reports it and AccountGate draws from its store. The sheet opens from the strip or when asked
 * changes in the shared state, and a door that shows its card hides the strip.
 */
import { useGlobalSearchParams, usePathname } from 'expo-router'
import { useEffect, useLayoutEffect, useState } from 'react'
import { useStore } from 'zustand'
import { useSessionStore } from '../session/sessionStore'
import { accountConsent } from './accountConsent'
import { ConsentSheet } from './ConsentSheet'
import { ConsentStrip } from './ConsentStrip'
import type { ConsentChoices } from './consentClient'
import { consentVerdict, useConsentState } from './consentState'

const NOTHING_TICKED: ConsentChoices = { accepted: false, diagnostics: false, analytics: false }

/** Finds out whether the account terms are still to be accepted, reminds of them, and holds their sheet. */
export function ConsentGate() {
  const restoring = useSessionStore(({ status }) => status === 'loading')
  // Only a cookie session has an identity here; without an email it is the word cookie.
  const identity = useSessionStore(({ status, mode, email }) =>
    status === 'signedIn' && mode === 'cookie' ? email || 'cookie' : null,
  )
  useLayoutEffect(() => {
    if (identity) return
    const verdict = consentVerdict({ restoring, identity, ready: false, needed: false, error: false })
    useConsentState.getState().report(verdict)
  }, [restoring, identity])
  // The key remounts the gate for another account, so ticks, dismissal and an open sheet do not
  // carry over.
  return identity ? <AccountGate key={identity} identity={identity} /> : null
}

function AccountGate({ identity }: { identity: string }) {
  const [consent] = useState(() => accountConsent(identity))
  const { answer, error, submitting } = useStore(consent.store)
  /** The open sheet, with the surface whose door asked for it. */
  const [sheet, setSheet] = useState<{ surface: string | null } | null>(null)
  const [isDismissed, setDismissed] = useState(false)
  const [choices, setChoices] = useState(NOTHING_TICKED)
  const isAtDoor = useConsentState(({ doors }) => doors > 0)
  const path = usePathname()
  const { local } = useGlobalSearchParams()

  // Before the paint, so that the last account's consent is never shown to the next.
  useLayoutEffect(() => consent.start(), [consent])
  useEffect(
    () =>
      useConsentState.subscribe((now, before) => {
        // Watching asked rather than askedFor lets the same surface open the sheet again.
        if (now.asked !== before.asked) setSheet({ surface: now.askedFor })
      }),
    [],
  )

  // Strip and sheet give way to the local note, but their state stays, so an open sheet is back on
  // leaving it.
  if (path === '/note' && local === '1') return null
  if (sheet) {
    // A successful save sets needed to false, and that takes the sheet away.
    return answer?.needed ? (
      <ConsentSheet
        surface={sheet.surface}
        choices={choices}
        failed={error}
        submitting={submitting}
        onChange={setChoices}
        onSave={() => void consent.save(choices)}
        onLinkFailed={consent.fail}
        onClose={() => setSheet(null)}
      />
    ) : null
  }
  if (isDismissed || isAtDoor || !(error || answer?.needed)) return null
  return (
    <ConsentStrip
      offline={error}
      onAct={() => (error ? void consent.check() : setSheet({ surface: null }))}
      onDismiss={() => setDismissed(true)}
    />
  )
}
