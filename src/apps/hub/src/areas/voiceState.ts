import type { VoiceSpeaker, VoiceState } from '@corvane/core/account/profile'
import { block, flag, isTrue, maybe, number, or, record, text } from '@corvane/core/read'
import type { Area } from '../area'
import { fieldsOf } from '../http'
import { perWorld, type World } from '../world'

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

const voicesOf = perWorld(() => new Map<unknown, Voice>())

/** Applies a patch, which may be empty, and gives the person's state as it is then. */
function change(world: World, person: unknown, patch: unknown): VoiceState {
  const voice = voicesOf(world).get(person) ?? { muted: false, at: 0, hush: 0, speaker: null, speaksUntil: 0 }
  voicesOf(world).set(person, voice)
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
      'GET /api/profile/voice': (_, { world, person }) => Response.json({ voice: change(world, person, {}) }),
      'PUT /api/profile/voice': async (call, { world, person }) =>
        Response.json({ voice: change(world, person, await fieldsOf(call)) }),
    },
    commands: {
      /** Another device of the account's own person sends this patch. */
      patchVoice: (world, patch: object) => change(world, world.people[0], patch),
    },
  } satisfies Area
}
