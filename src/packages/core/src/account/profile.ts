import { bridgedFetch, type Transport } from '../bridge'
import { jsonRequest } from '../http'
import { type Fields, isFields, textOf } from '../json'
import { askAccount } from './askAccount'

/** The person's profile as the service keeps it. */
export type Profile = Fields

/** When the mascot's voice was muted, or let speak again. */
export interface MuteMark {
  muted: boolean
  at: number
}

export interface VoiceSpeaker {
  id: string
  /** "phone", "desktop", "web" or "watch". */
  kind: string
  voice: string
}

/** The state of the mascot's voice that the person's devices share. */
export interface VoiceState extends MuteMark {
  /** Rises each time a device asks all of them to hush. */
  hush: number
  speaker?: VoiceSpeaker | null
}

export interface VoicePatch {
  mute?: MuteMark
  speaking?: VoiceSpeaker & { ttlMs: number }
  /** The id of a speaker that has fallen silent. */
  quiet?: string
  hush?: true
}

const profileOf = ({ profile }: Fields): Profile | undefined => (isFields(profile) ? profile : undefined)
const voiceOf = ({ voice }: Fields) => voice as VoiceState | undefined

export async function loadProfile(
  origin: string,
  token = '',
  transport: Transport = bridgedFetch,
): Promise<Profile | undefined> {
  return profileOf(await askAccount('profile', { origin, token, path: '/api/profile' }, {}, transport))
}

export async function saveProfile(
  origin: string,
  token: string,
  profile: Profile,
  transport: Transport = bridgedFetch,
): Promise<Profile | undefined> {
  const address = { origin, token, path: '/api/profile' }
  return profileOf(await askAccount('profile', address, jsonRequest('PUT', profile), transport))
}

/** Has a picture of the person drawn, and gives its address. */
export async function drawAvatar(
  origin: string,
  token: string,
  prompt: string,
  transport: Transport = bridgedFetch,
): Promise<string | undefined> {
  const address = { origin, token, path: '/api/profile/avatar' }
  const { url } = await askAccount('profile', address, jsonRequest('POST', { prompt }), transport)
  return textOf(url)
}

export async function loadBokoVoice(
  origin: string,
  token = '',
  transport: Transport = bridgedFetch,
): Promise<VoiceState | undefined> {
  return voiceOf(await askAccount('profile', { origin, token, path: '/api/profile/voice' }, {}, transport))
}

/** Changes the shared state, and gives it as it is then. */
export async function saveBokoVoice(
  origin: string,
  token: string,
  voice: VoicePatch,
  transport: Transport = bridgedFetch,
): Promise<VoiceState | undefined> {
  const address = { origin, token, path: '/api/profile/voice' }
  return voiceOf(await askAccount('profile', address, jsonRequest('PUT', voice), transport))
}

/** The later of two marks, and the first of two from the same moment. */
export const newerMute = (first: MuteMark, second: MuteMark): MuteMark =>
  second.at > first.at ? second : first
