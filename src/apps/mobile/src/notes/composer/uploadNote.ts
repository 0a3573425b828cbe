import { libraryPeer } from '@corvane/core/capture/clientConfig'
import { type CloudNote, cloudNote, NotesStale, putNote } from '@corvane/core/capture/notes'
import { encoded } from '@corvane/core/http'
import { captureConfig } from '../../capture/captureConfig'
import type { Translate } from '../../languages/useT'
import { fileSize, formRequest } from '../../platform/files/files'
import { withDeadline } from '../../service/deadline'
import { logFailure, mayHaveArrived, Said } from '../../service/failure'
import type { NoteDraft } from '../noteFiles'

const SAVE_LIMIT_MS = 45_000
/** Of an original: on a slow network, the largest takes two minutes. */
const BYTES_PER_MS = 130

/**
 * Sends a note to the Library, with its original if it has one. `closed` gives up the upload of an original. The same note
 * may be sent again: the service knows it by its id.
 */
export async function uploadNote(
  owner: string,
  { id, text, attachment, ...draft }: NoteDraft,
  closed: AbortSignal,
  t: Translate,
): Promise<CloudNote | null> {
  const config = captureConfig(owner)
  const title = draft.title.trim()

  async function send(signal: AbortSignal) {
    if (!attachment) {
      return putNote(
        { baseAt: null, project: 'personal', node: `free:${id}`, title, text },
        { ...config, fetchImpl: (address, options) => config.fetchImpl(address, { ...options, signal }) },
      ).catch((failure) => {
        // It had arrived before, and only the answer was lost.
        if (failure instanceof NotesStale && failure.current?.text === text) return failure.current
        throw failure
      })
    }
    const upload = new AbortController()
    for (const end of [signal, closed]) end.addEventListener('abort', () => upload.abort())
    const form = await formRequest({
      file: attachment,
      title: title || attachment.name,
      text,
      ...(attachment.circle && { presentation: 'circle' }),
    })
    const answer = await libraryPeer(config).answer('POST', encoded`/api/note-sources?id=${id}`, {
      ...form,
      signal: upload.signal,
    })
    const note = cloudNote(answer.body.note)
    if (answer.ok && note) return note
    logFailure('note save', { status: answer.status, body: answer.body })
    throw new Said(t('note.err.save'))
  }

  const size = attachment ? await fileSize(attachment) : 0
  return withDeadline(send, SAVE_LIMIT_MS + Math.floor(size / BYTES_PER_MS)).catch((failure) => {
    if (failure instanceof Said || !mayHaveArrived(failure)) throw failure
    logFailure('note save', failure)
    throw new Said(t('note.err.timeout'))
  })
}
