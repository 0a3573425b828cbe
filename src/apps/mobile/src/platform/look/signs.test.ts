/*
 * Collects the signs used in the interface's texts and the mouths, and expects each in SIGNS or
 * among the three arrows.
 */
import { STRINGS } from '../../languages/strings'
import { MOUTHS } from '../../pet/studio/faceParts'
import { SIGNS } from './signs'

/** Manrope has these. */
const IN_THE_FACES = '←→↓'

/** Neither letters of Europe nor punctuation. */
const SIGN = /[\u1100-\u1fff\u2150-\u{10ffff}]/u

test("a computer needs no font of its own for the interface's texts and BOKO's mouths", () => {
  // Spreading a string splits it by code points, so an emoji outside the basic plane stays whole.
  const texts = Object.values(STRINGS).flatMap(({ en, ru = '' }: { en: string; ru?: string }) => [
    ...en,
    ...ru,
  ])
  const signs = new Set([...texts, ...MOUTHS].filter((sign) => SIGN.test(sign)))
  expect([...signs].filter((sign) => !(SIGNS + IN_THE_FACES).includes(sign))).toEqual([])
})
