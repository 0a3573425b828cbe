import { libraryPeer } from '@corvane/core/capture/clientConfig'
import { captureConfig } from '../../capture/captureConfig'
import type { Translate } from '../../languages/useT'
import { openCacheFile } from '../../platform/files/files'
import { safeFileName } from '../../platform/files/localFile'
import { randomId } from '../../platform/random'
import { logFailure, Said } from '../../service/failure'
import { captureOwner } from '../../session/captureOwner'
import type { NoteAttachment } from '../noteFiles'

/** The path comes from the service and is requested with the person's token, so no other path is accepted. */
const ORIGINAL_PATH = /^\/api\/note-sources\/[0-9a-f-]{36}$/

function nameIn(disposition: string | null): string {
  try {
    return decodeURIComponent(/filename\*=UTF-8''([^;]+)/i.exec(disposition ?? '')?.[1] ?? 'original')
  } catch {
    return 'original'
  }
}

/** Fetches a note's original into the cache, where it stays until `signal` aborts. Null when it is no longer wanted. */
export async function fetchOriginal(
  owner: string,
  path: string,
  signal: AbortSignal,
  t: Translate,
): Promise<NoteAttachment | null> {
  if (!ORIGINAL_PATH.test(path)) throw new Said(t('playback.err.address'))
  const answer = await libraryPeer(captureConfig(owner)).send('GET', path, { signal, accept: 'any' })
  if (!answer.ok) {
    logFailure('note original', `HTTP ${answer.status}`)
    throw new Said(t('playback.unavailable'))
  }
  const mime = answer.headers.get('content-type') || 'application/octet-stream'
  const name = nameIn(answer.headers.get('content-disposition'))
  const bytes = new Uint8Array(await answer.arrayBuffer())
  if (signal.aborted || captureOwner() !== owner) return null

  const cached = openCacheFile(`${randomId()}-${safeFileName(name)}`)
  signal.addEventListener('abort', cached.discard)
  cached.append(bytes)
  return {
    ...cached.finish(mime),
    name,
    mime,
    circle: answer.headers.get('x-note-presentation') === 'circle',
  }
}
