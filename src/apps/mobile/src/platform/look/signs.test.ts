import { STRINGS } from '../../languages/strings'
import { SIGNS } from './signs'

/** Manrope has these. */
const IN_THE_FACES = '←→↓'

test('a computer needs no font of its own for the texts of the interface', () => {
  const texts = Object.values(STRINGS).flatMap(({ en, ru = '' }: { en: string; ru?: string }) => [
    ...en,
    ...ru,
  ])
  const signs = new Set(texts.filter((sign) => sign >= '\u2150'))
  expect([...signs].filter((sign) => !(SIGNS + IN_THE_FACES).includes(sign))).toEqual([])
})
