/** One human language that the assistant can speak. */
export interface LanguageEntry {
  /** Lower-case language tag: "en", "yue", "pt-br". */
  code: string
  /** The language's name in English. */
  english: string
  /** The language's name in itself. */
  native: string
}

export type LanguageDecision =
  | { kind: 'chosen'; language: LanguageEntry; via: 'explicit' | 'system' | 'fallback' }
  /** The system's first language is not on offer: the person should choose, and `fallback` serves until then. */
  | { kind: 'ask'; fallback: LanguageEntry; options: LanguageEntry[] }

/** A language tag as an environment or a configuration gives it. */
export type LanguageTag = string | null | undefined

const ENGLISH: LanguageEntry = { code: 'en', english: 'English', native: 'English' }

const entry = (code: string, english: string, native: string): LanguageEntry => ({ code, english, native })

export const BOKO_LANGUAGES: readonly LanguageEntry[] = [
  ENGLISH,
  entry('ru', 'Russian', 'Русский'),
  entry('uk', 'Ukrainian', 'Українська'),
  entry('be', 'Belarusian', 'Беларуская'),
  entry('de', 'German', 'Deutsch'),
  entry('fr', 'French', 'Français'),
  entry('es', 'Spanish', 'Español'),
  entry('pt', 'Portuguese', 'Português'),
  entry('pt-br', 'Portuguese (Brazil)', 'Português (Brasil)'),
  entry('it', 'Italian', 'Italiano'),
  entry('nl', 'Dutch', 'Nederlands'),
  entry('pl', 'Polish', 'Polski'),
  entry('cs', 'Czech', 'Čeština'),
  entry('sk', 'Slovak', 'Slovenčina'),
  entry('sl', 'Slovenian', 'Slovenščina'),
  entry('hr', 'Croatian', 'Hrvatski'),
  entry('sr', 'Serbian', 'Српски'),
  entry('bs', 'Bosnian', 'Bosanski'),
  entry('mk', 'Macedonian', 'Македонски'),
  entry('bg', 'Bulgarian', 'Български'),
  entry('ro', 'Romanian', 'Română'),
  entry('hu', 'Hungarian', 'Magyar'),
  entry('el', 'Greek', 'Ελληνικά'),
  entry('sq', 'Albanian', 'Shqip'),
  entry('lt', 'Lithuanian', 'Lietuvių'),
  entry('lv', 'Latvian', 'Latviešu'),
  entry('et', 'Estonian', 'Eesti'),
  entry('fi', 'Finnish', 'Suomi'),
  entry('sv', 'Swedish', 'Svenska'),
  entry('no', 'Norwegian', 'Norsk'),
  entry('da', 'Danish', 'Dansk'),
  entry('is', 'Icelandic', 'Íslenska'),
  entry('ga', 'Irish', 'Gaeilge'),
  entry('cy', 'Welsh', 'Cymraeg'),
  entry('ca', 'Catalan', 'Català'),
  entry('eu', 'Basque', 'Euskara'),
  entry('gl', 'Galician', 'Galego'),
  entry('mt', 'Maltese', 'Malti'),
  entry('tr', 'Turkish', 'Türkçe'),
  entry('az', 'Azerbaijani', 'Azərbaycan dili'),
  entry('kk', 'Kazakh', 'Қазақ тілі'),
  entry('uz', 'Uzbek', 'Oʻzbekcha'),
  entry('ky', 'Kyrgyz', 'Кыргызча'),
  entry('tg', 'Tajik', 'Тоҷикӣ'),
  entry('tk', 'Turkmen', 'Türkmençe'),
  entry('mn', 'Mongolian', 'Монгол'),
  entry('ka', 'Georgian', 'ქართული'),
  entry('hy', 'Armenian', 'Հայերեն'),
  entry('he', 'Hebrew', 'עברית'),
  entry('ar', 'Arabic', 'العربية'),
  entry('fa', 'Persian', 'فارسی'),
  entry('ur', 'Urdu', 'اردو'),
  entry('ps', 'Pashto', 'پښتو'),
  entry('ku', 'Kurdish', 'Kurdî'),
  entry('hi', 'Hindi', 'हिन्दी'),
  entry('bn', 'Bengali', 'বাংলা'),
  entry('pa', 'Punjabi', 'ਪੰਜਾਬੀ'),
  entry('gu', 'Gujarati', 'ગુજરાતી'),
  entry('mr', 'Marathi', 'मराठी'),
  entry('ne', 'Nepali', 'नेपाली'),
  entry('si', 'Sinhala', 'සිංහල'),
  entry('ta', 'Tamil', 'தமிழ்'),
  entry('te', 'Telugu', 'తెలుగు'),
  entry('kn', 'Kannada', 'ಕನ್ನಡ'),
  entry('ml', 'Malayalam', 'മലയാളം'),
  entry('zh', 'Chinese (Simplified)', '简体中文'),
  entry('zh-tw', 'Chinese (Traditional)', '繁體中文'),
  entry('yue', 'Cantonese', '粵語'),
  entry('ja', 'Japanese', '日本語'),
  entry('ko', 'Korean', '한국어'),
  entry('vi', 'Vietnamese', 'Tiếng Việt'),
  entry('th', 'Thai', 'ไทย'),
  entry('lo', 'Lao', 'ລາວ'),
  entry('km', 'Khmer', 'ខ្មែរ'),
  entry('my', 'Burmese', 'မြန်မာ'),
  entry('id', 'Indonesian', 'Bahasa Indonesia'),
  entry('ms', 'Malay', 'Bahasa Melayu'),
  entry('tl', 'Filipino', 'Filipino'),
  entry('sw', 'Swahili', 'Kiswahili'),
  entry('am', 'Amharic', 'አማርኛ'),
  entry('so', 'Somali', 'Soomaali'),
  entry('ha', 'Hausa', 'Hausa'),
  entry('yo', 'Yoruba', 'Yorùbá'),
  entry('ig', 'Igbo', 'Igbo'),
  entry('zu', 'Zulu', 'isiZulu'),
  entry('xh', 'Xhosa', 'isiXhosa'),
  entry('af', 'Afrikaans', 'Afrikaans'),
  entry('eo', 'Esperanto', 'Esperanto'),
  entry('la', 'Latin', 'Latina'),
]

