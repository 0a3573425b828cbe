import { libraryPeer } from '@corvane/core/capture/clientConfig'
import { type CloudNote, cloudNote, putNote } from '@corvane/core/capture/notes'
import { encoded } from '@corvane/core/http'
import { captureConfig } from '../../capture/captureConfig'
import type { Translate } from '../../languages/useT'
import { formRequest } from '../../platform/files/files'
import { withDeadline } from '../../service/deadline'
import { logFailure, Said } from '../../service/failure'
import type { NoteDraft } from '../noteFiles'

const SAVE_LIMIT_MS = 45_000

/** Sends a note to the Library, with its original if it has one. `closed` gives up the upload of an original. */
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
      )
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

  return withDeadline(send, SAVE_LIMIT_MS).catch((failure) => {
    throw failure?.message === 'connection_timeout' ? new Said(t('note.err.timeout')) : failure
  })
}
