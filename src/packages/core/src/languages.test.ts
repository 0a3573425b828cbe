/*
 * Pins down how language tags are matched, how a language is chosen for a person, and how the
 * catalogue is searched. Most tests are tables of an input and the expected codes. The decision
 * table flattens each result into one short string, so that a row shows both the language and the
 * reason for it. The last test covers configurations, including the older key.
 */
import {
  BOKO_LANGUAGES,
  decideLanguage,
  findLanguage,
  type LanguageTag,
  languageEnglishName,
  pickedFromCfg,
  resolveBokoLanguage,
  searchLanguages,
} from './languages'

test.each([
  ['pt_BR', 'pt-br'],
  ['pt-PT', 'pt'],
  [' EN-gb ', 'en'],
  ['zh-Hant-HK', 'zh-tw'],
  ['zh-HK', 'zh-tw'],
  ['zh-CN', 'zh'],
  ['zh-Hans-CN', 'zh'],
  ['yue-HK', 'yue'],
  ['nb-NO', 'no'],
  ['nn', 'no'],
  ['fil-PH', 'tl'],
  ['sr-Latn-RS', 'sr'],
  ['', undefined],
  [null, undefined],
  ['xx-YY', undefined],
  ['iw-IL', undefined],
  ['in-ID', undefined],
  ['constructor', undefined],
])('the tag %p names %p', (tag, code) => {
  expect(findLanguage(tag)?.code).toBe(code)
})

describe('decideLanguage', () => {
  const two = ['en', 'ru']
  // Each row holds the explicit choice, the system tags, the allowed codes and the outcome. Blank
  // tags are skipped, so `[' ', undefined]` ends in the fallback, but an unknown tag such as `xx`
  // still counts as the first language and leads to a question.
  const cases: [LanguageTag, LanguageTag[], string[] | undefined, string][] = [
    [null, ['ru-RU'], two, 'ru via system'],
    [null, ['de-DE'], two, 'ask: en'],
    [null, ['de-DE', 'ru-RU', 'ru', 'en-US'], two, 'ask: en, ru'],
    [null, ['uk-UA', 'en-US'], two, 'ask: en'],
    [null, [], two, 'en via fallback'],
    [null, [' ', undefined], ['ru'], 'en via fallback'],
    [null, [undefined, 'ru'], two, 'ru via system'],
    ['RU', ['de'], two, 'ru via explicit'],
    ['de', ['ru'], two, 'ru via system'],
    [null, ['de-DE', 'fr-FR'], undefined, 'de via system'],
    [null, ['xx'], undefined, 'ask: en'],
  ]
  test.each(cases)('%p with %p of %p: %s', (explicit, tags, allowed, expected) => {
    const decision = decideLanguage(explicit, tags, allowed)
    const said =
      decision.kind === 'chosen'
        ? `${decision.language.code} via ${decision.via}`
        : `ask: ${decision.options.map((one) => one.code).join(', ')}`
    expect(said).toBe(expected)
  })
})

// Matches at the start of a name come before matches inside it: `ru` begins Russian, and is only
// contained in Belarusian and Yoruba. Accents are stripped on both sides, which also turns й into
// и.
test.each([
  ['fran', ['fr']],
  ['Francais', ['fr']],
  ['PT', ['pt', 'pt-br']],
  ['chin', ['zh', 'zh-tw']],
  ['bahasa', ['id', 'ms']],
  ['isi', ['zu', 'xh']],
  ['ru', ['ru', 'be', 'yo']],
  ['русскии', ['ru']],
  ['no such tongue', []],
])('searching for %p finds %p', (query, codes) => {
  expect(searchLanguages(query).map((one) => one.code)).toEqual(codes)
})

test('an empty search gives a list of its own with the whole catalogue', () => {
  const all = searchLanguages(' ')
  expect(all).toEqual(BOKO_LANGUAGES)
  expect(all).not.toBe(BOKO_LANGUAGES)
})

test('the assistant speaks the configured language, also one named under the older key', () => {
  expect(pickedFromCfg({ bokoLanguage: 'nonsense', bokoLang: 'de' })?.code).toBe('de')
  expect(resolveBokoLanguage({ bokoLanguage: 'fr', bokoLang: 'de' }).code).toBe('fr')
  expect(pickedFromCfg({ bokoLanguage: 7 })).toBeNull()
  expect(languageEnglishName('xx')).toBe('English')
})
