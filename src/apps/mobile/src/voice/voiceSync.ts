import {
  loadBokoVoice,
  saveBokoVoice,
  type VoicePatch,
  type VoiceSpeaker,
  type VoiceState,
} from '@corvane/core/account/profile'
import type { Transport } from '@corvane/core/bridge'
import { useSyncExternalStore } from 'react'
import { isAppActive, onAppReturn } from '../platform/activity'
import { http } from '../platform/http'
import { createListeners } from '../platform/listeners'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import {
  adoptPhoneMute,
  hushPhone,
  onPhoneMute,
  phoneMuted,
  phoneMuteMark,
  phoneMutePending,
} from './phoneMute'
import { readBokoVoiceActivity, subscribeBokoVoiceActivity } from './voiceActivity'

// Keeps the mute, the hush and who speaks in step with the person's other devices.

export const POLL_MS = 4000
export const POLL_SPEAKING_MS = 1500
/** The service forgets a speaker that sends no heartbeat for this long. */
export const SPEAKER_TTL_MS = 12_000
const HEARTBEAT_MS = 6000
const EXCHANGE_LIMIT_MS = 8000

export interface VoiceSyncPorts {
  load(signal: AbortSignal): Promise<VoiceState | undefined>
  save(patch: VoicePatch, signal: AbortSignal): Promise<VoiceState | undefined>
  active(): boolean
  now(): number
}

const token = () => getSessionContext().token ?? ''
const until =
  (signal: AbortSignal): Transport =>
  (url, init) =>
    http(url, { ...init, signal })

const DEFAULT_PORTS: VoiceSyncPorts = {
  load: (signal) => loadBokoVoice(APP_BASE_URL, token(), until(signal)),
  save: (patch, signal) => saveBokoVoice(APP_BASE_URL, token(), patch, until(signal)),
  active: isAppActive,
  now: () => Date.now(),
}

/** The state between a start and its stop. An answer that arrives after that finds another run, and is dropped. */
interface Run {
  ports: VoiceSyncPorts
  lastHush: number | null
  inFlight: boolean
  /** Changes made while a request is under way. They are sent as soon as that has ended. */
  waiting: VoicePatch | null
  heartbeatAt: number | null
  timer?: ReturnType<typeof setTimeout>
  subscriptions: (() => void)[]
}

const speakerId = `ph${Math.random().toString(36).slice(2, 14)}`
const speakerListeners = createListeners()
let running: Run | null = null
let phoneVoice: string | null = null
let remoteSpeaker: VoiceSpeaker | null = null

export const phoneSpeakerId = (): string => speakerId

function holdRemoteSpeaker(next: VoiceSpeaker | null): void {
  const held = remoteSpeaker
  if (next?.id === held?.id && next?.voice === held?.voice && next?.kind === held?.kind) return
  remoteSpeaker = next
  speakerListeners.tell()
}

/** The other device on which the mascot speaks now. */
export const useRemoteSpeaker = (): VoiceSpeaker | null =>
  useSyncExternalStore(speakerListeners.subscribe, () => remoteSpeaker)

function apply(run: Run, { muted, at, hush, speaker }: VoiceState, followsOwnHush: boolean): void {
  adoptPhoneMute({ muted, at })
  if (!followsOwnHush && run.lastHush !== null && hush > run.lastHush) hushPhone()
  run.lastHush = hush
  // An answer from before the person's "Stop" must not bring the speaker back.
  if (!run.waiting?.hush) holdRemoteSpeaker(speaker && speaker.id !== speakerId ? speaker : null)
}

async function exchange(parts: VoicePatch = {}): Promise<void> {
  const run = running
  if (!run) return
  if (run.inFlight) {
    run.waiting = { ...run.waiting, ...parts }
    return
  }
  run.inFlight = true
  const { ports } = run
  const patch = { ...run.waiting, ...parts }
  run.waiting = null
  if (phoneMutePending()) patch.mute = phoneMuteMark()
  if (phoneVoice !== null && (run.heartbeatAt === null || ports.now() - run.heartbeatAt >= HEARTBEAT_MS)) {
    patch.speaking = { id: speakerId, kind: 'phone', voice: phoneVoice, ttlMs: SPEAKER_TTL_MS }
    // The phone speaks again: the service need not hear of the pause between two clips.
    delete patch.quiet
    run.heartbeatAt = ports.now()
  }
  try {
    const state = await withDeadline(
      (signal) => (Object.keys(patch).length ? ports.save(patch, signal) : ports.load(signal)),
      EXCHANGE_LIMIT_MS,
    )
    if (state && running === run) apply(run, state, !!(patch.hush || patch.mute?.muted))
  } catch {
    // The next poll asks again.
  }
  run.inFlight = false
  if (run.waiting && running === run) await exchange()
}

function setTimer(run: Run): void {
  if (running !== run) return
  clearTimeout(run.timer)
  run.timer = setTimeout(
    async () => {
      if (run.ports.active()) await exchange()
      setTimer(run)
    },
    phoneVoice !== null || remoteSpeaker ? POLL_SPEAKING_MS : POLL_MS,
  )
}

export const syncPhoneVoiceNow = (): Promise<void> => exchange()

/** This phone speaks in that voice now, or with null is silent. */
export function reportPhoneSpeaking(voice: string | null): void {
  if (voice === phoneVoice) return
  phoneVoice = voice
  const run = running
  if (!run) return
  run.heartbeatAt = null
  void exchange(voice === null ? { quiet: speakerId } : {})
  setTimer(run)
}

function followActivity(): void {
  const { speaking, voice } = readBokoVoiceActivity()
  reportPhoneSpeaking(speaking && !phoneMuted() ? voice || 'voice' : null)
}

export function hushEverywhere(): void {
  hushPhone()
  holdRemoteSpeaker(null)
  void exchange({ hush: true })
}

export function startPhoneVoiceSync(ports: Partial<VoiceSyncPorts> = {}): () => void {
  stopPhoneVoiceSync()
  const run: Run = {
    ports: { ...DEFAULT_PORTS, ...ports },
    lastHush: null,
    inFlight: false,
    waiting: null,
    heartbeatAt: null,
    subscriptions: [
      onPhoneMute(syncPhoneVoiceNow),
      subscribeBokoVoiceActivity(followActivity),
      onAppReturn(syncPhoneVoiceNow),
    ],
  }
  running = run
  void exchange().then(() => setTimer(run))
  return stopPhoneVoiceSync
}

export function stopPhoneVoiceSync(): void {
  const run = running
  running = null
  if (run) {
    clearTimeout(run.timer)
    for (const end of run.subscriptions) end()
    if (phoneVoice !== null)
      withDeadline((signal) => run.ports.save({ quiet: speakerId }, signal), EXCHANGE_LIMIT_MS).catch(
        () => undefined,
      )
  }
  phoneVoice = null
  holdRemoteSpeaker(null)
}
