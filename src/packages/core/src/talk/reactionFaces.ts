/** The faces to react with, in the order in which they are offered. */
export const REACTION_ORDER = ['happy', 'talk', 'think', 'puzzled', 'wink', 'point', 'calm', 'sleep'] as const
export type ReactionFace = (typeof REACTION_ORDER)[number]

export const isReactionFace = (face: unknown): face is ReactionFace =>
  REACTION_ORDER.some((known) => known === face)

export const FACE_GLYPH: Record<ReactionFace, string> = {
  happy: '\\^o^/',
  talk: '^o^',
  think: '◐_◐',
  puzzled: 'o_O',
  wink: '^_-',
  point: 'o_o',
  calm: '^_^',
  sleep: '-_-',
}
