export interface Face {
  /** The glyph with the eyes open. */
  readonly open: string
  /** The glyph during a blink; a face that does not blink never shows it. */
  readonly shut: string
  readonly blinks: boolean
  /** How long a passing face stays before the lasting one returns, in ms; 0 marks a lasting face. */
  readonly hold: number
  /** Glyphs shown in turn in place of `open`. */
  readonly frames?: readonly string[]
  readonly frameMs?: number
  /** The sign that a page draws beside the cube. */
  readonly badge?: string
  /** A page draws a pointing arm. */
  readonly arm?: boolean
  /** A page lets sleep letters float up. */
  readonly zzz?: boolean
  /** A tile colour of the face's own, in place of the yellow. */
  readonly skin?: string
}

export const THINK_FRAMES: readonly string[] = ['◐_◐', '◓_◓', '◑_◑', '◒_◒']

const faces = {
  calm: { open: '^_^', shut: '-_-', blinks: true, hold: 0 },
  talk: { open: '^o^', shut: '-o-', blinks: true, hold: 0 },
  think: { open: '◐_◐', shut: '-_-', blinks: true, hold: 0, frames: THINK_FRAMES, frameMs: 700 },
  search: { open: '●_●', shut: '-_-', blinks: true, hold: 0 },
  act: { open: '•_•', shut: '-_-', blinks: true, hold: 0 },
  wait: { open: '◕_◕', shut: '-_-', blinks: true, hold: 0, badge: '?' },
  happy: { open: '\\^o^/', shut: '\\-o-/', blinks: true, hold: 1500 },
  puzzled: { open: 'o_O', shut: '-_-', blinks: true, hold: 1800 },
  point: { open: 'o_o', shut: '-_-', blinks: true, hold: 0, arm: true },
  wink: { open: '^_-', shut: '^_-', blinks: false, hold: 900 },
  sleep: { open: '-_-', shut: '-_-', blinks: false, hold: 0, zzz: true },
  money: { open: '$_$', shut: '-_-', blinks: true, hold: 0 },
  dizzy: { open: '@_@', shut: '-_-', blinks: true, hold: 1600 },
  loved: { open: '♥_♥', shut: '^_^', blinks: true, hold: 2600, skin: '#e8483f' },
  squint: { open: '>_<', shut: '>_<', blinks: false, hold: 1400, skin: '#e64343' },
  wow: { open: 'O_O', shut: '-_-', blinks: true, hold: 1600, skin: '#0e9488' },
  cool: { open: '⌐■_■', shut: '⌐-_-', blinks: true, hold: 1800, skin: '#8475f9' },
  smitten: { open: '♥‿♥', shut: '^‿^', blinks: true, hold: 2000, skin: '#fe6c8f' },
  angry: { open: 'ò_ó', shut: '>_<', blinks: true, hold: 2000, skin: '#e64343' },
  sad: { open: 'T_T', shut: 'T_T', blinks: false, hold: 2000 },
} satisfies Record<string, Face>

export type FaceName = keyof typeof faces

export const FACES: Readonly<Record<FaceName, Face>> = faces

export const FACE_NAMES = Object.keys(faces) as readonly FaceName[]

export type FaceStyle = 'classic' | 'matrix'

type Glyphs = Pick<Face, 'open' | 'shut'>

const MATRIX: Partial<Record<FaceName, Glyphs>> = {
  calm: { open: '■_■', shut: '-_-' },
  talk: { open: '■o■', shut: '-o-' },
  think: { open: '▰_▰', shut: '-_-' },
  search: { open: '▣_▣', shut: '-_-' },
  act: { open: '▪_▪', shut: '-_-' },
  wait: { open: '■_■', shut: '-_-' },
  happy: { open: '\\■o■/', shut: '\\-o-/' },
  puzzled: { open: '■_□', shut: '-_-' },
  point: { open: '■_■', shut: '-_-' },
  wink: { open: '■_-', shut: '■_-' },
  dizzy: { open: '@_@', shut: '-_-' },
}

/** The mouths of a speaking face, in turn. */
export const MOUTH_FRAMES: readonly string[] = ['o', 'ᴗ', '_', 'ᴗ']

export const MOUTH_FRAME_MS = 130

const WORDS: Partial<Record<FaceName, readonly string[]>> = {
  calm: ['idle', 'neutral', 'resting'],
  talk: ['hover', 'onb', 'talking', 'speaking'],
  think: ['work', 'fan', 'thinking', 'working', 'busy'],
  happy: ['cheer', 'glad', 'done', 'success'],
  wink: ['skill'],
  puzzled: ['confused', 'lost', 'error'],
  point: ['pointing'],
  sleep: ['asleep', 'away'],
  dizzy: ['stunned', 'giddy', 'spun'],
  angry: ['mad', 'furious', 'cross'],
  search: ['searching', 'looking', 'reading', 'research'],
  act: ['doing', 'acting', 'running', 'building'],
  wait: ['waiting', 'asking', 'question'],
  sad: ['failed', 'sorry', 'crying', 'upset'],
}

/** Words that ask for a face without being its name. */
export const FACE_ALIAS: Readonly<Record<string, FaceName>> = Object.fromEntries(
  FACE_NAMES.flatMap((face) => (WORDS[face] ?? []).map((word) => [word, face])),
)

/** Whether the face only passes, and the lasting one returns after its hold. */
export function isTransient(face: FaceName): boolean {
  return FACES[face].hold > 0
}

/** The face that a free word asks for; calm when it asks for none. */
export function toFace(word?: string | null): FaceName {
  const key = (word ?? '').trim().toLowerCase()
  if (Object.hasOwn(FACES, key)) return key as FaceName
  return (Object.hasOwn(FACE_ALIAS, key) && FACE_ALIAS[key]) || 'calm'
}

/** The entry at a counter that may run past either end. */
function inTurn(frames: readonly string[], counter: number): string {
  const { length } = frames
  return frames[((counter % length) + length) % length]!
}

/** The text to draw for a face at this moment. */
export function glyph(face: FaceName, shut: boolean, look: FaceStyle = 'classic', frame = 0): string {
  const { blinks, frames, ...classic } = FACES[face]
  const matrix = look === 'matrix' ? MATRIX[face] : undefined
  const glyphs: Glyphs = matrix ?? classic
  if (shut && blinks) return glyphs.shut
  return frames && !matrix ? inTurn(frames, frame) : glyphs.open
}

/** The same text with its middle character replaced by a moving mouth. */
export function speakingGlyph(
  face: FaceName,
  shut: boolean,
  mouth: number,
  look: FaceStyle = 'classic',
  frame = 0,
): string {
  const still = glyph(face, shut, look, frame)
  const middle = Math.floor(still.length / 2)
  return still.slice(0, middle) + inTurn(MOUTH_FRAMES, mouth) + still.slice(middle + 1)
}

/** The frame shown after `elapsed` ms, or -1 for a face without frames. */
export function frameAt(face: FaceName, elapsed: number): number {
  const { frames, frameMs } = FACES[face]
  return frames && frameMs ? Math.floor(Math.max(0, elapsed) / frameMs) % frames.length : -1
}

/** How long the frame of that moment still stays, in ms. */
export function untilFrameChange(face: FaceName, elapsed: number): number {
  const { frames, frameMs } = FACES[face]
  return frames && frameMs ? frameMs - (Math.max(0, elapsed) % frameMs) : Number.POSITIVE_INFINITY
}
