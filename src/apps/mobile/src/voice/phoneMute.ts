import { type MuteMark, newerMute } from '@corvane/core/account/profile'
import { block, isTrue, number, or, readJson } from '@corvane/core/read'
import { useSyncExternalStore } from 'react'
import { stopSpeech } from '../platform/audio/speech'
import { secureStore } from '../platform/storage/secureStore'

// The mute of the mascot's voice. It belongs to the phone, whoever is signed in.

interface MuteRecord extends MuteMark {
  /** The service has not confirmed this phone's latest change. */
  pending: boolean
}

const KEY = 'corvane.boko.mute'
const NEVER_CHANGED: MuteRecord = { muted: false, at: 0, pending: false }
const storedMute = block({ muted: isTrue, at: or(number, 0), pending: isTrue })

const muteListeners = new Set<() => void>()
const hushListeners = new Set<() => void>()
let current = NEVER_CHANGED
let touched = false

function tell(listeners: Set<() => void>): void {
  for (const listener of [...listeners]) {
    try {
      listener()
    } catch {
      // The others must still fall silent.
    }
  }
}

const listenTo = (listeners: Set<() => void>) => (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
export const onPhoneHush = listenTo(hushListeners)
export const onPhoneMute = listenTo(muteListeners)

/** Stops whatever speaks on this phone. */
export function hushPhone(): void {
  tell(hushListeners)
  void stopSpeech()
}

const keep = (record: MuteRecord) =>
  void secureStore.write(KEY, JSON.stringify(record)).catch(() => undefined)

/** Gives whether `muted` changed. */
function hold(next: MuteRecord): boolean {
  const changed = next.muted !== current.muted
  current = next
  if (next.muted) hushPhone()
  if (changed) tell(muteListeners)
  return changed
}

export const phoneMuted = (): boolean => current.muted
export const usePhoneMuted = (): boolean => useSyncExternalStore(onPhoneMute, phoneMuted)
export const phoneMuteMark = (): MuteMark => ({ muted: current.muted, at: current.at })
export const phoneMutePending = (): boolean => current.pending

export function setPhoneMuted(muted: boolean, now = Date.now()): void {
  touched = true
  // The later mark wins among the devices, so it must rise also under a clock that was set back.
  const next = { muted, at: Math.max(now, current.at + 1), pending: true }
  keep(next)
  hold(next)
}

export function togglePhoneMuted(now = Date.now()): boolean {
  setPhoneMuted(!current.muted, now)
  return current.muted
}

/** Takes the service's mark when it is the later one. Gives whether `muted` changed. */
export function adoptPhoneMute(mark: MuteMark): boolean {
  if (newerMute(current, mark) === current) {
    if (current.pending && mark.at >= current.at) {
      current = { ...current, pending: false }
      keep(current)
    }
    return false
  }
  const next = { muted: mark.muted, at: mark.at, pending: false }
  keep(next)
  return hold(next)
}

/** For tests. */
export function __resetPhoneMute(): void {
  current = NEVER_CHANGED
  touched = false
  muteListeners.clear()
  hushListeners.clear()
}

secureStore.read(KEY).then(
  (text) => {
    const stored = text ? readJson(text, storedMute) : null
    // The service may have answered sooner than the device, with a later mark.
    if (!stored || touched || stored.at < current.at) return
    // The service's older mark has been written over it meanwhile.
    if (current !== NEVER_CHANGED) keep(stored)
    hold(stored)
  },
  () => undefined,
)
