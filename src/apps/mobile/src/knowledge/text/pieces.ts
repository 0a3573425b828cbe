import type { Steps } from '../../platform/slices'

const PIECE_CHARS = 32_768

/**
 * Changes a text of any length piece by piece. A piece ends just after a match of `boundary` (a global pattern),
 * which must lie where cutting makes no difference to `change`.
 */
export function* changeInPieces(
  text: string,
  boundary: RegExp,
  change: (piece: string) => string,
): Steps<string> {
  const changed: string[] = []
  for (let start = 0; start < text.length; ) {
    boundary.lastIndex = start + PIECE_CHARS
    const end = boundary.test(text) ? boundary.lastIndex : text.length
    changed.push(change(text.slice(start, end)))
    start = end
    yield
  }
  return changed.join('')
}
