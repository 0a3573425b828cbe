import { getLang, type Lang, useLang } from './language'

interface CopyHook<Copy> {
  (): Copy
  /** For code that draws nothing: the texts of a language, or of the current one. */
  of(lang?: Lang): Copy
}

/**
 * The small table of texts beside a screen. Both languages must have the same entries; a text with values is a
 * function: `defineCopy({ en: { left: (n: number) => `${n} left` }, ru: { left: (n) => `Осталось ${n}` } })`.
 */
export function defineCopy<Copy>(table: { en: Copy; ru: NoInfer<Copy> }): CopyHook<Copy> {
  // biome-ignore lint/correctness/noComponentHookFactories: made once, when the table's module loads
  const useCopy = () => table[useLang()]
  return Object.assign(useCopy, { of: (lang: Lang = getLang()) => table[lang] })
}