export const BOKO_LANGUAGE_CODES: readonly string[] = BOKO_LANGUAGES.map((language) => language.code)

/** The configuration key that holds the assistant's language. */
export const BOKO_LANGUAGE_KEY = 'bokoLanguage'

const BY_CODE: ReadonlyMap<string, LanguageEntry> = new Map(BOKO_LANGUAGES.map((one) => [one.code, one]))

/** The catalogue entry that a language tag of any spelling names, or null. */
export function findLanguage(tag: LanguageTag): LanguageEntry | null {
  const name = (tag ?? '').trim().toLowerCase().replaceAll('_', '-')
  const exact = BY_CODE.get(name)
  if (exact) return exact
  const code = /^zh.*-(tw|hk|mo|hant)/.test(name)
    ? 'zh-tw'
    : /^n[bn]/.test(name)
      ? 'no'
      : name.startsWith('fil')
        ? 'tl'
        : name.split('-', 1)[0]
  return BY_CODE.get(code ?? '') ?? null
}

/**
 * Chooses the language for a person: their own choice, else the system's first language. Only that first one
 * decides; when it is not on offer the person is asked, with the other languages they know as options.
 */
export function decideLanguage(
  explicit: LanguageTag,
  tags: readonly LanguageTag[],
  allowed: readonly string[] = BOKO_LANGUAGE_CODES,
): LanguageDecision {
  const isAllowed = (language: LanguageEntry | null): language is LanguageEntry =>
    language !== null && allowed.includes(language.code)

  const wish = findLanguage(explicit)
  if (isAllowed(wish)) return { kind: 'chosen', language: wish, via: 'explicit' }

  const known = tags.filter((tag) => tag?.trim()).map(findLanguage)
  const first = known[0]
  if (first === undefined) return { kind: 'chosen', language: ENGLISH, via: 'fallback' }
  if (isAllowed(first)) return { kind: 'chosen', language: first, via: 'system' }
  return { kind: 'ask', fallback: ENGLISH, options: [...new Set([ENGLISH, ...known.filter(isAllowed)])] }
}

/** The language to use now, whether or not the person still has to be asked. */
export function languageOf(decision: LanguageDecision): LanguageEntry {
  return decision.kind === 'chosen' ? decision.language : decision.fallback
}

export function languageFromTags(tags: readonly LanguageTag[], allowed?: readonly string[]): LanguageEntry {
  return languageOf(decideLanguage(null, tags, allowed))
}

const fold = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .trim()

/** The languages whose name or code begins with the query, then those that contain it; accents don't count. */
export function searchLanguages(query: string): LanguageEntry[] {
  const sought = fold(query)
  const begins: LanguageEntry[] = []
  const contains: LanguageEntry[] = []
  for (const language of BOKO_LANGUAGES) {
    const names = [fold(language.english), fold(language.native), language.code]
    if (names.some((name) => name.startsWith(sought))) begins.push(language)
    else if (names.some((name) => name.includes(sought))) contains.push(language)
  }
  return [...begins, ...contains]
}

/** The languages that the host environment prefers, the first one first. */
export function systemTags(): LanguageTag[] {
  const host = (globalThis as { navigator?: { language?: string; languages?: readonly string[] } }).navigator
  return [host?.language, ...(host?.languages ?? [])]
}

export function systemLanguage(): LanguageEntry {
  return languageFromTags(systemTags())
}

/** The language that a configuration names for the assistant, also under the key of older configurations. */
export function pickedFromCfg(
  config: Readonly<Record<string, unknown>> | null | undefined,
): LanguageEntry | null {
  const named = (key: string) => {
    const tag = config?.[key]
    return typeof tag === 'string' ? findLanguage(tag) : null
  }
  return named(BOKO_LANGUAGE_KEY) ?? named('bokoLang')
}

/** The language in which the assistant answers under this configuration. */
export function resolveBokoLanguage(
  config: Readonly<Record<string, unknown>> | null | undefined,
): LanguageEntry {
  return languageOf(decideLanguage(pickedFromCfg(config)?.code, systemTags()))
}

/** The English name of the language that a tag names; "English" when it names none. */
export function languageEnglishName(tag: LanguageTag): string {
  return findLanguage(tag)?.english ?? ENGLISH.english
}
