import type { Transport } from '../bridge'
import type { Fields } from '../json'
import {
  either,
  field,
  fields,
  filled,
  isTrue,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '../read'
import { accountPeer } from './accountPeer'

/** The person's profile as the service keeps it. */
export type Profile = Fields

/** When the mascot's voice was muted, or let speak again. */
export interface MuteMark {
  muted: boolean
  at: number
}

const voiceSpeaker = record({
  id: text,
  /** "phone", "desktop", "web" or "watch". */
  kind: or(text, ''),
  voice: or(text, ''),
})
export type VoiceSpeaker = Read<typeof voiceSpeaker>

/** The state of the mascot's voice that the person's devices share. */
const voiceState = record({
  muted: isTrue,
  at: or(number, 0),
  /** Rises each time a device asks all of them to hush. */
  hush: or(number, 0),
  speaker: maybe(either(voiceSpeaker, oneOf(null))),
})
export type VoiceState = Read<typeof voiceState>

export interface VoicePatch {
  mute?: MuteMark
  speaking?: VoiceSpeaker & { ttlMs: number }
  /** The id of a speaker that has fallen silent. */
  quiet?: string
  hush?: true
}

const profileAnswer = field('profile', maybe(fields))
const voiceAnswer = field('voice', maybe(voiceState))

const service = (origin: string, token: string, transport?: Transport) =>
  accountPeer('profile', origin, token, transport)

export const loadProfile = (origin: string, token = '', transport?: Transport) =>
  service(origin, token, transport).json('GET', '/api/profile', { read: profileAnswer })

export const saveProfile = (origin: string, token: string, profile: Profile, transport?: Transport) =>
  service(origin, token, transport).json('PUT', '/api/profile', { body: profile, read: profileAnswer })

/** Has a picture of the person drawn, and gives its address. */
export const drawAvatar = (origin: string, token: string, prompt: string, transport?: Transport) =>
  service(origin, token, transport).json('POST', '/api/profile/avatar', {
    body: { prompt },
    read: field('url', maybe(filled)),
  })

export const loadBokoVoice = (origin: string, token = '', transport?: Transport) =>
  service(origin, token, transport).json('GET', '/api/profile/voice', { read: voiceAnswer })

/** Changes the shared state, and gives it as it is then. */
export const saveBokoVoice = (origin: string, token: string, voice: VoicePatch, transport?: Transport) =>
  service(origin, token, transport).json('PUT', '/api/profile/voice', { body: voice, read: voiceAnswer })

/** The later of two marks, and the first of two from the same moment. */
export const newerMute = (first: MuteMark, second: MuteMark): MuteMark =>
  second.at > first.at ? second : first
