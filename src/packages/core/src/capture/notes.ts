/*
 * Reads and writes notes under `/api/notes`, with a peer built for each call from the config.
 * Reads go through `get`, which throws for a refused status and hands the parsed body to a reader
 * for notes. Writes first check the zone, so a note that must stay local causes no request. That
 * zone comes from the call's config or else from module state, which has to be set before a call
 * that relies on it. Failures surface as separate errors, so a caller can tell an unconfirmed
 * write from a refusal and from a newer version.
 */
import { failureText } from '../failureText'
import { encoded } from '../http'
import { type Answer, jsonOf, type RequestOptions } from '../peer'
import { field, list, maybe, number, or, type Read, record, rows, text } from '../read'
import { Refusal, type RefusalFacts, UnreadableAnswer } from '../refusal'
import { type ClientConfig, libraryPeer } from './clientConfig'

/** The area of notes in force. Any but "personal" reaches the cloud only in the mode "linked". */
export interface NotesZone {
  zone: string
  mode: string
}

export interface NotesConfig extends ClientConfig {
  /** By default the one of `setNotesZone`. */
  zone?: NotesZone
  /** On whose behalf the call is made. */
  ownerId?: string
}

/** A blank text deletes the note. */
export interface NoteWrite {
  baseAt: number | null
  project: string
  node: string
  title: string
  text: string
}

export const cloudNote = record({
  project: text,
  node: text,
  title: maybe(text),
  text: or(text, ''),
  /** -1 when the service gave no time. */
  updatedAt: or(number, -1),
  /** Where the note's original lies on the service. */
  path: maybe(text),
})
const cloudNotePage = record({ notes: list(cloudNote), nextCursor: or(text, null) })

export type CloudNote = Read<typeof cloudNote>
export type CloudNotePage = Read<typeof cloudNotePage>

/** No answer came, or none that confirms the write: the caller keeps its copy. */
export class NotesOffline extends Error {
  override name = 'NotesOffline'
  constructor(readonly detail: string) {
    super(`notes storage is unreachable: ${detail}`)
  }
}

export class NotesRefused extends Refusal {
  override name = 'NotesRefused'
  constructor(
    status: number,
    readonly detail: string,
    facts?: RefusalFacts,
  ) {
    // An empty detail falls back to the status, such as "notes request refused with 500". `status`
    // follows the spread, so it wins over one in `facts`.
    super(detail || `notes request refused with ${status}`, { ...facts, status })
  }
}

export class NotesStale extends Refusal {
  override name = 'NotesStale'
  /**
   * Null when the 409 answer held no readable note.
   */
  constructor(
    readonly current: CloudNote | null,
    readonly deletedAt?: number,
  ) {
    super('a newer version of this note already exists', { status: 409 })
  }
}

/**
 * The largest time a JavaScript Date can hold; a greater number would give an invalid date.
 */
const LATEST_TIME_MS = 8_640_000_000_000_000

let sharedZone: NotesZone | null = null

export function setNotesZone(zone: NotesZone | null): void {
  // Copied here and again in `getNotesZone`, so that nobody can change the shared zone through an
  // object they still hold. Null clears it.
  sharedZone = zone && { ...zone }
}

export const getNotesZone = (): NotesZone | null => sharedZone && { ...sharedZone }

/**
 * A zone in the config replaces the shared one as a whole; the two are not merged.
 */
const zoneOf = (config: NotesConfig) => config.zone ?? sharedZone

function refuseLocalZone(config: NotesConfig): void {
  // With no zone in force both names are undefined and the write goes on. A zone "work" passes
  // only in the mode "linked", while "personal" passes in any mode.
  const { zone, mode } = zoneOf(config) ?? {}
  if (zone && zone !== 'personal' && mode !== 'linked')
    throw new NotesRefused(403, 'this note stays on the work machine: cloud sync is disabled for this zone')
}

const refused = (answer: Answer) => new NotesRefused(answer.status, answer.said, answer)

function notesPeer(config: NotesConfig) {
  const zone = zoneOf(config)
  return libraryPeer(config, {
    headers: {
      ...(zone && { 'x-corvane-zone': zone.zone, 'x-corvane-zone-mode': zone.mode }),
      ...(config.ownerId && { 'x-corvane-notes-owner': config.ownerId }),
    },
    unreachable: (cause) => new NotesOffline(failureText(cause)),
    refused,
  })
}

async function get(path: string, config: NotesConfig, options?: RequestOptions): Promise<unknown> {
  const answer = await notesPeer(config).answer('GET', path, options)
  // `answer` also returns failed statuses, which is why the check is made here and why `putNote`
  // can treat 409 apart.
  if (!answer.ok) throw refused(answer)
  return jsonOf(answer)
}

const notesIn = field('notes', rows(cloudNote))

export const listNotes = async (project: string, config: NotesConfig = {}): Promise<CloudNote[]> =>
  notesIn(await get(encoded`/api/notes?project=${project}`, config))

export const recentNotes = async (limit = 50, config: NotesConfig = {}): Promise<CloudNote[]> =>
  notesIn(await get(encoded`/api/notes/recent?limit=${limit}`, config))

export async function pageNotes(
  cursor: string | null = null,
  config: NotesConfig = {},
  signal?: AbortSignal,
): Promise<CloudNotePage> {
  // Without a cursor the parameter is left out: "limit=50" for the first page, then
  // "limit=50&cursor=abc".
  const query = new URLSearchParams({ limit: '50', ...(cursor !== null && { cursor }) })
  const page = cloudNotePage(await get(`/api/notes/catalog?${query}`, config, { signal }))
  // Thrown, so that an unreadable body does not pass for an empty last page.
  if (!page) throw new UnreadableAnswer()
  return page
}

/** Gives the stored note, or null after a deletion. A write counts only when the answer echoes it. */
export async function putNote(write: NoteWrite, config: NotesConfig = {}): Promise<CloudNote | null> {
  refuseLocalZone(config)
  const answer = await notesPeer(config).answer('PUT', '/api/notes', { body: write })
  // A 409 is let through because its body may carry the newer note, which `NotesStale` hands to
  // the caller.
  if (!answer.ok && answer.status !== 409) throw refused(answer)
  const note = field('note', cloudNote)(jsonOf(answer))
  if (!answer.ok) throw new NotesStale(note ?? null, number(answer.body.deletedAt))

  // A text of spaces alone also counts as a deletion. It needs both `removed: true` and an
  // explicit null note; a missing `note` is not enough.
  if (!write.text.trim()) {
    if (answer.body.removed === true && answer.body.note === null) return null
    throw new NotesOffline('the server did not acknowledge the deletion')
  }
  // The text must match exactly, untrimmed.
  const isEcho = note?.project === write.project && note.node === write.node && note.text === write.text
  // The reader puts -1 where the time is missing, so an echo without a time confirms nothing.
  if (isEcho && note.updatedAt >= 0 && note.updatedAt <= LATEST_TIME_MS) return note
  throw new NotesOffline('the server did not acknowledge this version of the note')
}

export async function deleteNote(project: string, node: string, config: NotesConfig = {}): Promise<void> {
  refuseLocalZone(config)
  await notesPeer(config).tell('DELETE', encoded`/api/notes?project=${project}&node=${node}`)
}
