import { type Lang, useLang } from './language'
import { type StringKey, t, type Values } from './strings'

export { getLang, type Lang, setLang, useLang, useLangAsk } from './language'
export { STRINGS, type StringKey, t } from './strings'

export type Translate = (key: StringKey, values?: Values) => string

// One function a language: it stays the same object for as long as the language does.
const translate: Record<Lang, Translate> = {
  en: (key, values) => t(key, 'en', values),
  ru: (key, values) => t(key, 'ru', values),
}

/** The texts of the interface in the current language: `t('ui.back')`, `t(key, { n: 3 })`. */
export const useT = (): Translate => translate[useLang()]
