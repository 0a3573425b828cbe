import { atOnce, type Steps } from '../../platform/slices'

// The phone's decoder is a script too, so a book is decoded in pieces.
const PIECE_BYTES = 8192
const REPLACEMENT = 0xfffd

function decodeByHand(bytes: Uint8Array): string {
  let text = ''
  for (let at = 0; at < bytes.length; ) {
    const lead = bytes[at++]!
    const more = lead >= 0xf0 ? 3 : lead >= 0xe0 ? 2 : lead >= 0xc0 ? 1 : 0
    let code = lead < 0x80 ? lead : REPLACEMENT
    if (more > 0 && at + more <= bytes.length) {
      code = lead & (0x3f >> more)
      for (const end = at + more; at < end; at++) code = (code << 6) | (bytes[at]! & 0x3f)
    }
    text += String.fromCodePoint(code)
  }
  return text
}

function decodePiece(bytes: Uint8Array): string {
  try {
    // Without `ignoreBOM` the decoder drops a U+FEFF at the start of every piece, where it may belong to the text.
    return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)
  } catch {
    return decodeByHand(bytes)
  }
}

const continues = (byte = 0) => (byte & 0xc0) === 0x80

function* utf8Pieces(bytes: Uint8Array): Steps<string[]> {
  const pieces: string[] = []
  for (let start = 0; start < bytes.length; ) {
    let end = start + PIECE_BYTES
    for (let more = 0; more < 3 && continues(bytes[end]); more++) end++
    const piece = decodePiece(bytes.subarray(start, end))
    pieces.push(start === 0 ? piece.replace(/^\ufeff/, '') : piece)
    start = end
    yield
  }
  return pieces
}

export function* utf8Steps(bytes: Uint8Array): Steps<string> {
  return (yield* utf8Pieces(bytes)).join('')
}

const CYRILLIC_SIGNS = new Map([
  [0xa8, 0x401],
  [0xb8, 0x451],
  [0xb9, 0x2116],
])
const WINDOWS_1251 = Array.from({ length: 256 }, (_, byte) =>
  String.fromCharCode(byte >= 0xc0 ? byte - 0xc0 + 0x410 : (CYRILLIC_SIGNS.get(byte) ?? byte)),
)

/** Whether the mark at the start says that each character has two bytes, and that the lower one comes first. */
function utf16Order([first, second]: Uint8Array): 'low first' | 'high first' | null {
  if (first === 0xff && second === 0xfe) return 'low first'
  return first === 0xfe && second === 0xff ? 'high first' : null
}

function* utf16Steps(bytes: Uint8Array, isLowFirst: boolean): Steps<string> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength & ~1)
  const pieces: string[] = []
  for (let start = 2; start < view.byteLength; start += PIECE_BYTES) {
    const units = new Uint16Array(Math.min(PIECE_BYTES, view.byteLength - start) / 2)
    for (let at = 0; at < units.length; at++) units[at] = view.getUint16(start + at * 2, isLowFirst)
    pieces.push(String.fromCharCode(...units))
    yield
  }
  return pieces.join('')
}

/** UTF-8, unless a mark tells of two-byte characters or too much of the file is not: then it counts as older Russian. */
export function* decodeTextSteps(bytes: Uint8Array): Steps<string> {
  const order = utf16Order(bytes)
  if (order) return yield* utf16Steps(bytes, order === 'low first')
  const pieces = yield* utf8Pieces(bytes)
  let length = 0
  let broken = 0
  for (const piece of pieces) {
    length += piece.length
    broken += piece.split('\ufffd').length - 1
    yield
  }
  if (broken <= Math.max(2, length / 1000)) return pieces.join('')

  pieces.length = 0
  for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
    pieces.push(Array.from(bytes.subarray(start, start + PIECE_BYTES), (byte) => WINDOWS_1251[byte]).join(''))
    yield
  }
  return pieces.join('')
}

export const utf8 = atOnce(utf8Steps)
export const decodeText = atOnce(decodeTextSteps)
