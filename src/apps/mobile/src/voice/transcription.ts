import type { Transport } from '@corvane/core/bridge'
import { fieldsOf } from '@corvane/core/json'
import { text } from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import type { Translate } from '../languages/useT'
import { readAudioFile } from '../platform/audio/audioFiles'
import { getSessionContext } from '../service/sessionContext'
import { recordingContentType, voiceService } from './voiceService'

/** The longest recording lasts as long, so it is time enough for a connection that is as fast as speech. */
const TRANSCRIPTION_LIMIT_MS = 120_000

/** The words of a finished recording; empty when none were heard. */
export async function transcribeRecording(
  uri: string,
  language: string,
  doFetch?: Transport,
  token = getSessionContext().token,
): Promise<string> {
  const { bytes, type } = await readAudioFile(uri).catch((cause) => {
    throw new Error('Could not read the recording.', { cause })
  })
  // Transcription takes no type for MP3, which a spoken turn does.
  const byAddress = recordingContentType(uri).replace('audio/mpeg', 'audio/webm')
  const answer = await voiceService({ doFetch, token }).answer(
    'POST',
    `/api/voice/transcribe?language=${encodeURIComponent(language)}`,
    { body: bytes, headers: { 'content-type': type || byAddress }, limitMs: TRANSCRIPTION_LIMIT_MS },
  )
  if (!answer.ok)
    throw new Refusal(answer.message || `Voice transcription answered ${answer.status}.`, answer)
  return text(answer.body.text)?.trim() ?? ''
}

const KNOWN_TEXTS = ['listen.empty', 'listen.failed', 'listen.permission', 'listen.unavailable'] as const
const REFUSED = ['NotAllowedError', 'SecurityError', 'PermissionDeniedError']
const MISSING = [
  'NotSupportedError',
  'NotFoundError',
  'NotReadableError',
  'OverconstrainedError',
  'AbortError',
]

/** Whether a recording did not begin because there is no microphone, or another app holds it. */
export const lacksMicrophone = (failure: unknown): boolean =>
  MISSING.includes(String(fieldsOf(failure).name ?? ''))

/** What to tell the person when recording or transcription has failed. */
export function voiceErrorText(failure: unknown, t: Translate): string {
  const name = String(fieldsOf(failure).name ?? '')
  const message = failure instanceof Error ? failure.message : ''
  if (KNOWN_TEXTS.some((key) => t(key) === message)) return message
  if (REFUSED.includes(name) || /permission|denied|not allowed/i.test(message)) return t('listen.permission')
  if (lacksMicrophone(failure) || /not supported|no microphone|not found/i.test(message))
    return t('listen.unavailable')
  return (message !== 'connection_timeout' && message.trim()) || t('listen.failed')
}
