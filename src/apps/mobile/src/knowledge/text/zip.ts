/*
 * Reads a zip archive held in memory. The end record leads to the directory, which becomes a map
 * from names to entries; an entry then leads to its local header and data. Entries hold offsets,
 * so they are valid only with the same bytes they were listed from.
 */
import { Inflate } from 'fflate'
import { atOnce, type Steps } from '../../platform/slices'
import { utf8 } from './decode'

export interface ZipEntry {
  name: string
  method: number
  compressedSize: number
  /** Where its local header begins. */
  offset: number
}

const END_RECORD = { signature: 0x06054b50, bytes: 22 }
const DIRECTORY_HEADER = { signature: 0x02014b50, bytes: 46 }
const LOCAL_HEADER = { signature: 0x04034b50, bytes: 30 }
/**
 * The comment's length is a 16-bit field, which bounds how far back the end record can start.
 */
const LONGEST_COMMENT_BYTES = 65_535
const STORED = 0
const DEFLATED = 8
const INFLATE_STEP_BYTES = 4096

function fieldsIn(zip: Uint8Array) {
  // `zip` may be a view into a larger buffer, so its own offset must be passed on.
  const view = new DataView(zip.buffer, zip.byteOffset, zip.byteLength)
  return {
    u16: (at: number) => view.getUint16(at, true),
    u32: (at: number) => view.getUint32(at, true),
    begins: (record: typeof END_RECORD, at: number) =>
      at + record.bytes <= zip.length && view.getUint32(at, true) === record.signature,
  }
}

export function* zipEntriesSteps(zip: Uint8Array): Steps<Map<string, ZipEntry>> {
  const { u16, u32, begins } = fieldsIn(zip)
  // The search runs backwards because a comment may follow the record. Input under 22 bytes makes
  // `end` negative, skips the loop and is refused.
  let end = zip.length - END_RECORD.bytes
  const earliest = Math.max(0, end - LONGEST_COMMENT_BYTES)
  while (end >= earliest && !begins(END_RECORD, end)) end--
  if (end < earliest) throw new Error('not a zip')

  const entries = new Map<string, ZipEntry>()
  let at = u32(end + 16)
  for (let left = u16(end + 10); left > 0; left--) {
    if (!begins(DIRECTORY_HEADER, at)) throw new Error('broken zip directory')
    const nameEnd = at + DIRECTORY_HEADER.bytes + u16(at + 28)
    const name = utf8(zip.subarray(at + DIRECTORY_HEADER.bytes, nameEnd))
    // Of two entries with the same name, the later one is kept.
    entries.set(name, { name, method: u16(at + 10), compressedSize: u32(at + 20), offset: u32(at + 42) })
    at = nameEnd + u16(at + 30) + u16(at + 32)
    yield
  }
  return entries
}

/** Fails beyond `mostBytes`: a small archive can unpack to more than the phone's memory. */
export function* zipReadSteps(zip: Uint8Array, entry: ZipEntry, mostBytes = Infinity): Steps<Uint8Array> {
  const { u16, begins } = fieldsIn(zip)
  const { offset, method, compressedSize } = entry
  if (!begins(LOCAL_HEADER, offset)) throw new Error('broken zip entry')
  if (method !== STORED && method !== DEFLATED) throw new Error('unsupported zip method')
  // The local header has its own name and extra lengths, which may differ from the directory's.
  const start = offset + LOCAL_HEADER.bytes + u16(offset + 26) + u16(offset + 28)
  const data = zip.subarray(start, start + compressedSize)

  const pieces: Uint8Array[] = []
  let size = 0
  // Also the callback of `Inflate`, so the limit is checked as output arrives and a throw stops
  // the unpacking. Exactly `mostBytes` still passes.
  const keep = (piece: Uint8Array) => {
    pieces.push(piece)
    size += piece.length
    if (size > mostBytes) throw new Error('the archive unpacks to too much')
  }
  if (method === STORED) keep(data)
  else {
    const inflate = new Inflate(keep)
    for (let at = 0; at < data.length; at += INFLATE_STEP_BYTES) {
      const end = at + INFLATE_STEP_BYTES
      // The last push must be flagged as final: 5000 bytes go in as 4096, then 904 with the flag.
      inflate.push(data.subarray(at, end), end >= data.length)
      yield
    }
  }

  const whole = new Uint8Array(size)
  let at = 0
  for (const piece of pieces) {
    whole.set(piece, at)
    at += piece.length
  }
  return whole
}

export const zipEntries = atOnce(zipEntriesSteps)
export const zipRead = atOnce(zipReadSteps)
