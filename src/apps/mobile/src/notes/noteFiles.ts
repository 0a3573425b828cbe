import { filled, flag, maybe, readJson, record, text } from '@corvane/core/read'
import { documentFolder, fileSize } from '../platform/files/files'
import { type NamedFile, safeFileName } from '../platform/files/localFile'
import { randomId } from '../platform/random'
import { Said } from '../service/failure'

/** The largest original that a note may carry, in bytes. */
export const NOTE_LIMIT = 16_649_216

export const DOCUMENT_TYPES = [
  'application/pdf',
  'text/plain',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
]

/** The owner of the notes that are made without an account. */
export const GUEST = 'device:guest'

export interface NoteAttachment extends NamedFile {
  /** A round video of the front camera. */
  circle?: boolean
}

/** The note being written, and the form of a note kept on the device. */
export interface NoteDraft {
  id: string
  title: string
  text: string
  attachment?: NoteAttachment
}

// Without `blob`, which cannot be kept as JSON.
const noteDraft = record({
  id: filled,
  title: text,
  text,
  attachment: maybe(record({ uri: filled, name: text, mime: text, circle: maybe(flag) })),
})

const folder = documentFolder('note-drafts')

const draftName = (owner: string) => `${encodeURIComponent(owner)}.json`
const localPrefix = (owner: string) => encodeURIComponent(`local:${encodeURIComponent(owner)}:`)
const localName = (owner: string, id: string) => `${localPrefix(owner)}${encodeURIComponent(id)}.json`

async function readNote(name: string): Promise<NoteDraft | null> {
  const stored = await folder.read(name)
  if (stored === null) return null
  const note = noteDraft(JSON.parse(stored))
  if (!note) throw new Error('the stored note is damaged')
  return note
}

export const emptyDraft = (): NoteDraft => ({ id: randomId(), title: '', text: '' })

export const readDraft = (owner: string): Promise<NoteDraft | null> => readNote(draftName(owner))

export const writeDraft = (owner: string, draft: NoteDraft): Promise<void> =>
  folder.write(draftName(owner), JSON.stringify(draft))

/** Before writing over a draft that could not be read: it becomes a local note or, if damaged, is set aside. */
export async function rescueDraft(owner: string): Promise<void> {
  const stored = await folder.read(draftName(owner))
  if (!stored) return
  const draft = readJson(stored, noteDraft)
  if (!draft) await folder.write(`${draftName(owner)}.damaged-${randomId()}`, stored)
  else if (!isBlank(draft)) await setAside(owner, draft)
}

/**
 * Keeps a draft as a local note before another takes its place. Gives what was stored, if anything: a title alone
 * never replaces a stored note, whose text may just have been cleared in the draft.
 */
export async function setAside(owner: string, draft: NoteDraft): Promise<NoteDraft | null> {
  let note = draft
  if (!draft.text.trim() && !draft.attachment) {
    const stored = await folder.read(localName(owner, draft.id))
    if (stored !== null) {
      if (readJson(stored, noteDraft)?.title === draft.title) return null
      note = { ...draft, id: randomId() }
    }
  }
  await saveLocalNote(owner, note)
  return note
}

export const isBlank = ({ title, text, attachment }: NoteDraft): boolean =>
  !title.trim() && !text.trim() && !attachment

/** Copies an original into the folder, where it outlives the picker's temporary file. */
export async function keepAttachment(attachment: NoteAttachment): Promise<NoteAttachment> {
  const size = await fileSize(attachment)
  if (!size || size > NOTE_LIMIT) throw new Said('Оригинал должен быть непустым и меньше 15,8 МБ.')
  return {
    ...attachment,
    uri: await folder.keep(attachment, `${randomId()}-${safeFileName(attachment.name)}`),
  }
}

/** Deletes a copy that `keepAttachment` made, and no other file. */
export function releaseAttachment(attachment?: NoteAttachment): void {
  if (attachment) folder.release(attachment.uri)
}

export const saveLocalNote = (owner: string, note: NoteDraft): Promise<void> =>
  folder.write(localName(owner, note.id), JSON.stringify(note))

/** Few enough that the phone draws a frame between two of such batches. */
const READ_AT_ONCE = 10

/** A note that cannot be read is left out, and `onDamaged` is told. */
export async function listLocalNotes(
  owner: string,
  onDamaged?: (failure: unknown) => void,
): Promise<NoteDraft[]> {
  const names = (await folder.names()).filter(
    (name) => name.startsWith(localPrefix(owner)) && name.endsWith('.json'),
  )
  const notes: NoteDraft[] = []
  for (let at = 0; at < names.length; at += READ_AT_ONCE) {
    const batch = names.slice(at, at + READ_AT_ONCE)
    const read = await Promise.all(
      batch.map((name) => readNote(name).catch((failure) => void onDamaged?.(failure))),
    )
    notes.push(...read.flatMap((note) => note ?? []))
  }
  return notes
}
