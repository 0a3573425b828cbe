/*
 * Builds a mascot's face out of text, once with open and once with shut eyes. A `FacePick` holds
 * only places in the lists; `surprise` draws one from a seed, and `composeFace` turns it into the
 * two strings.
 */
import { type FaceLook, widthOf } from '../../mascot/savedFaces'

type Eyes = readonly [left: string, right: string]

const pairs = (eyes: string): Eyes[] => [...eyes].map((eye) => [eye, eye])

export const EYES: readonly Eyes[] = [...pairs('^◕•●oO◠'), ['>', '<'], ...pairs('¬x♥$@~◉°ʘ≖◡'), ['⌐■', '■']]
export const MOUTHS: readonly string[] = [...'_‿oᴥω▽∀.εз\u11ba﹏▾Д◡~']
export const EXTRAS = ['none', 'arms'] as const

export interface FacePick {
  /** A place in `EYES`. */
  eyes: number
  /** A place in `MOUTHS`. */
  mouth: number
  extra: (typeof EXTRAS)[number]
}

export function composeFace({ eyes, mouth, extra }: FacePick): FaceLook {
  // The remainder keeps its sign and `at` counts negatives from the end, so any whole number finds
  // an entry: 20 gives 0, -1 the last.
  const [left, right] = EYES.at(eyes % EYES.length)!
  const lips = MOUTHS.at(mouth % MOUTHS.length)!
  // As many dashes as the eye is wide, so that a blink does not shift the face: '⌐■' becomes '--'.
  const lid = (eye: string) => '-'.repeat(widthOf(eye))
  const dressed = (face: string) => (extra === 'arms' ? `\\${face}/` : face)
  return { open: dressed(left + lips + right), shut: dressed(lid(left) + lips + lid(right)) }
}

const ARMS_CHANCE = 0.2

/** The same seed gives the same pick. */
export function surprise(seed: number): FacePick {
  let state = seed >>> 0 || 1
  function next(): number {
    // `Math.imul` keeps the low 32 bits exact, where a plain product could outgrow what a number
    // holds precisely.
    state = (Math.imul(1664525, state) + 1013904223) >>> 0
    return state / 2 ** 32
  }
  // The order of the draws is part of the result. Seed 0 starts as 1, and its first draw of about
  // 0.236 gives eyes 4 of 20.
  return {
    eyes: Math.floor(next() * EYES.length),
    mouth: Math.floor(next() * MOUTHS.length),
    extra: next() < ARMS_CHANCE ? 'arms' : 'none',
  }
}
