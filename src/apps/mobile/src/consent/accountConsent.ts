import { createStore } from 'zustand'
import { tickWhileActive } from '../platform/activity'
import { withDeadline } from '../service/deadline'
import { hasConsentReceipt, rememberConsentReceipt } from '../session/storedSession'
import { type ConsentChoices, readConsent, saveConsent } from './consentClient'
import { type ConsentAnswer, consentVerdict, useConsentState } from './consentState'

const RECEIPT_LIMIT_MS = 1500
/** After a failure the service is asked this often, and at each return to the app. */
const TRY_AGAIN_MS = 60_000

interface Standing {
  answer: ConsentAnswer | null
  /** The last check, save or opening of a link failed. */
  error: boolean
  submitting: boolean
}

/** Where one account stands with the terms. From `start` until its stop, it keeps the app's verdict up to date. */
export function accountConsent(identity: string) {
  const store = createStore<Standing>(() => ({ answer: null, error: false, submitting: false }))
  const { setState: set, getState: get } = store
  let isLive = false
  let checks = 0

  function learn(needed: boolean): void {
    set({ answer: { identity, needed }, error: false })
    void rememberConsentReceipt(identity, !needed)
  }

  function reportVerdict(): void {
    const { answer, error } = get()
    const facts = { restoring: false, identity, ready: !!answer, needed: !!answer?.needed, error }
    if (isLive) useConsentState.getState().report(consentVerdict(facts))
  }

  /** Each check takes the place of the one before, which then changes nothing. */
  async function check(): Promise<void> {
    const mine = ++checks
    const isStale = () => !isLive || mine !== checks
    const hasReceipt = await withDeadline(() => hasConsentReceipt(identity), RECEIPT_LIMIT_MS).catch(
      () => false,
    )
    if (isStale()) return
    if (hasReceipt && !get().answer) set({ answer: { identity, needed: false } })
    const read = await readConsent().catch(() => null)
    if (isStale()) return
    if (read) learn(read.needed)
    else set({ error: true })
    useConsentState.getState().settle()
  }

  async function save(choices: ConsentChoices): Promise<void> {
    if (!choices.accepted || get().submitting || !get().answer) return
    set({ submitting: true, error: false })
    const isSaved = await saveConsent(choices).then(
      () => true,
      () => false,
    )
    if (!isLive) return
    if (isSaved) learn(false)
    set({ submitting: false, error: !isSaved })
  }

  function start(): () => void {
    isLive = true
    const stopReporting = store.subscribe(reportVerdict)
    const stopListening = useConsentState.subscribe((now, before) => {
      if (now.recheckAsked !== before.recheckAsked) void check()
    })
    const stopTrying = tickWhileActive(TRY_AGAIN_MS, () => {
      if (get().error && !get().submitting) void check()
    })
    reportVerdict()
    void check()
    return () => {
      isLive = false
      stopTrying()
      stopReporting()
      stopListening()
    }
  }

  return { store, start, check, save, fail: () => set({ error: true }) }
}
