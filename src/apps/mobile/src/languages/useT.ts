import { type Lang, useLang } from './language'
import { type StringKey, t } from './strings'

export { getLang, type Lang, setLang, useLang, useLangAsk } from './language'
export { STRINGS, type StringKey, t } from './strings'

export type Translate = (key: StringKey) => string

// One function a language: it stays the same object for as long as the language does.
const translate: Record<Lang, Translate> = {
  en: (key) => t(key, 'en'),
  ru: (key) => t(key, 'ru'),
}

/** The texts of the interface in the current language. */
export const useT = (): Translate => translate[useLang()]
