import { decideLanguage, type LanguageDecision, languageOf } from '@corvane/core/languages'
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

export interface LanguageStore {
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
  let lang: Lang = languageOf(decision).code === 'ru' ? 'ru' : 'en'
  let ask = decision.kind === 'ask'
  let chosen = false
  const listeners = new Set<() => void>()
  const tell = () => {
    for (const listener of listeners) listener()
  }
  const speak = (next: Lang) => {
    if (next === lang) return
    lang = next
    tell()
  }

  store.read(KEY).then(
    (remembered) => {
      if (chosen || !isLang(remembered)) return
      ask = false
      speak(remembered)
    },
    () => undefined,
  )

  return {
    getLang: () => lang,
    getLangAsk: () => ask,
    setLang(next) {
      chosen = true
      if (ask) {
        ask = false
        tell()
      }
      speak(next)
      // A choice that cannot be kept still holds for this run.
      store.write(KEY, next).catch(() => undefined)
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
