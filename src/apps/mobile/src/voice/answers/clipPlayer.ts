import { base64ToBytes, bytesToBase64 } from '@corvane/core/base64'
import { deleteAudioFile, writeAudioFile } from '../../platform/audio/audioFiles'
import type { Player } from '../../platform/audio/audioTypes'
import { openPlayer } from '../../platform/audio/player'
import { setAudioMode } from '../../platform/audio/recorder'
import { speak, stopSpeech } from '../../platform/audio/speech'
import { withDeadline } from '../../service/deadline'
import { onPhoneHush, phoneMuted } from '../phoneMute'
import { bokoVoiceSource } from '../voiceActivity'

/** A piece to be spoken: by its audio, which is base64 text, or else by the system's voice. */
export interface VoiceClip {
  text: string
  voice: string | null
  voiceType: string | null
  language: string | null
}

/** No clip holds the queue for longer. */
const CLIP_LIMIT_MS = 45_000
const STATUS_EVERY_MS = 100

const LOCALES = new Map([
  ['ru', 'ru-RU'],
  ['en', 'en-US'],
  ['uk', 'uk-UA'],
  ['de', 'de-DE'],
  ['es', 'es-ES'],
  ['fr', 'fr-FR'],
])

export const clipOf = (
  { text, voice, voiceType }: Omit<VoiceClip, 'language'>,
  language: string | null,
): VoiceClip => ({ text, voice, voiceType, language })

export const clipFromBytes = (
  text: string,
  bytes: Uint8Array,
  voiceType: string,
  language: string | null,
): VoiceClip => ({ text, voice: bytesToBase64(bytes), voiceType, language })

/** Resolves when the reading has ended, however it did. */
export async function speakWithSystem(text: string, language?: string | null): Promise<void> {
  const reading = speak(text, { language: language ? (LOCALES.get(language) ?? language) : undefined })
  await withDeadline(() => reading, CLIP_LIMIT_MS).catch(() => undefined)
}

/** Plays a file to its end, or until it is cut off. */
async function sound(uri: string, cut: AbortSignal): Promise<void> {
  let player: Player | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    await new Promise((end) => {
      cut.addEventListener('abort', end)
      timer = setTimeout(end, CLIP_LIMIT_MS)
      player = openPlayer(
        uri,
        (status) => (status.didJustFinish || status.error) && end(null),
        STATUS_EVERY_MS,
      )
      player.play().catch(end)
    })
  } finally {
    clearTimeout(timer)
    player?.release()
  }
}

interface ClipPlayerEvents {
  /** Just before a clip sounds. */
  onStart?(clip: VoiceClip): void
  onIdle?(): void
}

/** Sounds the clips of one answer, one after the other. `stop` it when the answer is over. */
export class ClipPlayer {
  private queue: VoiceClip[] = []
  private waiters: (() => void)[] = []
  private running = false
  private stopped = false
  private serial = 0
  /** Cuts off the clip that sounds, or is about to. */
  private sounding: AbortController | null = null
  private readonly endHushes = onPhoneHush(() => this.hushNow())

  constructor(private readonly events: ClipPlayerEvents = {}) {}

  get busy(): boolean {
    return this.running || this.queue.length > 0
  }

  enqueue(clip: VoiceClip): void {
    if (this.stopped || phoneMuted() || !(clip.voice || clip.text.trim())) return
    this.queue.push(clip)
    if (!this.running) void this.playAll()
  }

  idle(): Promise<void> {
    return this.busy ? new Promise((resolve) => this.waiters.push(resolve)) : Promise.resolve()
  }

  /** Silence now, and drop what waits. Later clips sound as usual. */
  hushNow(): void {
    this.queue = []
    if (!this.sounding) return
    this.sounding.abort()
    void stopSpeech()
  }

  /** Ends the player for good. */
  stop(): void {
    this.stopped = true
    this.endHushes()
    this.hushNow()
    this.release()
  }

  release(): void {
    for (const resolve of this.waiters.splice(0)) resolve()
  }

  private async playAll(): Promise<void> {
    this.running = true
    try {
      for (let clip = this.queue.shift(); clip; clip = this.queue.shift()) {
        if (phoneMuted()) continue
        this.sounding = new AbortController()
        this.events.onStart?.(clip)
        const source = bokoVoiceSource('speaking', clip.voice ? 'Cloud voice' : 'System voice')
        source.setActive(true)
        await this.play(clip, this.sounding.signal).catch(() => undefined)
        source.stop()
      }
    } finally {
      this.sounding = null
      this.running = false
      this.events.onIdle?.()
      this.release()
    }
  }

  private async play({ text, voice, voiceType, language }: VoiceClip, cut: AbortSignal): Promise<void> {
    if (voice) await setAudioMode({ playsInSilentMode: true, allowsRecording: false }).catch(() => undefined)
    if (cut.aborted) return
    if (!voice) return speakWithSystem(text, language)
    const type = voiceType ?? 'audio/mpeg'
    const extension = ['wav', 'ogg'].find((known) => type.includes(known)) ?? 'mp3'
    const name = `boko-clip-${Date.now()}-${++this.serial}.${extension}`
    const uri = writeAudioFile(name, base64ToBytes(voice), type)
    await sound(uri, cut).finally(() => deleteAudioFile(uri))
  }
}
