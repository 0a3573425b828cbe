import { libraryPeer } from '@corvane/core/capture/clientConfig'
import { type SavedLinkFile, savedLinkFilePath } from '@corvane/core/capture/savedLinks'
import { captureConfig } from '../../capture/captureConfig'
import { openCacheFile } from '../../platform/files/files'
import { type CacheFile, safeFileName } from '../../platform/files/localFile'
import { shareFile } from '../../platform/files/sharing'
import { PERSON_WAITS_MS, withDeadline } from '../../service/deadline'
import { Said } from '../../service/failure'
import { onOwnerChange } from '../../session/ownerScope'

const RANGE_BYTES = 2 * 1024 * 1024

/** Android's share sheet closes before the chosen app has read the file, which it may upload at its leisure. */
const KEPT_MS = 10 * 60_000

/** Of the copies that were handed over, when each is deleted. */
const handedOver = new Map<CacheFile, ReturnType<typeof setTimeout>>()
onOwnerChange(dropHandedOver)

function drop(cached: CacheFile): void {
  clearTimeout(handedOver.get(cached))
  handedOver.delete(cached)
  cached.discard()
}

function dropHandedOver(): void {
  for (const cached of [...handedOver.keys()]) drop(cached)
}

interface Download {
  done: Promise<void>
  onProgress(fraction: number): void
}

/** By the names of their copies. A person who leaves the Library and comes back may ask for the same file again. */
const running = new Map<string, Download>()

/**
 * Downloads a file of a saved link and hands it to the share sheet. The copy is deleted ten minutes later, or as soon
 * as another download begins or the person changes.
 */
export function exportMedia(
  owner: string,
  linkId: string,
  file: SavedLinkFile,
  onProgress: (fraction: number) => void,
): Promise<void> {
  const name = safeFileName(`saved-${file.id}-${file.name}`)
  const before = running.get(name)
  if (before) {
    before.onProgress = onProgress
    return before.done
  }
  const done = download(owner, linkId, file, name, (fraction) => running.get(name)?.onProgress(fraction))
  running.set(name, { done, onProgress })
  return done.finally(() => running.delete(name))
}

async function download(
  owner: string,
  linkId: string,
  file: SavedLinkFile,
  name: string,
  onProgress: (fraction: number) => void,
): Promise<void> {
  const library = libraryPeer(captureConfig(owner))

  async function fetchRange(first: number, last: number, signal: AbortSignal) {
    const answer = await library.send('GET', savedLinkFilePath(linkId, file.id), {
      headers: { range: `bytes=${first}-${last}` },
      accept: 'any',
      signal,
    })
    if (
      answer.status !== 206 ||
      answer.headers.get('content-range') !== `bytes ${first}-${last}/${file.size}`
    )
      throw new Said('Не удалось скачать файл. Повторите попытку.')
    const bytes = new Uint8Array(await answer.arrayBuffer())
    if (bytes.length !== last - first + 1) throw new Said('Скачивание файла прервалось.')
    return bytes
  }

  dropHandedOver()
  const cached = openCacheFile(name)
  try {
    for (let first = 0; first < file.size; first += RANGE_BYTES) {
      const last = Math.min(first + RANGE_BYTES, file.size) - 1
      cached.append(await withDeadline((signal) => fetchRange(first, last, signal), PERSON_WAITS_MS))
      onProgress((last + 1) / file.size)
    }
    await shareFile({ ...cached.finish(file.mime), name: file.name, mime: file.mime }, 'Сохранить файл')
    handedOver.set(
      cached,
      setTimeout(() => drop(cached), KEPT_MS),
    )
  } catch (failure) {
    cached.discard()
    throw failure
  }
}
