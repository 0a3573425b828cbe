import { type MuteMark, newerMute } from '@corvane/core/account/profile'
import { block, isTrue, number, or } from '@corvane/core/read'
import { useSyncExternalStore } from 'react'
import { stopSpeech } from '../platform/audio/speech'
import { createListeners } from '../platform/listeners'
import { secureStore } from '../platform/storage/secureStore'
import { shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'

// The mute of the mascot's voice. It belongs to the phone, whoever is signed in.

interface MuteRecord extends MuteMark {
  /** The service has not confirmed this phone's latest change. */
  pending: boolean
}

const KEY = 'corvane.boko.mute'
const NEVER_CHANGED: MuteRecord = { muted: false, at: 0, pending: false }
const storedMute = block({ muted: isTrue, at: or(number, 0), pending: isTrue })

let muteListeners = createListeners()
const hushListeners = new Set<() => void>()
let current = NEVER_CHANGED

export const onPhoneMute = (listener: () => void): (() => void) => muteListeners.subscribe(listener)
export function onPhoneHush(listener: () => void): () => void {
  hushListeners.add(listener)
  return () => void hushListeners.delete(listener)
}

/** Stops whatever speaks on this phone. */
export function hushPhone(): void {
  for (const listener of [...hushListeners]) {
    try {
      listener()
    } catch {
      // The others must still fall silent.
    }
  }
  void stopSpeech()
}

function show(next: MuteRecord): void {
  const before = current
  current = next
  if (next.muted === before.muted) return
  if (next.muted) hushPhone()
  muteListeners.tell()
}

const openRecord = () =>
  shownRecord(
    storedRecord<MuteRecord>({ store: secureStore, key: KEY, empty: NEVER_CHANGED, read: storedMute }),
    show,
  )
let kept = openRecord()

/** Gives whether `muted` changed. A change that cannot be stored lasts until the app ends. */
function change(next: (old: MuteRecord) => MuteRecord): boolean {
  const { muted } = current
  if (next(current) === current) return false
  kept.change(next).catch(() => undefined)
  return current.muted !== muted
}

export const phoneMuted = (): boolean => current.muted
export const usePhoneMuted = (): boolean => useSyncExternalStore(onPhoneMute, phoneMuted)
export const phoneMuteMark = (): MuteMark => ({ muted: current.muted, at: current.at })
export const phoneMutePending = (): boolean => current.pending

export function setPhoneMuted(muted: boolean, at = Date.now()): void {
  // The later mark wins among the devices, so it must rise also under a clock that was set back.
  const isChanged = change((old) => ({ muted, at: Math.max(at, old.at + 1), pending: true }))
  if (muted && !isChanged) hushPhone()
}

export function togglePhoneMuted(at = Date.now()): boolean {
  setPhoneMuted(!current.muted, at)
  return current.muted
}

/** Takes the service's mark when it is the later one. Gives whether `muted` changed. */
export const adoptPhoneMute = (mark: MuteMark): boolean =>
  change((old) => {
    if (newerMute(old, mark) !== old) return { muted: mark.muted, at: mark.at, pending: false }
    return old.pending && mark.at >= old.at ? { ...old, pending: false } : old
  })

kept.load().catch(() => undefined)

/** For tests. */
export function __resetPhoneMute(): void {
  current = NEVER_CHANGED
  kept = openRecord()
  muteListeners = createListeners()
  hushListeners.clear()
}
