/*
 * Gathers pictures and videos for a feedback note from the gallery, the camera, a capture of the
 * window or a screen recording. Each way ends in the same check of size and type, and refusals are
 * Said errors with words for the person. The pickers and the screenshot return checked files or
 * throw, while a recording hands its file, or the failure, to a callback later.
 */
import { film } from '../filming/film'
import { fileSize } from '../platform/files/files'
import { pickMedia } from '../platform/media/pickers'
import { screenRecorder } from '../platform/media/screenRecorder'
import { captureWindow } from '../platform/media/screenshot'
import { permissionDoors } from '../platform/permissions'
import { Said } from '../service/failure'
import type { EvidenceFile } from './feedbackTool'

export const MAX_FILES = 4
/**
 * 33,554,432 bytes; a file of exactly this size still passes.
 */
const MAX_BYTES = 32 * 1024 * 1024
const TYPES = new Set(['image/jpeg', 'image/png', 'image/webp', 'video/mp4', 'video/webm', 'video/quicktime'])

/** The same in both languages. */
const REFUSALS = {
  size: 'Максимум 32 МБ на файл. Запишите более короткое видео.',
  type: 'Поддерживаются PNG, JPEG, WebP, MP4, MOV и WebM.',
  camera: 'Разрешите камеру, чтобы записать видео.',
  noRecorder: 'Запишите экран средствами телефона и прикрепите видео из галереи.',
  aborted: 'Запись отменена.',
}

export const canRecordScreen = !!screenRecorder

/**
 * Size is judged before type, so a file that fails both is refused for its size. Zero counts as a
 * bad size too.
 */
function refusalOf({ size, mime }: EvidenceFile): Said | null {
  if (!size || size > MAX_BYTES) return new Said(REFUSALS.size)
  return TYPES.has(mime) ? null : new Said(REFUSALS.type)
}

export function checkEvidence(file: EvidenceFile): EvidenceFile {
  const refusal = refusalOf(file)
  if (refusal) throw refusal
  return file
}

async function filmEvidence(): Promise<EvidenceFile[]> {
  const permission = await permissionDoors.camera?.ask()
  // Only an explicit refusal stops here. Where there is no camera permission to ask for, the
  // result is undefined and filming goes on.
  if (permission?.granted === false) throw new Said(REFUSALS.camera)
  const video = await film({ lens: 'back', maxBytes: MAX_BYTES })
  if (!video) return []
  // The ending is the part after 'video/': 'video/mp4' gives 'feedback.mp4' and 'video/quicktime'
  // gives 'feedback.quicktime'.
  const name = `feedback.${video.mime.slice('video/'.length)}`
  return [checkEvidence({ ...video, name, size: await fileSize(video) })]
}

/** From the gallery, or a video from the camera. One refused item fails the whole pick. */
export async function pickEvidence(camera = false): Promise<EvidenceFile[]> {
  if (camera) return filmEvidence()
  const picked = await pickMedia({
    from: 'library',
    kinds: ['images', 'videos'],
    limit: MAX_FILES,
    quality: 0.8,
  })
  const files: EvidenceFile[] = []
  for (const item of picked) {
    // The picker may leave name, type or size empty, and each then gets a fallback. The file is
    // measured only if its size is null or undefined; a reported 0 is kept and refused by the
    // check.
    const isVideo = item.type === 'video'
    files.push(
      checkEvidence({
        uri: item.uri,
        name: item.fileName ?? `feedback.${isVideo ? 'mp4' : 'jpg'}`,
        mime: item.mimeType ?? (isVideo ? 'video/mp4' : 'image/jpeg'),
        size: item.fileSize ?? (await fileSize(item)),
      }),
    )
  }
  return files
}

export async function screenshotEvidence(): Promise<EvidenceFile> {
  const shot = await captureWindow(0.75)
  return checkEvidence({
    ...shot,
    name: 'boko-screenshot.jpg',
    mime: 'image/jpeg',
    size: await fileSize(shot),
  })
}

export interface Recording {
  stop(): void
  cancel(): Promise<void>
}

/** `onEnd` is called at most once, and never after a cancel or an abort. */
export async function startScreenRecording(
  onEnd: (file: EvidenceFile | null, error?: unknown) => void,
  signal?: AbortSignal,
): Promise<Recording> {
  const recorder = screenRecorder
  if (!recorder) throw new Said(REFUSALS.noRecorder)
  // A signal that has already fired will not fire 'abort' again, so it has to be tested before
  // listening.
  if (signal?.aborted) throw new Said(REFUSALS.aborted)
  let isCancelled = false

  // Registered before the recording starts, so that an early end is not missed. It unregisters
  // itself first, which is what limits onEnd to one call.
  const finished = recorder.addListener('recordingFinished', ({ uri, name, mime, size, error }) => {
    stopListening()
    if (isCancelled) return
    const file = { uri, name, mime, size }
    const failure = error || refusalOf(file)
    if (failure) onEnd(null, failure)
    else onEnd(file)
  })
  function stopListening(): void {
    finished.remove()
    signal?.removeEventListener('abort', onAbort)
  }
  // The flag is set before anything is awaited: the start below reads it to learn that a cancel
  // came in the meantime.
  const cancel = (): Promise<void> => {
    isCancelled = true
    stopListening()
    return recorder.cancelRecording()
  }
  // Nobody waits for a cancel that a signal set off, so its failure is swallowed instead of
  // becoming an unhandled rejection.
  const onAbort = () => void cancel().catch(() => undefined)
  signal?.addEventListener('abort', onAbort)

  try {
    await recorder.startRecording()
    if (isCancelled) {
      // The first cancel came before there was a recording to end.
      await cancel()
      throw new Said(REFUSALS.aborted)
    }
  } catch (failure) {
    // Reached when the start fails or was cancelled; without this the listeners would outlive a
    // recording that the caller never received.
    stopListening()
    throw failure
  }
  // Stopping keeps the listener, because the file arrives through it and onEnd. Cancelling removes
  // it.
  return { stop: () => recorder.stopRecording(), cancel }
}
