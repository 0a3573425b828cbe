import type { VoiceSpeaker, VoiceState } from '@corvane/core/account/profile'
import { block, flag, isTrue, maybe, number, or, record, text } from '@corvane/core/read'
import type { Area } from '../area'
import { bodyOf } from '../http'
import { type Owner, ownerOf, perPerson } from '../world'

const voicePatch = block({
  mute: maybe(record({ muted: flag, at: number })),
  speaking: maybe(record({ id: text, kind: text, voice: or(text, ''), ttlMs: or(number, 12_000) })),
  quiet: maybe(text),
  hush: isTrue,
})

interface Voice {
  muted: boolean
  at: number
  hush: number
  speaker: VoiceSpeaker | null
  speaksUntil: number
}

const voiceOf = perPerson((): Voice => ({ muted: false, at: 0, hush: 0, speaker: null, speaksUntil: 0 }))

/** Applies a patch, which may be empty, and gives the person's state as it is then. */
function change(me: Owner, patch: unknown): VoiceState {
  const voice = voiceOf(me)
  const { mute, speaking, quiet, hush } = voicePatch(patch)
  if (mute && mute.at > voice.at) Object.assign(voice, mute)
  if (hush) voice.hush++
  if (hush || quiet === voice.speaker?.id || Date.now() > voice.speaksUntil) voice.speaker = null
  if (speaking) {
    const { ttlMs, ...speaker } = speaking
    Object.assign(voice, { speaker, speaksUntil: Date.now() + ttlMs })
  }
  return { muted: voice.muted, at: voice.at, hush: voice.hush, speaker: voice.speaker }
}

/** The mute, the hush and the speaking device, which all of a person's devices share. */
export function voiceState() {
  return {
    routes: {
      'GET /api/profile/voice': (_, me) => Response.json({ voice: change(me, {}) }),
      'PUT /api/profile/voice': async (call, me) => Response.json({ voice: change(me, await bodyOf(call)) }),
    },
    commands: {
      /** Another device of the account's own person sends this patch. */
      patchVoice: (world, patch: object) => change(ownerOf(world), patch),
    },
  } satisfies Area
}
