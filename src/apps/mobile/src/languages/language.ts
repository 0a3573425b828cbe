import { useSyncExternalStore } from 'react'
import { localeTags } from '../platform/locale'
import { nameSurroundLanguage } from '../platform/look/surround'
import { secureStore } from '../platform/storage/secureStore'
import { createLanguageStore } from './languageStore'

export { decideMobileLang, type Lang } from './languageStore'

const store = createLanguageStore(localeTags(), secureStore)

export const { getLang, getLangAsk, setLang } = store

const nameLanguage = () => nameSurroundLanguage(getLang())
nameLanguage()
store.subscribe(nameLanguage)

/** The language that the interface speaks. */
export const useLang = () => useSyncExternalStore(store.subscribe, getLang)

/** Whether to invite the person to choose a language: the device speaks neither of the two. */
export const useLangAsk = () => useSyncExternalStore(store.subscribe, getLangAsk)
