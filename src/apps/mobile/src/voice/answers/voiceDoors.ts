/*
 * Sends spoken or typed turns, pictures and sentences to the voice service and hands back events
 * or audio. A request is first built as plain data, with its origin, token and time limit, and
 * then sent, so the sending step adds neither of the first two. Turns and scenes share one reader,
 * which picks between a stream of lines and a whole JSON body by the content type. Their failures
 * reach the caller as rejections, whereas a failed speech request becomes null.
 */
import { bearer, withQuery } from '@corvane/core/http'
import { fieldsOf, parseJson } from '@corvane/core/json'
import { transferMs } from '../../platform/transferMs'
import { APP_BASE_URL } from '../../service/origins'
import { getSessionContext } from '../../service/sessionContext'
import { type DoorOptions, voiceService } from '../voiceService'
import { type OnVoiceEvent, readVoiceStream, readVoiceText, SILENCE_LIMIT_MS } from './voiceEvents'

/** The conversation to which the phone's turns and scenes belong. */
export const PHONE_CONVERSATION = 'boko'

export interface TurnInput {
  conversation?: string
  /** Whether the service is to make the answer; otherwise it only hears. */
  brain: boolean
  body:
    | { kind: 'audio'; bytes: Uint8Array<ArrayBuffer>; contentType: string }
    | { kind: 'text'; text: string; language?: string }
}

interface SceneInput {
  conversation?: string
  language: string
  image: { mime: string; data: string }
  text: string
}

type Sender = Pick<DoorOptions, 'base' | 'token'>

interface VoiceRequest {
  url: string
  init: RequestInit
  limitMs: number
}

/** For one sentence, which the system's voice can read as well. */
const SPEECH_LIMIT_MS = 15_000

function post(
  sender: Sender,
  path: string,
  body: string | Uint8Array<ArrayBuffer>,
  type = 'application/json',
): VoiceRequest {
  // The defaults stand in for undefined only. A caller that passes a null token therefore sends
  // none, even while somebody is signed in.
  const { base = APP_BASE_URL, token = getSessionContext().token } = sender
  const headers = { 'content-type': type, ...bearer(token ?? '') }
  return {
    url: base + path,
    init: { method: 'POST', credentials: 'include', headers, body },
    limitMs: SILENCE_LIMIT_MS + transferMs(body.length),
  }
}

/**
 * Whatever is not part of the turn lands in the sender, from which only the base and the token are
 * used.
 */
export function turnRequest({ conversation, brain, body, ...sender }: TurnInput & Sender): VoiceRequest {
  const path = withQuery('/api/voice/turn', {
    conversation: conversation ?? PHONE_CONVERSATION,
    surface: 'phone',
    language: 'auto',
    say: '1',
    brain: brain ? '1' : '0',
  })
  // Audio goes as raw bytes under its own content type. For text, an empty language becomes
  // undefined, and JSON then leaves the key out.
  return body.kind === 'audio'
    ? post(sender, path, body.bytes, body.contentType)
    : post(sender, path, JSON.stringify({ text: body.text, language: body.language || undefined }))
}

export function sceneRequest(scene: SceneInput & Sender): VoiceRequest {
  const { conversation = PHONE_CONVERSATION, language, image, text } = scene
  const path = withQuery('/api/voice/scene', { conversation, language, say: '1', surface: 'phone' })
  // The image is rebuilt from its two fields, so others that a caller's object may carry are not
  // sent.
  const body = { image: { mime: image.mime, data: image.data }, text: text.trim() || undefined }
  return post(scene, path, JSON.stringify(body))
}

/** The origin and the token are in the request already. */
const send = ({ url, init, limitMs }: VoiceRequest, { doFetch, signal }: DoorOptions) =>
  voiceService({ base: '', token: null, doFetch }).send('POST', url, { init, signal, limitMs })

async function readAnswer(request: VoiceRequest, onEvent: OnVoiceEvent, options: DoorOptions): Promise<void> {
  const answer = await send(request, options)
  // An answer without a content type is read as a stream as well.
  if (!answer.headers.get('content-type')?.includes('application/json'))
    return readVoiceStream(answer, onEvent, options.signal)
  const whole = await answer.text()
  // This answer has no event tag and would be dropped by the line reader. It becomes a heard event
  // without words, so the caller learns that nothing was understood.
  if (fieldsOf(parseJson(whole)).heard === false) onEvent({ t: 'heard', text: '', language: null, ms: 0 })
  else readVoiceText(whole, onEvent)
}

/**
 * The options are spread last, so a base or token in them wins over one in the turn.
 */
export const turnDoor = (turn: TurnInput, onEvent: OnVoiceEvent, options: DoorOptions = {}): Promise<void> =>
  readAnswer(turnRequest({ ...turn, ...options }), onEvent, options)

export const sceneDoor = (
  scene: SceneInput,
  onEvent: OnVoiceEvent,
  options: DoorOptions = {},
): Promise<void> => readAnswer(sceneRequest({ ...scene, ...options }), onEvent, options)

/** A text in the service's voice; null when it gives none, for whatever reason. */
export async function speakDoor(
  text: string,
  language: string | null,
  options: DoorOptions = {},
): Promise<{ bytes: Uint8Array; type: string } | null> {
  // Reading the bytes is inside the try as well, so a connection that breaks halfway, or an abort,
  // also gives null.
  try {
    const body = JSON.stringify({ text, language: language || undefined })
    // Replaces the much longer limit that was worked out for turns.
    const request = { ...post(options, '/api/voice/speak', body), limitMs: SPEECH_LIMIT_MS }
    const answer = await send(request, options)
    const type = answer.headers.get('content-type') ?? ''
    if (!type.startsWith('audio/')) return null
    const bytes = new Uint8Array(await answer.arrayBuffer())
    // An empty body under an audio type counts as no speech.
    return bytes.length ? { bytes, type } : null
  } catch {
    return null
  }
}
