import { decideLanguage, type LanguageDecision, languageOf } from '@corvane/core/languages'
import { preference } from '../platform/storage/preference'
import type { TextStore } from '../platform/storage/store'

export type Lang = 'en' | 'ru'

const KEY = 'corvane.lang'
const LANGS: readonly string[] = ['en', 'ru'] satisfies Lang[]
const isLang = (value: unknown): value is Lang => LANGS.includes(value as string)

/** Which interface language fits an explicit choice and the tags of the device. */
export function decideMobileLang(
  explicit: string | null | undefined,
  tags: readonly (string | null | undefined)[],
): LanguageDecision {
  return decideLanguage(isLang(explicit) ? explicit : null, tags, LANGS)
}

interface LanguageStore {
  getLang(): Lang
  /** True while the device speaks neither language and nobody has chosen one. */
  getLangAsk(): boolean
  setLang(lang: Lang): void
  subscribe(listener: () => void): () => void
}

/**
 * The interface language: the device's until the remembered choice is read. A choice that the person makes
 * before that wins over the remembered one.
 */
export function createLanguageStore(tags: readonly string[], store: TextStore): LanguageStore {
  const decision = decideMobileLang(null, tags)
  const lang = preference<Lang>({
    store,
    key: KEY,
    format: 'text',
    read: (remembered) => (isLang(remembered) ? remembered : null),
    initial: languageOf(decision).code === 'ru' ? 'ru' : 'en',
  })
  void lang.load()
  return {
    getLang: lang.get,
    getLangAsk: () => decision.kind === 'ask' && !lang.isChosen(),
    setLang: lang.set,
    subscribe: lang.subscribe,
  }
}
