import { useSyncExternalStore } from 'react'
import { createListeners } from '../platform/listeners'

/** Whether this phone listens or speaks right now. Replaced as a whole at every change. */
export interface VoiceActivity {
  microphone: boolean
  speaking: boolean
  /** The label of the voice that speaks, such as "System voice". */
  voice: string | null
}

/** With this, one recorder or one speaker reports whether it is active. */
export interface VoiceSource {
  setActive(active: boolean): void
  /** Ends it for good. */
  stop(): void
}

type Kind = 'microphone' | 'speaking'

/** Of each kind, the source that became active last. */
const holders: Record<Kind, { voice: string | null } | null> = { microphone: null, speaking: null }
const listeners = createListeners()
let activity: VoiceActivity = { microphone: false, speaking: false, voice: null }

function publish(): void {
  const microphone = !!holders.microphone
  const speaking = !!holders.speaking
  const voice = holders.speaking?.voice ?? null
  if (microphone === activity.microphone && speaking === activity.speaking && voice === activity.voice) return
  activity = { microphone, speaking, voice }
  listeners.tell()
}

export function bokoVoiceSource(kind: Kind, voice?: string): VoiceSource {
  const self = { voice: voice ?? null }
  let stopped = false
  function setActive(active: boolean): void {
    if (stopped) return
    if (active) holders[kind] = self
    else if (holders[kind] === self) holders[kind] = null
    publish()
  }
  return {
    setActive,
    stop() {
      setActive(false)
      stopped = true
    },
  }
}

export const readBokoVoiceActivity = (): VoiceActivity => activity

export const subscribeBokoVoiceActivity = listeners.subscribe

export const useBokoVoiceActivity = (): VoiceActivity =>
  useSyncExternalStore(subscribeBokoVoiceActivity, readBokoVoiceActivity)
