/** "speech" is for recognition: 16 kHz, 64 kbit/s, with metering. "note" is for keeping: 44.1 kHz, 96 kbit/s. */
export type RecordingQuality = 'speech' | 'note'

export interface RecorderEvents {
  /** The recording has ended with a file: by `stop`, or at its time limit. */
  onFinish?(uri: string): void
  onError?(failure: Error): void
}

/** One recording, in one channel. It holds the microphone until `stop` or `discard`. */
export interface Recorder {
  readonly isRecording: boolean
  /** The media type of its file, once that is there. */
  readonly mime: string
  /** Starts; after `limitSeconds` the recording ends by itself. */
  record(limitSeconds?: number): void
  durationMs(): number
  /** The latest peak in dBFS; null when nothing is measured. */
  metering(): number | null
  /** Frees the microphone and gives the file, or null without one. Every call gives the same answer. */
  stop(): Promise<string | null>
  /** Stops, and deletes the file. Never rejects. */
  discard(): Promise<void>
}

export interface AudioMode {
  playsInSilentMode?: boolean
  allowsRecording?: boolean
}

export interface PlayerStatus {
  playing: boolean
  positionSeconds: number
  /** 0 while it is unknown. */
  durationSeconds: number
  /** True in the one status that tells of the end. */
  didJustFinish: boolean
  /** Why the file cannot be played. */
  error: string | null
}

export interface Player {
  play(): Promise<void>
  pause(): void
  seekTo(seconds: number): Promise<void>
  /** Silences the player for good; no status follows. */
  release(): void
}

export interface SpeechOptions {
  /** A tag such as "ru-RU"; without one the system's default voice reads. */
  language?: string
  rate?: number
  pitch?: number
  onStart?(): void
}

export type SpeechEnd = 'done' | 'stopped' | 'failed'
